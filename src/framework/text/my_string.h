#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "framework/text/format_arg.h"

/// The engine's text in UTF-16. Lengths count units. Positions count characters (code points): in "x𝄞y" the y
/// has position 2.
class CMyString {
public:
    CMyString() = default;
    CMyString(std::u16string_view text) : text_(text) {}
    /// Null gives the empty string.
    CMyString(const char16_t* text) : text_(text ? text : u"") {}
    CMyString(std::u16string text) : text_(std::move(text)) {}

    /// The text may lie in this string itself.
    void Assign(std::u16string_view text) { text_ = text; }
    void Assign(const char16_t* text) { Assign(text ? std::u16string_view(text) : std::u16string_view()); }
    /// The first `count` characters; CMemoryException when the text has fewer.
    void Assign(std::u16string_view text, uint32_t count);

    bool IsEmpty() const { return text_.empty(); }
    uint32_t GetLength() const { return static_cast<uint32_t>(text_.size()); }
    uint32_t GetCharCount() const;
    const char16_t* c_str() const { return text_.c_str(); }
    std::u16string_view View() const { return text_; }
    operator std::u16string_view() const { return text_; }

    /// The first unit of the character at `index`; 0 past the end.
    char16_t GetAt(int32_t index) const;
    /// Overwrites the first unit of the character at `index`; nothing past the end.
    void SetAt(int32_t index, char16_t unit);

    // Searches answer a character position, or -1.
    int32_t Find(char16_t unit, int32_t start = 0) const;
    int32_t Find(std::u16string_view text, int32_t start = 0) const;
    int32_t FindOneOf(std::u16string_view set) const;

    CMyString Left(int32_t n) const;
    CMyString Right(int32_t n) const;
    CMyString Mid(int32_t start, int32_t n) const;

    void Append(std::u16string_view text) { text_ += text; }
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

    void MakeUpper();
    void TrimLeft();
    void TrimRight();
    void TrimLeftSpaces();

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
    std::u16string text_{};
};

template <>
struct std::hash<CMyString> {
    size_t operator()(const CMyString& text) const { return std::hash<std::u16string_view>()(text.View()); }
};
