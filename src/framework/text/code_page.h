#pragma once

#include <string>
#include <string_view>

#include <unicode/ucnv.h>

/// How files in UTF-8 may begin.
inline constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";

/// Converts between UTF-16 and one code page: its own, or the thread's while it has none. Belongs to one
/// thread.
class CStlocConv {
public:
    /// Opens an ICU converter by name. On failure the object has no code page of its own.
    bool Open(const char* name);
    /// As Open, but keeps a converter that is open on this name already; no name returns to the thread's code
    /// page.
    bool SetCodePage(const char* name);

    /// "?" for every character that the code page cannot express.
    std::string FromUnicode(std::u16string_view text) const;
    /// U+FFFD for bytes that form no character.
    std::u16string ToUnicode(std::string_view bytes) const;

private:
    UConverter* Effective() const;

    icu::LocalUConverterPointer converter_;
    std::string name_;
};

// "?" for every unit when some of them form no character.
std::u16string Utf8ToUtf16(std::string_view bytes);
std::u16string Utf32ToUtf16(std::u32string_view characters);
/// Whether text is in UTF-8, for files that do not say how they are written. Words in another code page
/// hardly ever look like it, unless they are ASCII.
bool LooksLikeUtf8(std::string_view bytes);
