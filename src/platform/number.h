#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace platform {
inline namespace kt {

// Whole numbers as the C library reads them: blanks, a sign and decimal digits, as far as they go. Numbers
// beyond the range give the nearest limit, texts without a digit 0. `end` receives the position after the
// last digit, 0 without one.

int32_t ParseInt32(std::u16string_view text, size_t* end = nullptr);
/// "-1" gives 4294967295.
uint32_t ParseUInt32(std::u16string_view text, size_t* end = nullptr);

/// The value of a plain decimal number such as "-1.5e-7", whatever the process's locale. Too large gives
/// infinity, too small 0.
double ParseDecimal(std::string_view number);

}  // namespace kt
}  // namespace platform
