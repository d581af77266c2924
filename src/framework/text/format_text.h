#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "framework/text/format_arg.h"

// Formatted output after the manner of printf, in the conventions of the thread's locale:
//
//   %[flags][width][.precision]conversion
//
//   %d %i %u        whole numbers; the width counts the digits without the sign
//   %f %e %E %g %G  numbers with decimals; six of them where no precision is given
//   %x %X %o %p     digits of another base
//   %s %S %c %C     texts, cut to the precision, and characters
//
// The flag 0 fills the width with zeros; "*" takes width or precision from the arguments. Size prefixes are
// accepted and not needed, as every argument knows its own type. There is no left alignment.

/// None without a text context.
std::optional<std::u16string> FormatLocaleV(std::u16string_view format, std::span<const FormatArg> args);

inline constexpr uint32_t kNotFormatted = 65535;

/// Into a buffer, cut to whole characters and terminated. Answers the units written; kNotFormatted, and the
/// buffer untouched, without a text context.
uint32_t StrPrintfArgs(std::span<char16_t> dest, std::u16string_view format, std::span<const FormatArg> args);

template <class... Args>
uint32_t StrPrintf(std::span<char16_t> dest, std::u16string_view format, const Args&... args) {
    const std::array<FormatArg, sizeof...(Args)> list{FormatArg(args)...};
    return StrPrintfArgs(dest, format, list);
}
