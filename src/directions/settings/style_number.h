#pragma once

#include <cstdint>
#include <string_view>

// Reads numbers from the texts of a style. A text that is no number is reported with its place.

/// 0 for a text that is no number.
double ReadStyleNumber(std::u16string_view text, std::u16string_view place);
/// Reads as far as the digits go.
int32_t ReadStyleInteger(std::u16string_view text, std::u16string_view place);
