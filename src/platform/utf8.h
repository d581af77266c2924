#pragma once

#include <string>
#include <string_view>

namespace platform {

/// A text as this system takes it; halves of surrogate pairs become U+FFFD.
std::string ToUtf8(std::u16string_view text);

}  // namespace platform
