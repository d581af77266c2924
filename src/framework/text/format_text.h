#pragma once

#include <array>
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

template <class... Args>
std::u16string StrPrintf(std::u16string_view format, const Args&... args) {
    const std::array<FormatArg, sizeof...(Args)> list{FormatArg(args)...};
    return FormatLocaleV(format, list).value_or(std::u16string());
}
