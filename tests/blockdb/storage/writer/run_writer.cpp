/*
 * Writes columns as runs: values_ holds one entry for each run, and lengths_ the count of its
 * further repetitions. WriteNext must still be called for every original value, as it looks up in
 * startsRun_ whether a run begins there. The head of the lengths comes before that of the values,
 * while each run writes its value first.
 */
#include "blockdb/storage/writer/run_writer.h"

namespace writer {

// The argument only selects the overload by its type, so callers pass a null pointer.
RunWriter::Parameters RunWriter::ParametersOf(const NumberWriter*) {
    return {Parameter::flag,   Parameter::number, Parameter::flag,
            Parameter::number, Parameter::flag,   Parameter::number};
}
RunWriter::Parameters RunWriter::ParametersOf(const SymbolWriter*) {
    return {Parameter::flag, Parameter::number, Parameter::number, Parameter::flag};
}
RunWriter::Parameters RunWriter::ParametersOf(const WordWriter*) {
    return {Parameter::flag, Parameter::number, Parameter::number};
}
RunWriter::Parameters RunWriter::ParametersOf(const FrequentWordWriter*) {
    return {Parameter::flag, Parameter::number, Parameter::number, Parameter::number, Parameter::flag};
}

RunWriter::RunWriter(std::vector<uint64_t> values, NumberRule rule)
    : RunWriter(rule.generation, ParametersOf(static_cast<NumberWriter*>(nullptr))) {
    // Split also makes lengths_, which takes only the generation from `rule`.
    values_ = std::make_unique<NumberWriter>(Split(std::move(values)), rule);
}

void RunWriter::WriteHead(BitWriter& bits) {
    if (generation_ == Generation::first)
        for (const Parameter parameter : parameters_) {
            if (parameter == Parameter::flag)
                bits.WriteBit(true);
            else
                bits.WriteVarUInt(255, 5);
        }
    lengths_->WriteHead(bits);
    values_->WriteHead(bits);
}

void RunWriter::WriteNext(BitWriter& bits) {
    // 7, 7, 9 writes 7 with 1, then nothing, then 9 with 0.
    if (!startsRun_.at(next_++)) return;
    values_->WriteNext(bits);
    lengths_->WriteNext(bits);
}

}  // namespace writer
