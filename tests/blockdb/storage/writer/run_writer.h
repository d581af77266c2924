#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "blockdb/storage/writer/number_writer.h"
#include "blockdb/storage/writer/text_writer.h"

namespace writer {

/// Runs of equal values: each value once, then the count of its further repetitions.
class RunWriter final : public ColumnWriter {
public:
    RunWriter(std::vector<uint64_t> values, NumberRule rule = {});

    /// Texts are written by a SymbolWriter, a WordWriter or a FrequentWordWriter.
    template <class Texts>
    static RunWriter Of(std::vector<std::string> values, TextRule rule = {}) {
        RunWriter runs(rule.generation, ParametersOf(static_cast<Texts*>(nullptr)));
        runs.values_ = std::make_unique<Texts>(runs.Split(std::move(values)), rule);
        return runs;
    }

    void WriteHead(BitWriter& bits) override;
    void WriteNext(BitWriter& bits) override;

private:
    /// What stands before the heads in the first generation: a number is a var-int of any value.
    enum class Parameter { flag, number };
    using Parameters = std::vector<Parameter>;
    static Parameters ParametersOf(const NumberWriter*);
    static Parameters ParametersOf(const SymbolWriter*);
    static Parameters ParametersOf(const WordWriter*);
    static Parameters ParametersOf(const FrequentWordWriter*);

    RunWriter(Generation generation, Parameters parameters)
        : generation_(generation), parameters_(std::move(parameters)) {}

    /// Answers the value of each run and makes the writer of their lengths.
    template <class Value>
    std::vector<Value> Split(std::vector<Value> values) {
        std::vector<Value> firsts;
        std::vector<uint64_t> repetitions;
        for (Value& value : values) {
            startsRun_.push_back(firsts.empty() || value != firsts.back());
            if (!startsRun_.back()) {
                ++repetitions.back();
                continue;
            }
            firsts.push_back(std::move(value));
            repetitions.push_back(0);
        }
        lengths_ =
            std::make_unique<NumberWriter>(std::move(repetitions), NumberRule{.generation = generation_});
        return firsts;
    }

    Generation generation_;
    Parameters parameters_;
    std::vector<bool> startsRun_;
    std::unique_ptr<NumberWriter> lengths_;
    std::unique_ptr<ColumnWriter> values_;
    size_t next_ = 0;
};

}  // namespace writer
