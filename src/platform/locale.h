#pragma once

#include <cstdint>
#include <optional>

namespace platform {

/// The number of the Windows ANSI code page that belongs to an ICU locale, such as 1251 for "ru_RU". None for
/// languages that never had one.
std::optional<uint32_t> AnsiCodePage(const char* locale);

}  // namespace platform
