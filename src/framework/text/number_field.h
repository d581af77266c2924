#pragma once

#include <cstdint>
#include <string>

/// How formatted output writes one number.
struct NumberField {
    char16_t letter = u'f';  ///< f, e, E, g or G
    int32_t precision = -1;  ///< negative: not given
    int32_t width = 0;       ///< of a whole number, the digits without the sign
    bool zeros = false;      ///< fill the width with zeros
};

// Both write the decimal separator and the signs of the thread's locale and no grouping. Empty without a text
// context.
std::u16string FormatDoubleLocale(double value, const NumberField& field);
std::u16string FormatIntegerLocale(uint64_t magnitude, bool negative, const NumberField& field);
