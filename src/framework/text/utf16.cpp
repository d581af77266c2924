/*
 * Walks through text by steps of CharUnits, so that a surrogate pair is never entered in its
 * middle. Searches compare whole characters, not single units. NextToken cuts off pieces by moving
 * the front of the caller's view, and its tokens point into the same text.
 */
#include "framework/text/utf16.h"

#include <algorithm>

namespace {

/// The character at `position` as a piece of text, so that characters compare whole.
std::u16string_view CharAt(std::u16string_view text, size_t position) {
    return text.substr(position, CharUnits(text, position));
}

// A plain search by units would let half of a pair match another character that shares this half.
bool Contains(std::u16string_view set, std::u16string_view character) {
    for (size_t i = 0; i < set.size(); i += CharUnits(set, i))
        if (CharAt(set, i) == character) return true;
    return false;
}

}  // namespace

uint32_t CharCount(std::u16string_view text) {
    uint32_t count = 0;
    for (size_t i = 0; i < text.size(); i += CharUnits(text, i))
        ++count;
    return count;
}

// For a text of one pair and one letter, n = 2 gives 3 units, and so does n = 9.
uint32_t CharsToUnits(std::u16string_view text, uint32_t n) {
    size_t units = 0;
    for (; n > 0 && units < text.size(); --n)
        units += CharUnits(text, units);
    return static_cast<uint32_t>(units);
}

std::u16string FirstUnits(std::u16string_view text) {
    std::u16string units;
    units.reserve(text.size());
    for (size_t i = 0; i < text.size(); i += CharUnits(text, i))
        units += text[i];
    return units;
}

size_t StrChr(std::u16string_view text, char16_t unit) {
    for (size_t i = 0; i < text.size(); i += CharUnits(text, i))
        if (text[i] == unit && CharUnits(text, i) == 1) return i;
    return text.npos;
}

void StrCopyBounded(std::span<char16_t> dest, std::u16string_view src) {
    if (dest.empty()) return;
    // Room for 3 leaves 2 units beside the terminator: of a letter and a pair, only the letter is
    // copied.
    const std::u16string_view fits = WholeChars(src, dest.size() - 1);
    std::ranges::copy(fits, dest.begin());
    dest[fits.size()] = u'\0';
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
    // Takes one delimiter along; the next call skips the rest of the run. "a, b" gives "a" and
    // leaves " b".
    rest.remove_prefix(end < rest.size() ? end + CharUnits(rest, end) : end);
    return found;
}
