#include "values/formulas/program.h"

#include <optional>
#include <string>

#include "values/types/conversion.h"

namespace formulas {

inline const CRDataType* CProgram::Read(uint32_t index, SFormulaInput input, CRDataType& room) {
    const SInput& source = inputs_[index];
    return source.evaluator ? source.evaluator->Evaluate(input, room) : input.GetValue(source.field);
}

const CRDataType* CProgram::Evaluate(SFormulaInput input, CRDataType& room) {
    if (arithmetic_.GivesNothing()) return nullptr;
    const bool givesText = type_.type == CDFieldType::String;
    const CRDataType* value = &room;
    if (passesValue_) {
        value = Read(0, input, room);
        if (!value || value->GetType() == type_.GetValueType()) return value;
    } else {
        const std::optional<double> number = arithmetic_.Run([&](uint32_t index) -> std::optional<double> {
            const CRDataType* operand = Read(index, input, room_);
            return operand ? FormulaNumber(*operand) : std::nullopt;
        });
        if (!number) return nullptr;
        room.Fill<double>() = *number;
        if (!givesText) return &room;
    }

    if (givesText) {
        const std::optional<std::u16string> text = FormulaText(*value);
        if (!text) return nullptr;
        room.Fill<CMyString>().Assign(*text);
    } else {
        const std::optional<double> number = FormulaNumber(*value);
        if (!number) return nullptr;
        room.Fill<double>() = *number;
    }
    return &room;
}

void CProgram::Reset() {
    for (const SInput& input : inputs_)
        if (input.evaluator) input.evaluator->Reset();
}

}  // namespace formulas
