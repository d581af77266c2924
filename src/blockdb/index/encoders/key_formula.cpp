#include "blockdb/index/encoders/key_formula.h"

#include "blockdb/index/encoders/house_numbers.h"
#include "blockdb/index/encoders/key_functions.h"
#include "framework/object/error.h"

using expressions::Function;
using expressions::SOperandValue;

namespace {

std::vector<uint64_t> ReadNumbers(std::span<const SOperandValue> operands) {
    std::vector<uint64_t> numbers;
    for (const SOperandValue& operand : operands) {
        if (!operand.IsNumeric()) ThrowNotSupportedException();
        numbers.push_back(static_cast<uint64_t>(operand.AsInt64()));
    }
    return numbers;
}

// The functions with several results, of which there is always one.

std::vector<uint64_t> Combine(std::span<const SOperandValue> operands) {
    if (operands.size() < 2) ThrowNotSupportedException();
    return ReadNumbers(operands);
}

std::vector<uint64_t> HouseRange(std::span<const SOperandValue> operands) {
    if (operands.size() != 4) ThrowNotSupportedException();
    const std::vector<uint64_t> ends = ReadNumbers(operands);
    std::vector<uint64_t> buckets = GetHouseBuckets(ends[0], ends[1], ends[2], ends[3]);
    if (buckets.empty()) ThrowNotSupportedException();
    return buckets;
}

}  // namespace

std::vector<std::u16string> CEncFormula::GetFieldNames() const {
    std::vector<std::u16string> names;
    for (const SName& field : fields_)
        names.push_back(field.name);
    return names;
}

bool CEncFormula::AddKeys(const CRDataType& value, std::vector<uint64_t>& keys) {
    if (parameters_.size() != 1 || !parameters_.front().SetValue(value)) return false;
    if (GetText() != kInput) return AddResults(keys);
    const SOperandValue& input = parameters_.front().value;
    if (input.IsNumeric()) keys.push_back(static_cast<uint64_t>(input.AsInt64()));
    return input.IsNumeric();
}

std::optional<std::vector<uint64_t>> CEncFormula::CalcKeys(const ParameterSource& parameters) {
    std::vector<uint64_t> keys;
    if (!SetParameters(parameters) || !AddResults(keys)) return std::nullopt;
    return keys;
}

bool CEncFormula::AddResults(std::vector<uint64_t>& keys) {
    if (!fields_.empty()) return false;
    std::optional<int64_t> key = Evaluate();
    if (!key) return false;
    for (; key; key = EvaluateNext())
        keys.push_back(static_cast<uint64_t>(*key));
    return true;
}

SOperandValue CEncFormula::EvalFunction(const CToken& token, Operands operands) {
    const bool isRange = token.function == Function::houseRange;
    if (!isRange && token.function != Function::combine) return CallKeyFunction(token, operands, texts_);

    if (!moreResults_) results_ = isRange ? HouseRange(operands) : Combine(operands);
    const uint64_t result = results_.back();
    results_.pop_back();
    moreResults_ = !results_.empty();
    return SOperandValue::Integer(static_cast<int64_t>(result));
}
