#include "framework/text/code_page.h"

#include <algorithm>

#include <unicode/ustring.h>

#include "framework/text/compare.h"
#include "framework/text/text_context.h"
#include "framework/text/utf16.h"

namespace {

constexpr bool EndsInHalfPair(std::span<const char16_t> text) {
    return !text.empty() && IsHighSurrogate(text.back());
}
constexpr bool EndsInHalfPair(std::span<const char>) {
    return false;
}

/// Runs an ICU conversion that fills a buffer and answers the units needed.
template <class Unit, class Conversion>
ConvertResult ConvertInto(std::span<Unit> dest, size_t sourceUnits, Conversion convert) {
    if (dest.empty()) return ConvertResult::tooSmall;
    std::ranges::fill(dest, Unit{0});  // ICU leaves units unwritten where a pair does not fit
    size_t room = dest.size() - 1;
    UErrorCode status = U_ZERO_ERROR;
    const int32_t needed = convert(dest.data(), static_cast<int32_t>(room), status);
    if (U_SUCCESS(status)) {
        dest[static_cast<size_t>(needed)] = 0;
        return ConvertResult::done;
    }
    const bool overflow = status == U_BUFFER_OVERFLOW_ERROR;
    if (overflow) {
        if (EndsInHalfPair(dest.first(room))) --room;
    } else {
        room = std::min(sourceUnits, room);
        std::fill_n(dest.begin(), room, Unit{'?'});
    }
    dest[room] = 0;
    return overflow ? ConvertResult::tooSmall : ConvertResult::failed;
}

/// The result of an ICU conversion that was only asked for the length.
bool IsLength(UErrorCode status) {
    return U_SUCCESS(status) || status == U_BUFFER_OVERFLOW_ERROR;
}

}  // namespace

UConverter* CStlocConv::Effective() const {
    return converter_.isNull() ? GetThreadConverter() : converter_.getAlias();
}

bool CStlocConv::Open(const char* name) {
    converter_ = OpenConverter(name);
    name_ = converter_.isNull() ? "" : name;
    return converter_.isValid();
}

bool CStlocConv::SetCodePage(const char* name) {
    if (!name || !*name) {
        converter_.adoptInstead(nullptr);
        return true;
    }
    if (converter_.isValid() && CodePageNameCompare(name, name_.c_str()) == 0) return true;
    return Open(name);
}

const char* CStlocConv::GetCodePageName() const {
    if (converter_.isValid()) return name_.c_str();
    const SThreadTextContext* context = GetThreadLocaleContext();
    return context ? context->codePageName.c_str() : nullptr;
}

bool CStlocConv::GetBytesLength(std::u16string_view text, uint32_t& bytes) const {
    UErrorCode status = U_ZERO_ERROR;
    bytes = static_cast<uint32_t>(
        ucnv_fromUChars(Effective(), nullptr, 0, text.data(), static_cast<int32_t>(text.size()), &status));
    return IsLength(status);
}

bool CStlocConv::GetUnicodeLength(std::string_view bytes, uint32_t& units) const {
    UErrorCode status = U_ZERO_ERROR;
    units = static_cast<uint32_t>(
        ucnv_toUChars(Effective(), nullptr, 0, bytes.data(), static_cast<int32_t>(bytes.size()), &status));
    return IsLength(status);
}

ConvertResult CStlocConv::FromUnicode(std::span<char> dest, std::u16string_view text) const {
    return ConvertInto(dest, text.size(), [&](char* bytes, int32_t room, UErrorCode& status) {
        return ucnv_fromUChars(Effective(), bytes, room, text.data(), static_cast<int32_t>(text.size()),
                               &status);
    });
}

ConvertResult CStlocConv::ToUnicode(std::span<char16_t> dest, std::string_view bytes) const {
    return ConvertInto(dest, bytes.size(), [&](char16_t* units, int32_t room, UErrorCode& status) {
        return ucnv_toUChars(Effective(), units, room, bytes.data(), static_cast<int32_t>(bytes.size()),
                             &status);
    });
}

char16_t* CStlocConv::ToUnicodeText(std::span<char16_t> dest, std::string_view bytes) const {
    if (ToUnicode(dest, bytes) == ConvertResult::tooSmall && !dest.empty())
        std::fill_n(dest.begin(), StrLen(dest.data()), u'?');
    return dest.data();
}

std::u16string CStlocConv::Decode(std::string_view bytes) const {
    constexpr size_t kMostUnitsPerByte = 2;
    std::u16string text(kMostUnitsPerByte * bytes.size() + 1, u'\0');
    ToUnicode(text, bytes);
    text.resize(text.find(u'\0'));
    return text;
}

int32_t CodePageNameCompare(const char* a, const char* b) {
    if (!GetThreadConverter()) return -1;
    const CStlocConv ofThread;
    return StrCmpNoCase(ofThread.Decode(a), ofThread.Decode(b));
}

ConvertResult Utf8ToUtf16(std::span<char16_t> dest, std::string_view bytes) {
    return ConvertInto(dest, bytes.size(), [&](char16_t* units, int32_t room, UErrorCode& status) {
        int32_t needed = 0;
        u_strFromUTF8(units, room, &needed, bytes.data(), static_cast<int32_t>(bytes.size()), &status);
        return needed;
    });
}

ConvertResult Utf32ToUtf16(std::span<char16_t> dest, std::u32string_view characters) {
    static_assert(sizeof(UChar32) == sizeof(char32_t));
    return ConvertInto(dest, characters.size(), [&](char16_t* units, int32_t room, UErrorCode& status) {
        int32_t needed = 0;
        u_strFromUTF32(units, room, &needed, reinterpret_cast<const UChar32*>(characters.data()),
                       static_cast<int32_t>(characters.size()), &status);
        return needed;
    });
}

bool IsSpaceA(char byte) {
    char16_t unit[2] = {};
    const bool converted = CStlocConv().ToUnicode(unit, {&byte, 1}) == ConvertResult::done;
    return IsWhiteSpace(converted ? unit[0] : static_cast<unsigned char>(byte));
}
