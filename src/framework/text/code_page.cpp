/*
 * Converts between UTF-16 and code pages, and from UTF-8 and UTF-32, through ICU. CStlocConv uses
 * its own converter or the thread's, which Effective chooses anew for each conversion; the free
 * functions need none. The conversions hand WriteWithIcu a function that fills a buffer and
 * reports the length, and when that fails the result is as many "?" as the input had units.
 * LooksLikeUtf8 only inspects bytes.
 */
#include "framework/text/code_page.h"

#include <unicode/ustring.h>
#include <unicode/utf8.h>

#include "framework/text/compare.h"
#include "framework/text/text_context.h"
#include "platform/icu_text.h"

namespace {

bool IsSameName(std::string_view a, std::string_view b) {
    return StrEqualNoCase(std::u16string(a.begin(), a.end()), std::u16string(b.begin(), b.end()));
}

/// Converts with an ICU function of the u_strFrom… family.
template <class Unit, class Conversion>
std::u16string FromUnits(Conversion convert, const Unit* units, size_t count) {
    std::u16string text;
    const bool done =
        platform::WriteWithIcu(text, count, [&](char16_t* buffer, int32_t room, UErrorCode* status) {
            int32_t needed = 0;
            // ICU reports the length through a pointer here, and in full even when the room is too
            // small. A character beyond U+FFFF is one unit of UTF-32 but two of UTF-16, so the
            // result can be longer than count.
            convert(buffer, room, &needed, units, static_cast<int32_t>(count), status);
            return needed;
        });
    return done ? text : std::u16string(count, u'?');
}

}  // namespace

UConverter* CStlocConv::Effective() const {
    return converter_.isNull() ? GetThreadConverter() : converter_.getAlias();
}

bool CStlocConv::Open(const char* name) {
    converter_ = OpenConverter(name);
    // Set after a failure too, which is why SetCodePage asks for a valid converter before it
    // compares names.
    name_ = name;
    return converter_.isValid();
}

bool CStlocConv::SetCodePage(const char* name) {
    if (!name || !*name) {
        // Closes the converter, and Effective falls back to the thread's. The name stays behind
        // but no longer counts.
        converter_.adoptInstead(nullptr);
        return true;
    }
    return (converter_.isValid() && IsSameName(name, name_)) || Open(name);
}

std::string CStlocConv::FromUnicode(std::u16string_view text) const {
    std::string bytes;
    const bool done =
        platform::WriteWithIcu(bytes, text.size(), [&](char* buffer, int32_t room, UErrorCode* status) {
            // ICU resets the converter at the start of this call, so no state carries over from an
            // earlier text.
            return ucnv_fromUChars(Effective(), buffer, room, text.data(), static_cast<int32_t>(text.size()),
                                   status);
        });
    return done ? bytes : std::string(text.size(), '?');
}

std::u16string CStlocConv::ToUnicode(std::string_view bytes) const {
    std::u16string text;
    const bool done =
        platform::WriteWithIcu(text, bytes.size(), [&](char16_t* buffer, int32_t room, UErrorCode* status) {
            return ucnv_toUChars(Effective(), buffer, room, bytes.data(), static_cast<int32_t>(bytes.size()),
                                 status);
        });
    return done ? text : std::u16string(bytes.size(), u'?');
}

std::u16string Utf8ToUtf16(std::string_view bytes) {
    return FromUnits(u_strFromUTF8, bytes.data(), bytes.size());
}

std::u16string Utf32ToUtf16(std::u32string_view characters) {
    // The cast below reads the same memory as UChar32, which needs units of equal size.
    static_assert(sizeof(UChar32) == sizeof(char32_t));
    return FromUnits(u_strFromUTF32, reinterpret_cast<const UChar32*>(characters.data()), characters.size());
}

bool LooksLikeUtf8(std::string_view bytes) {
    // In code page 1252, sharp s and a sign, as in "Weiß’sche Gasse", would be such a letter.
    constexpr auto isNko = [](UChar32 character) { return character >= 0x7C0 && character <= 0x7FF; };
    for (size_t at = 0; at < bytes.size();) {
        UChar32 character = 0;
        U8_NEXT(bytes, at, bytes.size(), character);
        // U8_NEXT steps over the bytes it read and gives a negative number for malformed ones. The
        // bytes DF 92, "ß’" in code page 1252, are well-formed and give U+07D2, so the range has
        // to be refused separately. Empty and pure ASCII texts pass.
        if (character < 0 || isNko(character)) return false;
    }
    return true;
}
