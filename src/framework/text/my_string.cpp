#include "framework/text/my_string.h"

#include <algorithm>
#include <new>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/letter_case.h"
#include "framework/text/utf16.h"

namespace {

constexpr size_t kMostUnits = 0x7FFFFFFE;

/// The unit position of a character, or npos when the text has no such character.
size_t UnitOfChar(std::u16string_view text, int32_t index) {
    if (index < 0) return text.npos;
    const size_t unit = CharsToUnits(text, static_cast<uint32_t>(index));
    return unit < text.size() ? unit : text.npos;
}

int32_t CharOfUnit(std::u16string_view text, size_t unit) {
    return static_cast<int32_t>(CharCount(text.substr(0, unit)));
}

}  // namespace

CMyString::Buffer* CMyString::Buffer::Make(size_t units) {
    if (units + 1 > kMostUnits) ThrowMemoryException();
    const size_t capacity = 2 * (units + 1) >= kMostUnits + 1 ? units + 1 : 2 * (units + 1);
    void* memory = ::operator new(sizeof(Buffer) + capacity * sizeof(char16_t), std::nothrow);
    if (!memory) ThrowMemoryException();
    auto* buffer = new (memory) Buffer;
    buffer->capacity = static_cast<uint32_t>(capacity);
    buffer->Text()[0] = u'\0';
    return buffer;
}

CMyString::CMyString(const CMyString& other) : buffer_(other.buffer_) {
    if (buffer_) buffer_->shares.fetch_add(1, std::memory_order_relaxed);
}

void CMyString::ReleaseShare() {
    Buffer* buffer = std::exchange(buffer_, nullptr);
    if (!buffer || buffer->shares.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
    buffer->~Buffer();
    ::operator delete(buffer);
}

void CMyString::SetLength(size_t units) {
    buffer_->length = static_cast<uint32_t>(units);
    buffer_->Text()[units] = u'\0';
}

CMyString CMyString::Copy(std::u16string_view text, size_t units) {
    CMyString copy;
    copy.buffer_ = Buffer::Make(std::max(units, text.size()));
    std::ranges::copy(text, copy.buffer_->Text());
    copy.SetLength(text.size());
    return copy;
}

void CMyString::MakeRoom(size_t units) {
    if (!HasOwnRoom(units)) *this = Copy(View(), units);
}

void CMyString::Assign(std::u16string_view text) {
    if (HasOwnRoom(text.size())) {
        std::char_traits<char16_t>::move(buffer_->Text(), text.data(), text.size());
        SetLength(text.size());
    } else {
        // The present buffer, in which the text may lie, is released only after the copy.
        *this = text.empty() ? CMyString() : Copy(text, text.size());
    }
}

void CMyString::Assign(std::u16string_view text, uint32_t count) {
    if (count > CharCount(text)) ThrowMemoryException();
    Assign(text.substr(0, CharsToUnits(text, count)));
}

uint32_t CMyString::GetCharCount() const {
    return CharCount(View());
}

char16_t CMyString::GetAt(int32_t index) const {
    const size_t unit = UnitOfChar(View(), index);
    return unit == std::u16string_view::npos ? u'\0' : c_str()[unit];
}

void CMyString::SetAt(int32_t index, char16_t newUnit) {
    const size_t unit = UnitOfChar(View(), index);
    if (unit == std::u16string_view::npos) return;
    MakeRoom(GetLength());
    buffer_->Text()[unit] = newUnit;
}

int32_t CMyString::CompareNoCase(std::u16string_view text) const {
    return StrCmpNoCase(View(), text);
}

int32_t CMyString::Find(char16_t unit, int32_t start) const {
    const std::u16string_view text = View();
    for (size_t i = UnitOfChar(text, start); i < text.size(); i += CharUnits(text, i))
        if (text[i] == unit) return CharOfUnit(text, i);
    return -1;
}

int32_t CMyString::Find(std::u16string_view wanted, int32_t start) const {
    const std::u16string_view text = View();
    if (wanted.empty()) return -1;
    for (size_t i = UnitOfChar(text, std::max(start, 0)); i < text.size(); i += CharUnits(text, i))
        if (text.substr(i).starts_with(wanted)) return CharOfUnit(text, i);
    return -1;
}

int32_t CMyString::FindOneOf(std::u16string_view set) const {
    const std::u16string_view text = View();
    for (size_t i = 0; i < text.size(); i += CharUnits(text, i))
        if (StrChr(set, text[i]) != set.npos) return CharOfUnit(text, i);
    return -1;
}

CMyString CMyString::Part(size_t unit, size_t units) const {
    if (units == 0) return {};
    return unit == 0 && units == GetLength() ? *this : CMyString(View().substr(unit, units));
}

CMyString CMyString::Left(int32_t n) const {
    return n < 1 ? CMyString() : Part(0, CharsToUnits(View(), static_cast<uint32_t>(n)));
}

CMyString CMyString::Right(int32_t n) const {
    const auto count = static_cast<int32_t>(GetCharCount());
    return n < 1 ? CMyString() : Mid(std::max(count - n, 0), n);
}

CMyString CMyString::Mid(int32_t start, int32_t n) const {
    const std::u16string_view text = View();
    const size_t first = CharsToUnits(text, static_cast<uint32_t>(std::max(start, 0)));
    return Part(first, CharsToUnits(text.substr(first), static_cast<uint32_t>(std::max(n, 0))));
}

void CMyString::Append(std::u16string_view text) {
    if (text.empty()) return;
    const size_t length = GetLength();
    const size_t joined = length + text.size();
    CMyString old;  // keeps the present buffer until the text, which may lie in it, is copied
    if (!HasOwnRoom(joined)) old = *this;
    MakeRoom(joined);
    std::ranges::copy(text, buffer_->Text() + length);
    SetLength(joined);
}

CMyString& CMyString::operator+=(const CMyString& other) {
    if (this != &other) Append(other.View());
    return *this;
}

uint32_t CMyString::Insert(int32_t index) {
    const size_t unit = CharsToUnits(View(), static_cast<uint32_t>(std::max(index, 0)));
    std::u16string text(View());
    text.insert(unit, 1, u' ');
    Assign(text);
    return GetLength();
}

uint32_t CMyString::Replace(char16_t oldUnit, char16_t newUnit) {
    if (oldUnit == newUnit || Find(oldUnit) < 0) return 0;
    MakeRoom(GetLength());
    uint32_t replaced = 0;
    char16_t* text = buffer_->Text();
    for (size_t i = 0; i < GetLength();) {
        const uint32_t units = CharUnits(View(), i);
        if (text[i] == oldUnit) {
            text[i] = newUnit;
            ++replaced;
        }
        i += units;
    }
    return replaced;
}

uint32_t CMyString::Replace(std::u16string_view oldText, std::u16string_view newText) {
    if (oldText.empty()) return 0;
    const std::u16string_view text = View();
    std::u16string result;
    uint32_t replaced = 0;
    size_t done = 0;
    for (size_t at; (at = text.find(oldText, done)) != text.npos; done = at + oldText.size(), ++replaced)
        result.append(text, done, at - done).append(newText);
    if (replaced == 0) return 0;
    Assign(result.append(text, done));
    return replaced;
}

void CMyString::MakeLower() {
    if (!IsEmpty()) Assign(LowerCase(View()));
}

void CMyString::MakeUpper() {
    if (!IsEmpty()) Assign(UpperCase(View()));
}

namespace {

template <class Predicate>
std::u16string_view WithoutLeading(std::u16string_view text, Predicate unwanted) {
    return text.substr(static_cast<size_t>(std::ranges::find_if_not(text, unwanted) - text.begin()));
}

template <class Predicate>
std::u16string_view WithoutTrailing(std::u16string_view text, Predicate unwanted) {
    while (!text.empty() && unwanted(text.back()))
        text.remove_suffix(1);
    return text;
}

constexpr bool IsBlank(char16_t unit) {
    return unit == u' ';
}

}  // namespace

void CMyString::Keep(std::u16string_view part) {
    if (part.size() != GetLength()) Assign(part);
}

void CMyString::TrimLeft() {
    Keep(WithoutLeading(View(), IsWhiteSpace));
}
void CMyString::TrimRight() {
    Keep(WithoutTrailing(View(), IsWhiteSpace));
}
void CMyString::TrimLeftSpaces() {
    Keep(WithoutLeading(View(), IsBlank));
}
void CMyString::TrimRightSpaces() {
    Keep(WithoutTrailing(View(), IsBlank));
}

char16_t* CMyString::GetBuffer(int32_t n) {
    if (n < 0) return nullptr;
    MakeRoom(static_cast<size_t>(n));
    return buffer_->Text();
}

char16_t* CMyString::GetBufferSetLength(int32_t n) {
    char16_t* text = GetBuffer(n);
    if (text) SetLength(static_cast<size_t>(n));
    return text;
}

void CMyString::ReleaseBuffer() {
    if (buffer_) buffer_->length = StrLen(buffer_->Text());
}

CMyString MakeLevelName(std::u16string_view number) {
    return CMyString(u"Level") + number;
}
