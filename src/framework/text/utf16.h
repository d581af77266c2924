#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

// UTF-16 text as the whole engine counts it. A character is one code point: a high surrogate directly
// followed by a low one is one character of two units; every other unit, a lone surrogate included, is a
// character of its own. Copies never split a pair.
//
// Functions that take a bare pointer read a 0-terminated text. Destinations are spans: a span's size counts
// the terminator.

constexpr bool IsHighSurrogate(char16_t unit) {
    return (unit & 0xFC00) == 0xD800;
}
constexpr bool IsLowSurrogate(char16_t unit) {
    return (unit & 0xFC00) == 0xDC00;
}
constexpr bool IsSurrogatePair(char16_t first, char16_t second) {
    return IsHighSurrogate(first) && IsLowSurrogate(second);
}

/// Units of the character at p; 1 also for the terminator.
constexpr uint32_t CharUnits(const char16_t* p) {
    return IsSurrogatePair(p[0], p[0] ? p[1] : 0) ? 2 : 1;
}
/// Units of the character at `position`, which must lie within the text.
constexpr uint32_t CharUnits(std::u16string_view text, size_t position) {
    return position + 1 < text.size() && IsSurrogatePair(text[position], text[position + 1]) ? 2 : 1;
}
constexpr const char16_t* NextChar(const char16_t* p) {
    return p + CharUnits(p);
}

constexpr uint32_t StrLen(const char16_t* text) {
    return static_cast<uint32_t>(std::char_traits<char16_t>::length(text));
}
uint32_t CharCount(std::u16string_view text);
/// Units spanned by the first n characters, at most the whole text.
uint32_t CharsToUnits(std::u16string_view text, uint32_t n);

/// The whole characters at the front of the text that fit into `units`.
constexpr std::u16string_view WholeChars(std::u16string_view text, size_t units) {
    if (text.size() <= units) return text;
    const bool splitsPair = units > 0 && IsSurrogatePair(text[units - 1], text[units]);
    return text.substr(0, splitsPair ? units - 1 : units);
}

/// Position of the first (last) one-unit character equal to `unit`, npos without one. Halves of a pair never
/// match.
size_t StrChr(std::u16string_view text, char16_t unit);
size_t StrRChr(std::u16string_view text, char16_t unit);

/// The position after the character at p and the non-spacing marks and modifier symbols that belong to it.
/// `error` becomes 7 at a lone surrogate and 0 where the walk meets a proper next character; otherwise it
/// keeps the caller's value.
const char16_t* NextCharCluster(const char16_t* p, int32_t& error);

/// Copies whole characters into n units. A character that no longer fits becomes a terminator; when exactly n
/// units are filled, none is written.
void StrNCopy(char16_t* dest, std::u16string_view src, uint32_t n);
/// Copies whole characters and always terminates, unless there is no room at all.
void StrCopyBounded(std::span<char16_t> dest, std::u16string_view src);
/// Copies at most n - 1 characters and terminates; dest holds 2 * (n - 1) + 1 units.
void StrCopyChars(char16_t* dest, std::u16string_view src, uint32_t n);
void WcsSet(char16_t* dest, uint32_t n, char16_t unit);
/// Ends the text at size - 1 units, or one earlier where that would split a pair. Nothing unless
/// 0 < size <= capacity.
void TruncateUnits(char16_t* text, uint32_t size, uint32_t capacity);

/// Cuts the next token off a text in place. `next` receives where to go on, to be passed as the text of the
/// next call. Null when no token is left.
char16_t* StrTok(char16_t* text, const char16_t* delimiters, char16_t*& next);

/// The pieces of a text between runs of delimiter characters, empty ones skipped:
/// for (std::u16string_view piece; NextToken(rest, u", ", piece);) …
bool NextToken(std::u16string_view& rest, std::u16string_view delimiters, std::u16string_view& token);
