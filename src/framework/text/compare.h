#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// Names, extensions, keywords, units and code pages are compared with one rule, whatever the thread's locale:
// full case folding with the default mappings, in UTF-16 unit order. Lists sorted by it are searched by it.

/// Negative, 0 or positive.
int32_t StrCmpNoCase(std::u16string_view a, std::u16string_view b);
/// The same over the first n characters.
int32_t StrNCmpNoCase(std::u16string_view a, std::u16string_view b, uint32_t n);
inline bool StrEqualNoCase(std::u16string_view a, std::u16string_view b) {
    return StrCmpNoCase(a, b) == 0;
}
/// Appends a text in a form that all texts equal by this rule have in common, such as for the key of a table.
void AppendFolded(std::u16string& key, std::u16string_view text);

/// Whether a text begins with a keyword or name of this many units.
inline bool StrBeginsNoCase(std::u16string_view text, std::u16string_view start) {
    return text.size() >= start.size() && StrEqualNoCase(text.substr(0, start.size()), start);
}

/// Orders texts as people do, letters and accents counting, case not: -1, 0 or 1. Conditions compare by it,
/// so it depends on no locale either. kNoCollation where ICU lacks its data.
int32_t StrCollate(std::u16string_view a, std::u16string_view b);
inline constexpr int32_t kNoCollation = 0x7FFFFFFF;

/// ICU's white space without the information separators U+001C to U+001F.
bool IsWhiteSpace(char16_t unit);
/// The text without white space at its ends.
std::u16string_view StrTrim(std::u16string_view text);
std::u16string_view StrTrimLeft(std::u16string_view text);
std::u16string_view StrTrimRight(std::u16string_view text);
/// The same, with one blank for several.
std::u16string StrSqueeze(std::u16string_view text);
