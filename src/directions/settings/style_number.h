#pragma once

#include <cstdint>
#include <string_view>

// Numbers that a style gives as texts. Developers are told of a text that is none, and where it stands.

/// 0 for a text that is no number.
double ReadStyleNumber(std::u16string_view text, std::u16string_view place);
/// A text counts as far as its digits go.
int32_t ReadStyleInteger(std::u16string_view text, std::u16string_view place);
