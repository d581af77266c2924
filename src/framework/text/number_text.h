#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "framework/text/text_context.h"

// Numbers as text. They are written with the decimal separator and minus sign of the thread's locale and
// without grouping; they are read with either "." or "," as the decimal separator.

/// The symbols of the thread's locale, null without a text context.
const SNumberSymbols* GetDecimalSeparator();

/// The shortest readable form with up to 13 decimals; exponents below 0.001 and from 1e10 on.
std::u16string FormatDouble(double value);
std::u16string FormatFixed(double value, int32_t decimals);
/// The digits of a whole number, with "-" before those of one below 0.
std::u16string Int64ToText(std::integral auto number) {
    const std::string digits = std::to_string(number);
    return {digits.begin(), digits.end()};
}

/// Removes zeros that say nothing at the end of the mantissa, and the separator with the last of them.
void StripTrailingZeros(std::u16string& text);

/// Reads a number in the thread's locale; `end` receives the position after the last unit used, 0 when there
/// is no number. Only sign, decimal digits, separator and exponent make a number.
double StrToDouble(std::u16string_view text, size_t& end);
// These answer 0.0 unless the whole text is a number.
double ParseDoubleDot(std::u16string_view text);
double ParseDoubleAnySeparator(std::u16string_view text);
double ParseDoubleWithSeparator(std::u16string_view text, char16_t localeSeparator, char16_t textSeparator);
/// False, and `value` untouched, unless the whole text is a number.
bool TryParseDouble(std::u16string_view text, double& value);
/// Reads as many digits as there are, of any script; 0 without one.
int64_t StrToInt64(std::u16string_view text);

/// Halves go away from zero.
double RoundHalfAway(double x);
/// The base to an integer power. The types are exact, so that the two cannot be swapped unnoticed.
double PowInt(std::same_as<int32_t> auto exponent, std::same_as<double> auto base) {
    double power = 1.0;
    for (uint32_t bits = exponent < 0 ? 0u - static_cast<uint32_t>(exponent)
                                      : static_cast<uint32_t>(exponent);
         bits; bits >>= 1, base *= base)
        if (bits & 1) power *= base;
    return exponent < 0 ? 1.0 / power : power;
}
