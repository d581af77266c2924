#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace platform {
inline namespace kt {

/// The number of the Windows ANSI code page that belongs to an ICU locale, such as 1251 for "ru_RU". None for
/// languages that never had one.
std::optional<uint32_t> AnsiCodePage(const char* locale);

/// The ICU name of a Windows locale id; the user's own locale for 0, 0x400 and ids that ICU does not know.
std::string LocaleOfId(uint32_t localeId);

}  // namespace kt
}  // namespace platform
