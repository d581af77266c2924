#pragma once

#include <array>
#include <atomic>
#include <concepts>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "framework/text/format_arg.h"

/// The engine's text: UTF-16 in a shared buffer that is copied only when a holder changes it. Copies are
/// cheap and may go to other threads; one object belongs to one thread at a time.
///
/// Lengths count units. Positions count characters (code points): in "x𝄞y" the y has position 2.
class CMyString {
public:
    CMyString() = default;
    CMyString(std::u16string_view text) { Assign(text); }
    /// No text gives the empty string.
    CMyString(const char16_t* text) { Assign(text); }
    CMyString(const std::u16string& text) { Assign(text); }
    CMyString(const CMyString& other);
    CMyString(CMyString&& other) noexcept : buffer_(std::exchange(other.buffer_, nullptr)) {}
    ~CMyString() { ReleaseShare(); }

    CMyString& operator=(CMyString other) noexcept {
        std::swap(buffer_, other.buffer_);
        return *this;
    }
    /// The text may lie in this string's own buffer.
    void Assign(std::u16string_view text);
    void Assign(const char16_t* text) { Assign(text ? std::u16string_view(text) : std::u16string_view()); }
    /// The first `count` characters; CMemoryException when the text has fewer.
    void Assign(std::u16string_view text, uint32_t count);

    bool IsEmpty() const { return GetLength() == 0; }
    uint32_t GetLength() const { return buffer_ ? buffer_->length : 0; }
    uint32_t GetCharCount() const;
    /// Never null.
    const char16_t* c_str() const { return buffer_ ? buffer_->Text() : u""; }
    std::u16string_view View() const { return {c_str(), GetLength()}; }
    operator std::u16string_view() const { return View(); }

    /// The first unit of the character at `index`; 0 past the end.
    char16_t GetAt(int32_t index) const;
    /// Overwrites the first unit of the character at `index`; nothing past the end.
    void SetAt(int32_t index, char16_t unit);

    bool Equals(std::u16string_view text) const { return View() == text; }
    int32_t CompareNoCase(std::u16string_view text) const;

    // Searches answer a character position, or -1.
    int32_t Find(char16_t unit, int32_t start = 0) const;
    int32_t Find(std::u16string_view text, int32_t start = 0) const;
    int32_t FindOneOf(std::u16string_view set) const;

    CMyString Left(int32_t n) const;
    CMyString Right(int32_t n) const;
    CMyString Mid(int32_t start, int32_t n) const;

    void Append(std::u16string_view text);
    /// Does nothing when the argument is the string itself.
    CMyString& operator+=(const CMyString& other);
    CMyString& operator+=(std::u16string_view text) {
        Append(text);
        return *this;
    }
    CMyString& operator+=(const char16_t* text) {
        Append(text);
        return *this;
    }

    /// Inserts one blank before the character at `index` and answers the new length.
    uint32_t Insert(int32_t index);
    uint32_t Replace(char16_t oldUnit, char16_t newUnit);
    uint32_t Replace(std::u16string_view oldText, std::u16string_view newText);

    void MakeLower();
    void MakeUpper();
    void TrimLeft();
    void TrimRight();
    void TrimLeftSpaces();
    void TrimRightSpaces();

    /// Room for n units and a terminator, for a caller that writes the text itself and then calls
    /// ReleaseBuffer. The present text stays in front. Null for a negative n.
    char16_t* GetBuffer(int32_t n);
    char16_t* GetBufferSetLength(int32_t n);
    void ReleaseBuffer();

    /// Replaces the text by formatted output, see StrPrintf.
    template <class... Args>
    void Format(std::u16string_view format, const Args&... args) {
        const std::array<FormatArg, sizeof...(Args)> list{FormatArg(args)...};
        FormatArgs(format, list);
    }
    void FormatArgs(std::u16string_view format, std::span<const FormatArg> args);

    friend CMyString operator+(CMyString text, std::u16string_view tail) {
        text.Append(tail);
        return text;
    }
    template <std::convertible_to<std::u16string_view> Text>
    friend bool operator==(const CMyString& a, const Text& b) {
        return a.View() == std::u16string_view(b);
    }

private:
    /// Followed by `capacity` units: the text, its terminator and room to grow.
    struct Buffer {
        std::atomic<int32_t> shares{1};
        uint32_t length = 0;
        uint32_t capacity = 0;

        char16_t* Text() { return reinterpret_cast<char16_t*>(this + 1); }
        static Buffer* Make(size_t units);
    };

    /// Whether the text may be changed in place and grow to `units`.
    bool HasOwnRoom(size_t units) const {
        return buffer_ && buffer_->shares.load(std::memory_order_acquire) == 1 && buffer_->capacity > units;
    }
    void ReleaseShare();
    /// A buffer of its own with the text and room for `units`.
    static CMyString Copy(std::u16string_view text, size_t units);
    /// Makes the buffer this string's own, with room for `units` and the present text in it.
    void MakeRoom(size_t units);
    CMyString Part(size_t unit, size_t units) const;
    /// Keeps only a part of the present text.
    void Keep(std::u16string_view part);
    void SetLength(size_t units);

    Buffer* buffer_ = nullptr;
};

/// The section name of a network level: "Level" followed by its number.
CMyString MakeLevelName(std::u16string_view number);

template <>
struct std::hash<CMyString> {
    size_t operator()(const CMyString& text) const { return std::hash<std::u16string_view>()(text.View()); }
};
