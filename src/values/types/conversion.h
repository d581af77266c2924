#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "values/types/value.h"

// Values as people of the thread's locale write them. A null one is an empty text or the number 0.

/// Decimals end with their last digit that says something: 12.5 and 5. None for a date in a year that no
/// calendar of ours reaches.
std::optional<std::u16string> ValueToText(const CRDataType& value);

/// None for whatever is not a number, even if it is the text of one.
inline std::optional<double> ValueToDouble(const CRDataType& value) {
    if (const auto* number = value.Get<double>()) return *number;
    if (const auto* number = value.Get<int32_t>()) return *number;
    if (const auto* number = value.Get<uint32_t>()) return *number;
    if (const auto* number = value.Get<SFixedPoint>()) return number->ToDouble();
    return std::nullopt;
}

/// Reads a date; a time of day after it does not matter.
std::optional<SDate> ParseDateValue(std::u16string_view text);

// Values as formulas take them, which use numbers and texts in each other's place and know no others. A null
// number is 0 here, also as a text.

/// Whether formulas can work with the value.
inline bool IsNumberOrText(const CRDataType& value) {
    return value.Get<CMyString>() || ValueToDouble(value);
}

/// Decimals keep the zeros at their end: 12.50, 5.0 and 2.500000.
std::optional<std::u16string> FormulaText(const CRDataType& value);

// The number that a value is, or that a text holds, also with blanks around it. None for dates and shapes.
//
//                         2.5, " 2.5"    null, " "    "ferry"
//     FormulaNumber           2.5            0           0
//     NumberUnlessWord        2.5            0          none

inline std::optional<double> FormulaNumber(const CRDataType& value) {
    const CMyString* text = value.Get<CMyString>();
    return text ? ParseDoubleAnySeparator(StrTrim(*text)) : ValueToDouble(value);
}
std::optional<double> NumberUnlessWord(const CRDataType& value);

bool IsNullOrBlank(const CRDataType& value);
