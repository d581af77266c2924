/*
 * Turns a field value, named parameters or a whole record into index keys by evaluating a formula.
 * AddKeys, CalcKeys and CalcRecordKeys fill in the inputs and then let AddResults evaluate until
 * no result is left. A formula that names fields needs Parse, ResolveFieldNames and BindFields, in
 * this order, before CalcRecordKeys. EvalFunction answers the functions with several results
 * itself, handing out one per call through results_ and moreResults_, and leaves the others to
 * CallKeyFunction.
 */
#include "blockdb/index/encoders/key_formula.h"

#include <algorithm>
#include <utility>

#include "blockdb/index/encoders/house_numbers.h"
#include "blockdb/index/encoders/key_functions.h"
#include "framework/object/error.h"
#include "values/records/record.h"

using expressions::Function;
using expressions::Op;
using expressions::SOperandValue;
using expressions::ValueType;

namespace {

std::vector<uint64_t> ReadNumbers(std::span<const SOperandValue> operands) {
    std::vector<uint64_t> numbers;
    for (const SOperandValue& operand : operands) {
        if (!operand.IsNumeric()) ThrowNotSupportedException();
        numbers.push_back(static_cast<uint64_t>(operand.AsInt64()));
    }
    return numbers;
}

// The functions that may have several results. They always have at least one.

std::vector<uint64_t> Combine(std::span<const SOperandValue> operands) {
    if (operands.size() < 2) ThrowNotSupportedException();
    return ReadNumbers(operands);
}

std::vector<uint64_t> HouseRange(std::span<const SOperandValue> operands) {
    if (operands.size() != 4) ThrowNotSupportedException();
    const std::vector<uint64_t> ends = ReadNumbers(operands);
    std::vector<uint64_t> buckets = GetHouseBuckets(ends[0], ends[1], ends[2], ends[3]);
    // EvalFunction takes results_.back() unchecked, so an empty list must not leave this function.
    if (buckets.empty()) ThrowNotSupportedException();
    return buckets;
}

}  // namespace

bool CEncFormula::Parse(std::u16string_view text) {
    // Numbers and positions belong to the fields of the previous formula, so resolving and binding
    // have to be repeated after each Parse.
    fieldNumbers_.clear();
    positions_.clear();
    return CExpression::Parse(text, false);
}

bool CEncFormula::AddKeys(const CRDataType& value, std::vector<uint64_t>& keys) {
    if (!fields_.empty() || parameters_.size() != 1 || !parameters_.front().SetValue(value)) return false;
    if (GetText() != kInput) return AddResults(keys);
    const SOperandValue& input = parameters_.front().value;
    if (input.IsNumeric()) keys.push_back(static_cast<uint64_t>(input.AsInt64()));
    return input.IsNumeric();
}

std::optional<std::vector<uint64_t>> CEncFormula::CalcKeys(const ParameterSource& parameters) {
    std::vector<uint64_t> keys;
    if (!fields_.empty() || !SetParameters(parameters) || !AddResults(keys)) return std::nullopt;
    return keys;
}

bool CEncFormula::ResolveFieldNames(const FieldResolver& numberOf) {
    std::vector<uint32_t> numbers;
    for (const SName& field : fields_) {
        const std::optional<uint32_t> number = numberOf(field.name);
        if (!number) return false;
        numbers.push_back(*number);
    }
    // Stored only once every name is found, so a failure leaves the earlier numbers in place.
    fieldNumbers_ = std::move(numbers);
    return true;
}

bool CEncFormula::BindFields(const CID2Pos& positions) {
    positions_.clear();
    for (const uint32_t number : fieldNumbers_)
        if (const std::optional<uint32_t> position = positions.Find(number)) positions_.push_back(*position);
    // A field that the records lack leaves positions_ shorter than fields_, and CalcRecordKeys
    // then gives no keys.
    return positions_.size() == fields_.size();
}

std::optional<std::vector<uint64_t>> CEncFormula::CalcRecordKeys(XJ::CSTRecordI& record,
                                                                 const ParameterSource& parameters) {
    if (positions_.size() != fields_.size() || !SetParameters(parameters)) return std::nullopt;
    for (size_t i = 0; i < fields_.size(); ++i) {
        // positions_[i] belongs to fields_[i], because resolving and binding both keep the order
        // of fields_.
        const CRDataType* value = record.GetValue(positions_[i]);
        if (!value || !fields_[i].SetValue(*value)) return std::nullopt;
    }
    std::vector<uint64_t> keys;
    if (!AddResults(keys)) return std::nullopt;
    return keys;
}

bool CEncFormula::AddResults(std::vector<uint64_t>& keys) {
    std::optional<int64_t> key = Evaluate();
    // Without a first result `keys` stays as it was.
    if (!key) return false;
    for (; key; key = EvaluateNext())
        keys.push_back(static_cast<uint64_t>(*key));
    return true;
}

SOperandValue CEncFormula::EvalArithmetic(const CToken& token, Operands operands) {
    const auto isInteger = [](const SOperandValue& operand) { return operand.type == ValueType::integer; };
    if (token.op != Op::divide || !std::ranges::all_of(operands, isInteger) || operands[1].integer == 0)
        return CExpression::EvalArithmetic(token, operands);
    // -1 / 2 gives 0x7FFFFFFFFFFFFFFF here, where signed division would give 0. A zero divisor has
    // already gone to the base class.
    const uint64_t quotient =
        static_cast<uint64_t>(operands[0].integer) / static_cast<uint64_t>(operands[1].integer);
    return SOperandValue::Integer(static_cast<int64_t>(quotient));
}

SOperandValue CEncFormula::EvalFunction(const CToken& token, Operands operands) {
    const bool isRange = token.function == Function::houseRange;
    if (!isRange && token.function != Function::combine) return CallKeyFunction(token, operands, texts_);

    // While results are left, the operands are not read again and the next stored result is handed
    // out.
    if (!moreResults_) {
        results_ = isRange ? HouseRange(operands) : Combine(operands);
        // Reversed so that pop_back gives them in order: 1, 2, 3 is kept as 3, 2, 1, and 1 comes
        // out first.
        std::ranges::reverse(results_);
    }
    const uint64_t result = results_.back();
    results_.pop_back();
    moreResults_ = !results_.empty();
    return SOperandValue::Integer(static_cast<int64_t>(result));
}
