#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// Letter case by the thread's locale (in a Turkish one "i" becomes "İ"), and without any locale for names
// that files and threads must agree on.

std::u16string UpperCase(std::u16string_view text);
/// Into a string whose room is used again; `text` must not lie in it.
void UpperCase(std::u16string_view text, std::u16string& upper);
std::u16string LowerCase(std::u16string_view text);
std::u16string TitleCase(std::u16string_view text);
std::u16string UpperInvariant(std::u16string_view text);
std::u16string LowerInvariant(std::u16string_view text);

enum class TextResult : int32_t { done = 0, tooSmall = 1, noContext = 2, icuError = 3 };

/// Into a buffer; `src` may lie in it. A result that does not fit is cut and terminated.
TextResult StrToLower(std::span<char16_t> dest, std::u16string_view src);
TextResult StrToUpper(std::span<char16_t> dest, std::u16string_view src);
TextResult StrToTitle(std::span<char16_t> dest, std::u16string_view src);

/// Units that the mapped text needs, terminator included.
uint32_t LowerCaseLength(std::u16string_view text);
uint32_t UpperCaseLength(std::u16string_view text);
uint32_t TitleCaseLength(std::u16string_view text);

/// Upper-cases in place and never grows: what no longer fits is cut.
char16_t* StrUpperLocale(char16_t* text);
