#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/text/number_text.h"
#include "values/types/value.h"

// Values as people of the thread's locale read and write them. A null value is an empty text and the number
// 0.

/// None for a date in a year that no calendar of ours reaches.
std::optional<std::u16string> ValueToText(const CRDataType& value);

/// None for whatever is not a number.
inline std::optional<double> ValueToDouble(const CRDataType& value) {
    if (const auto* number = value.Get<double>()) return *number;
    if (const auto* number = value.Get<int32_t>()) return *number;
    if (const auto* number = value.Get<uint32_t>()) return *number;
    if (const auto* number = value.Get<SFixedPoint>()) return number->ToDouble();
    return std::nullopt;
}

/// Reads a date; a time of day after it does not matter.
std::optional<SDate> ParseDateValue(std::u16string_view text);

// Numbers and texts in each other's place, as formulas allow them. None for other values.

/// A text counts as the number that it holds, or as 0.
inline std::optional<double> ReadAsNumber(const CRDataType& value) {
    const CMyString* text = value.Get<CMyString>();
    return text ? ParseDoubleAnySeparator(*text) : ValueToDouble(value);
}

/// Decimal numbers keep the zeros at their end: 12.50, 5.0 and 2.500000.
std::optional<std::u16string> ReadAsText(const CRDataType& value);
