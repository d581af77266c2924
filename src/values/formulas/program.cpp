/*
 * Runs a compiled formula on one record, either passing its only input through or feeding its
 * inputs to the arithmetic as numbers, with null for whatever cannot be computed.
 */
#include "values/formulas/program.h"

#include <optional>

#include "values/types/conversion.h"

namespace formulas {

inline const CRDataType* CProgram::Read(uint32_t index, SFormulaInput input, CRDataType& room) {
    const SInput& source = inputs_[index];
    return source.evaluator ? source.evaluator->Evaluate(input, room) : input.GetValue(source.field);
}

const CRDataType* CProgram::Evaluate(SFormulaInput input, CRDataType& room) {
    if (arithmetic_.GivesNothing()) return nullptr;
    if (passesValue_) {
        const CRDataType* value = Read(0, input, room);
        if (!value || (isLimit_ && IsNullOrBlank(*value))) return nullptr;
        if (value->GetType() == type_.GetValueType()) return value;
        double number = 0.0;
        const auto* text = value->Get<CMyString>();
        // Where the definition is not text, a text like "12" becomes 12.0, while one that is no
        // number stays text. The text may lie in room, so it is parsed before room is overwritten.
        if (text && TryParseDouble(StrTrim(*text), number)) return &(room = number);
        return IsNumberOrText(*value) ? value : nullptr;
    }
    bool isMissing = isLimit_ && !inputs_.empty();
    const std::optional<double> number = arithmetic_.Run([&](uint32_t index) -> std::optional<double> {
        const CRDataType* operand = Read(index, input, room_);
        if (!operand) return std::nullopt;
        // One operand that is neither null nor blank clears the flag: blank and 5 let the result
        // stand, blank and blank give null.
        isMissing = isMissing && IsNullOrBlank(*operand);
        return FormulaNumber(*operand);
    });
    if (!number || isMissing) return nullptr;
    room.Fill<double>() = *number;
    if (type_.type == CDFieldType::String) room = CMyString(*FormulaText(room));
    return &room;
}

void CProgram::Reset() {
    for (const SInput& input : inputs_)
        if (input.evaluator) input.evaluator->Reset();
}

}  // namespace formulas
