#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include <unicode/ucnv.h>

enum class ConvertResult : int32_t {
    failed = 0,    ///< the destination holds "?" for every unit
    tooSmall = 1,  ///< the destination holds what fitted
    done = 2,
};

/// Converts between UTF-16 and one code page: its own, or the thread's while it has none. Belongs to one
/// thread. Destinations are terminated within their size.
class CStlocConv {
public:
    /// Opens an ICU converter by name. On failure the object has no code page of its own.
    bool Open(const char* name);
    /// As Open, but keeps a converter that is open on this name already; no name returns to the thread's code
    /// page.
    bool SetCodePage(const char* name);
    /// Null when neither the object nor the thread has a code page.
    const char* GetCodePageName() const;

    bool GetBytesLength(std::u16string_view text, uint32_t& bytes) const;
    bool GetUnicodeLength(std::string_view bytes, uint32_t& units) const;
    ConvertResult FromUnicode(std::span<char> dest, std::u16string_view text) const;
    ConvertResult ToUnicode(std::span<char16_t> dest, std::string_view bytes) const;
    /// As ToUnicode; a text that does not fit becomes "?" altogether.
    char16_t* ToUnicodeText(std::span<char16_t> dest, std::string_view bytes) const;
    /// The whole text, whatever its length; "?" for every byte when the conversion fails.
    std::u16string Decode(std::string_view bytes) const;

private:
    UConverter* Effective() const;

    icu::LocalUConverterPointer converter_;
    std::string name_;
};

/// Negative, 0 or positive; case does not count.
int32_t CodePageNameCompare(const char* a, const char* b);

ConvertResult Utf8ToUtf16(std::span<char16_t> dest, std::string_view bytes);
ConvertResult Utf32ToUtf16(std::span<char16_t> dest, std::u32string_view units);

/// White space in the thread's code page.
bool IsSpaceA(char byte);
