#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

#include "blockdb/storage/streams/comp_stream.h"
#include "framework/text/code_page.h"

/// Turns stored text into UTF-16. Files name the code page by a number: a Windows code page shifted left by
/// 16 bits, or one of the Unicode forms below.
class CCodePageConv {
public:
    enum UnicodeForm : uint32_t {
        kUtf8 = 0x1FF,
        kUtf16BigEndian = 0x2FF,
        kUtf16 = 0x3FF,
        kUtf32BigEndian = 0x4FF,
        kUtf32 = 0x5FF,
    };
    static constexpr uint32_t Windows(uint32_t codePage) { return codePage << 16; }

    /// False when the code page is unknown.
    bool SetCodePage(uint32_t id);
    /// For files that do not tell their code page: texts that are valid UTF-8 are read as such.
    void PreferUtf8() { prefersUtf8_ = true; }
    /// Bytes of the smallest unit.
    uint32_t GetUnitWidth() const { return unitWidth_; }

    /// Bytes that form no text become "?", one for each unit. A unit that is cut off at the end does not
    /// count. The text ends at its first zero, as zeros fill up fixed widths.
    std::u16string ToUtf16(std::span<const std::byte> bytes) const;
    /// The same into a text that keeps its room from call to call.
    void ToUtf16(std::span<const std::byte> bytes, std::u16string& text) const;

private:
    enum class Form { codePage, utf8, utf16, utf32 };

    std::u16string Decode(std::span<const std::byte> bytes) const;

    Form form_ = Form::utf8;
    bool isAscii_ = true;  ///< bytes below 128 stand for themselves
    bool bigEndian_ = false;
    bool prefersUtf8_ = false;
    uint32_t unitWidth_ = 1;
    CStlocConv converter_;
};

/// A text after its length in bytes, a var-int of such groups. CNotSupportedException for an unknown code
/// page, unless the text is empty.
std::u16string ReadCodePageString(uint32_t codePage, CCompStream& stream, uint32_t groupBits = 7);
