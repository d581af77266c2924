#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// UTF-16 text as the whole engine counts it. A character is one code point: a high surrogate directly
// followed by a low one is one character of two units; every other unit, a lone surrogate included, is a
// character of its own. Copies never split a pair.

constexpr bool IsHighSurrogate(char16_t unit) {
    return (unit & 0xFC00) == 0xD800;
}
constexpr bool IsLowSurrogate(char16_t unit) {
    return (unit & 0xFC00) == 0xDC00;
}
constexpr bool IsSurrogatePair(char16_t first, char16_t second) {
    return IsHighSurrogate(first) && IsLowSurrogate(second);
}

/// Units of the character at `position`, which must lie within the text.
constexpr uint32_t CharUnits(std::u16string_view text, size_t position) {
    return position + 1 < text.size() && IsSurrogatePair(text[position], text[position + 1]) ? 2 : 1;
}

/// Units before the terminator.
constexpr uint32_t StrLen(const char16_t* text) {
    return static_cast<uint32_t>(std::char_traits<char16_t>::length(text));
}
uint32_t CharCount(std::u16string_view text);
/// Units spanned by the first n characters, at most the whole text.
uint32_t CharsToUnits(std::u16string_view text, uint32_t n);

/// The first unit of every character: a text whose units can be counted as characters.
std::u16string FirstUnits(std::u16string_view text);

/// The whole characters at the front of the text that fit into `units`.
constexpr std::u16string_view WholeChars(std::u16string_view text, size_t units) {
    if (text.size() <= units) return text;
    const bool splitsPair = units > 0 && IsSurrogatePair(text[units - 1], text[units]);
    return text.substr(0, splitsPair ? units - 1 : units);
}

/// Position of the first one-unit character equal to `unit`, npos without one. Halves of a pair never match.
size_t StrChr(std::u16string_view text, char16_t unit);

/// Copies the whole characters that fit beside a terminator; nothing when there is no room at all.
void StrCopyBounded(std::span<char16_t> dest, std::u16string_view src);

/// The pieces of a text between runs of delimiter characters, empty ones skipped:
/// for (std::u16string_view piece; NextToken(rest, u", ", piece);) …
bool NextToken(std::u16string_view& rest, std::u16string_view delimiters, std::u16string_view& token);
