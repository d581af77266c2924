#include "framework/text/utf16.h"

#include <algorithm>

#include <unicode/uchar.h>

namespace {

/// The character at `position` as a piece of text, so that characters compare whole.
std::u16string_view CharAt(std::u16string_view text, size_t position) {
    return text.substr(position, CharUnits(text, position));
}

bool Contains(std::u16string_view set, std::u16string_view character) {
    for (size_t i = 0; i < set.size(); i += CharUnits(set, i))
        if (CharAt(set, i) == character) return true;
    return false;
}

bool BelongsToBase(char16_t unit) {
    const auto category = u_charType(unit);
    return category == U_NON_SPACING_MARK || category == U_MODIFIER_SYMBOL;
}

bool StandsAlone(char16_t unit) {
    const auto category = u_charType(unit);
    return category == U_LINE_SEPARATOR || category == U_PARAGRAPH_SEPARATOR || category == U_CONTROL_CHAR ||
           category == U_FORMAT_CHAR;
}

}  // namespace

uint32_t CharCount(std::u16string_view text) {
    uint32_t count = 0;
    for (size_t i = 0; i < text.size(); i += CharUnits(text, i))
        ++count;
    return count;
}

uint32_t CharsToUnits(std::u16string_view text, uint32_t n) {
    size_t units = 0;
    for (; n > 0 && units < text.size(); --n)
        units += CharUnits(text, units);
    return static_cast<uint32_t>(units);
}

size_t StrChr(std::u16string_view text, char16_t unit) {
    for (size_t i = 0; i < text.size(); i += CharUnits(text, i))
        if (text[i] == unit && CharUnits(text, i) == 1) return i;
    return text.npos;
}

size_t StrRChr(std::u16string_view text, char16_t unit) {
    size_t last = text.npos;
    for (size_t i = 0; i < text.size(); i += CharUnits(text, i))
        if (text[i] == unit && CharUnits(text, i) == 1) last = i;
    return last;
}

const char16_t* NextCharCluster(const char16_t* p, int32_t& error) {
    constexpr int32_t kLoneSurrogate = 7;
    if (CharUnits(p) == 2) {
        error = 0;
        return p + 2;
    }
    if (U16_IS_SURROGATE(*p)) {
        error = kLoneSurrogate;
        return p + 1;
    }
    if (StandsAlone(*p)) {
        error = 0;
        return p + 1;
    }
    for (++p; *p && !StandsAlone(*p); ++p) {
        if (BelongsToBase(*p)) continue;
        error = U16_IS_SURROGATE(*p) && CharUnits(p) == 1 ? kLoneSurrogate : 0;
        break;
    }
    return p;
}

void StrNCopy(char16_t* dest, std::u16string_view src, uint32_t n) {
    const std::u16string_view fits = WholeChars(src, n);
    std::ranges::copy(fits, dest);
    if (fits.size() < n) dest[fits.size()] = u'\0';
}

void StrCopyBounded(std::span<char16_t> dest, std::u16string_view src) {
    if (dest.empty()) return;
    const std::u16string_view fits = WholeChars(src, dest.size() - 1);
    std::ranges::copy(fits, dest.begin());
    dest[fits.size()] = u'\0';
}

void StrCopyChars(char16_t* dest, std::u16string_view src, uint32_t n) {
    if (n == 0) return;
    const uint32_t units = CharsToUnits(src, n - 1);
    *std::copy_n(src.begin(), units, dest) = u'\0';
}

void WcsSet(char16_t* dest, uint32_t n, char16_t unit) {
    std::fill_n(dest, n, unit);
}

void TruncateUnits(char16_t* text, uint32_t size, uint32_t capacity) {
    if (size == 0 || size > capacity) return;
    const bool splitsPair = size >= 2 && IsSurrogatePair(text[size - 2], text[size - 1]);
    text[splitsPair ? size - 2 : size - 1] = u'\0';
}

char16_t* StrTok(char16_t* text, const char16_t* delimiters, char16_t*& next) {
    next = nullptr;
    if (!text) return nullptr;
    const std::u16string_view whole(text);
    std::u16string_view rest = whole;
    std::u16string_view token;
    const bool found = NextToken(rest, delimiters, token);
    next = text + (whole.size() - rest.size());
    if (!found) return nullptr;
    char16_t* start = text + (token.data() - whole.data());
    start[token.size()] = u'\0';
    return start;
}

bool NextToken(std::u16string_view& rest, std::u16string_view delimiters, std::u16string_view& token) {
    size_t start = 0;
    while (start < rest.size() && Contains(delimiters, CharAt(rest, start)))
        start += CharUnits(rest, start);
    size_t end = start;
    while (end < rest.size() && !Contains(delimiters, CharAt(rest, end)))
        end += CharUnits(rest, end);
    const bool found = end > start;
    if (found) token = rest.substr(start, end - start);
    rest.remove_prefix(end < rest.size() ? end + CharUnits(rest, end) : end);
    return found;
}
