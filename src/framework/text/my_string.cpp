/*
 * Edits and searches a UTF-16 string whose callers count in characters while the storage counts in
 * units. Positions are turned into units on the way in and search results back into characters on
 * the way out, and the loops step by whole characters. Lengths returned by Insert are in units.
 * GetBuffer opens the storage to a caller that writes directly; ReleaseBuffer must follow to set
 * the length again.
 */
#include "framework/text/my_string.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/letter_case.h"
#include "framework/text/utf16.h"

namespace {

/// The unit position of a character, or npos when the text has no such character.
size_t UnitOfChar(std::u16string_view text, int32_t index) {
    // Must come before the cast, which would make a huge position of a negative one.
    if (index < 0) return text.npos;
    const size_t unit = CharsToUnits(text, static_cast<uint32_t>(index));
    return unit < text.size() ? unit : text.npos;
}

int32_t CharOfUnit(std::u16string_view text, size_t unit) {
    // Counts the characters in front of the unit: in "x𝄞y" the y is unit 3 and has two before it,
    // so it is character 2.
    return static_cast<int32_t>(CharCount(text.substr(0, unit)));
}

}  // namespace

void CMyString::Assign(std::u16string_view text, uint32_t count) {
    // Thrown before anything is assigned, so the present text survives.
    if (count > CharCount(text)) ThrowMemoryException();
    Assign(text.substr(0, CharsToUnits(text, count)));
}

uint32_t CMyString::GetCharCount() const {
    return CharCount(View());
}

char16_t CMyString::GetAt(int32_t index) const {
    const size_t unit = UnitOfChar(View(), index);
    return unit == text_.npos ? u'\0' : text_[unit];
}

void CMyString::SetAt(int32_t index, char16_t newUnit) {
    const size_t unit = UnitOfChar(text_, index);
    if (unit != text_.npos) text_[unit] = newUnit;
}

int32_t CMyString::Find(char16_t unit, int32_t start) const {
    // A start that is negative or past the end gives npos, so the loop does not run and the answer
    // is -1. The other Find treats a negative start as 0.
    for (size_t i = UnitOfChar(text_, start); i < text_.size(); i += CharUnits(text_, i))
        if (text_[i] == unit) return CharOfUnit(text_, i);
    return -1;
}

int32_t CMyString::Find(std::u16string_view wanted, int32_t start) const {
    if (wanted.empty()) return -1;
    for (size_t i = UnitOfChar(text_, std::max(start, 0)); i < text_.size(); i += CharUnits(text_, i))
        if (View().substr(i).starts_with(wanted)) return CharOfUnit(text_, i);
    return -1;
}

int32_t CMyString::FindOneOf(std::u16string_view set) const {
    for (size_t i = 0; i < text_.size(); i += CharUnits(text_, i))
        if (StrChr(set, text_[i]) != set.npos) return CharOfUnit(text_, i);
    return -1;
}

CMyString CMyString::Left(int32_t n) const {
    return Mid(0, n);
}

CMyString CMyString::Right(int32_t n) const {
    const auto count = static_cast<int32_t>(GetCharCount());
    // Handling n below 1 first keeps count - n from overflowing. With 5 characters, n = 2 takes
    // from position 3 and n = 9 takes everything.
    return n < 1 ? CMyString() : Mid(std::max(count - n, 0), n);
}

CMyString CMyString::Mid(int32_t start, int32_t n) const {
    const std::u16string_view rest =
        View().substr(CharsToUnits(text_, static_cast<uint32_t>(std::max(start, 0))));
    // Counted within `rest`, since characters differ in units: Mid(1, 1) of "x𝄞y" skips one unit
    // and then takes two.
    return rest.substr(0, CharsToUnits(rest, static_cast<uint32_t>(std::max(n, 0))));
}

CMyString& CMyString::operator+=(const CMyString& other) {
    if (this != &other) Append(other.View());
    return *this;
}

uint32_t CMyString::Insert(int32_t index) {
    text_.insert(CharsToUnits(text_, static_cast<uint32_t>(std::max(index, 0))), 1, u' ');
    return GetLength();
}

uint32_t CMyString::Replace(char16_t oldUnit, char16_t newUnit) {
    if (oldUnit == newUnit) return 0;
    uint32_t replaced = 0;
    for (size_t i = 0; i < text_.size();) {
        // Measured before the write, as the new unit could change how long this character appears.
        const uint32_t units = CharUnits(text_, i);
        if (text_[i] == oldUnit) {
            text_[i] = newUnit;
            ++replaced;
        }
        i += units;
    }
    return replaced;
}

uint32_t CMyString::Replace(std::u16string_view oldText, std::u16string_view newText) {
    if (oldText.empty()) return 0;
    std::u16string result;
    uint32_t replaced = 0;
    size_t done = 0;
    // Searches the old text from behind the last match, so inserted text is not searched again:
    // "a" to "aa" turns "aba" into "aabaa" with 2 replacements. text_ stays untouched until the
    // end, so both arguments may lie in it.
    for (size_t at; (at = text_.find(oldText, done)) != text_.npos; done = at + oldText.size(), ++replaced)
        result.append(text_, done, at - done).append(newText);
    if (replaced > 0) text_ = result.append(text_, done);
    return replaced;
}

void CMyString::MakeUpper() {
    text_ = UpperCase(text_);
}

void CMyString::TrimLeft() {
    text_.erase(text_.begin(), std::ranges::find_if_not(text_, IsWhiteSpace));
}

void CMyString::TrimLeftSpaces() {
    // Removes U+0020 alone, unlike TrimLeft. With nothing but blanks the search gives npos and the
    // whole text goes.
    text_.erase(0, text_.find_first_not_of(u' '));
}

void CMyString::TrimRight() {
    while (!text_.empty() && IsWhiteSpace(text_.back()))
        text_.pop_back();
}

char16_t* CMyString::GetBuffer(int32_t n) {
    if (n < 0) return nullptr;
    constexpr int32_t kMaxUnits = 0x3FFFFFFF;
    if (n > kMaxUnits) ThrowMemoryException();
    // Never shortens. Added units are zero, so ReleaseBuffer finds the end even if the caller
    // fills just part of them.
    text_.resize(std::max(text_.size(), static_cast<size_t>(n)));
    return text_.data();
}

char16_t* CMyString::GetBufferSetLength(int32_t n) {
    char16_t* text = GetBuffer(n);
    // Cuts a longer text down to n; GetBuffer has already made room for a shorter one.
    if (text) text_.resize(static_cast<size_t>(n));
    return text;
}

void CMyString::ReleaseBuffer() {
    // Ends the text at its first U+0000. The string's own terminator stops the search when the
    // caller filled all the room.
    text_.resize(StrLen(text_.c_str()));
}
