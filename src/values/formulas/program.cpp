#include "values/formulas/program.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <string>
#include <utility>

#include "framework/text/number_text.h"

namespace QFormulaParser {

namespace {

/// Texts count as the numbers that they hold, or as 0. False for what is neither number nor text.
inline bool ToNumber(const CRDataType& value, double& number) {
    if (const double* real = value.Get<double>()) {
        number = *real;
    } else if (const int32_t* whole = value.Get<int32_t>()) {
        number = *whole;
    } else if (const uint32_t* natural = value.Get<uint32_t>()) {
        number = *natural;
    } else if (const SFixedPoint* fixed = value.Get<SFixedPoint>()) {
        number = fixed->ToDouble();
    } else if (const CMyString* text = value.Get<CMyString>()) {
        number = ParseDoubleAnySeparator(*text);
    } else {
        return false;
    }
    return true;
}

/// Decimal numbers keep the zeros at their end.
std::optional<std::u16string> ToText(const CRDataType& value) {
    using Text = std::optional<std::u16string>;
    constexpr int32_t kDecimals = 6;
    return value.Visit(Overloaded{
        [](double number) -> Text { return FormatFixed(number, kDecimals); },
        [](int32_t number) -> Text {
            return Int64ToText(static_cast<uint64_t>(int64_t{number}), number < 0);
        },
        [](uint32_t number) -> Text { return Int64ToText(number, false); },
        [](const SFixedPoint& number) -> Text {
            return FormatFixed(number.ToDouble(), std::max(static_cast<int32_t>(number.decimals), 1));
        },
        [](const CMyString& text) -> Text { return std::u16string(text.View()); },
        [](const auto&) -> Text { return std::nullopt; },
    });
}

}  // namespace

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
    const CRDataType* value = &room;
    if (passesValue_) {
        value = Read(steps_.front(), input, room);
    } else {
        if (!Run(input, room.Fill<double>())) return nullptr;
    }
    if (!value || value->GetType() == type_.GetValueType()) return value;

    if (type_.type == CDFieldType::String) {
        const std::optional<std::u16string> text = ToText(*value);
        if (!text) return nullptr;
        room.Fill<CMyString>().Assign(*text);
    } else {
        double number = 0.0;
        if (!ToNumber(*value, number)) return nullptr;
        room.Fill<double>() = number;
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
            if (!operand || !ToNumber(*operand, value)) return false;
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

}  // namespace QFormulaParser
