#include "values/formulas/program.h"

#include <array>
#include <limits>
#include <string>
#include <utility>

#include "values/types/conversion.h"

namespace formulas {

double Divide(double a, double b) {
    constexpr double kLargest = std::numeric_limits<float>::max();
    if (b != 0.0) return a / b;
    return a == 0.0 ? 0.0 : a < 0.0 ? -kLargest : kLargest;
}

inline const CRDataType* CProgram::Read(const SStep& step, SFormulaInput input, CRDataType& room) {
    return step.source == Source::field ? input.GetValue(step.index)
                                        : evaluators_[step.index]->Evaluate(input, room);
}

const CRDataType* CProgram::Evaluate(SFormulaInput input, CRDataType& room) {
    if (!canRun_) return nullptr;
    const bool givesText = type_.type == CDFieldType::String;
    const CRDataType* value = &room;
    if (passesValue_) {
        value = Read(steps_.front(), input, room);
        if (!value || value->GetType() == type_.GetValueType()) return value;
    } else {
        if (!Run(input, room.Fill<double>())) return nullptr;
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

bool CProgram::Run(SFormulaInput input, double& number) {
    std::array<double, kMostWaiting> waiting;
    double* next = waiting.data();
    double result = 0.0;
    for (const SStep& step : steps_) {
        double value = step.number;
        if (step.source == Source::computed) {
            value = std::exchange(result, *--next);
        } else if (step.source != Source::number) {
            const CRDataType* operand = Read(step, input, room_);
            const std::optional<double> read = operand ? FormulaNumber(*operand) : std::nullopt;
            if (!read) return false;
            value = *read;
        }
        switch (step.op) {
            case Op::load: *next++ = std::exchange(result, value); break;
            case Op::add: result += value; break;
            case Op::subtract: result -= value; break;
            case Op::multiply: result *= value; break;
            case Op::divide: result = Divide(result, value); break;
        }
    }
    number = result;
    return true;
}

void CProgram::Reset() {
    for (const std::unique_ptr<CFormulaEvaluatorI>& evaluator : evaluators_)
        evaluator->Reset();
}

}  // namespace formulas
