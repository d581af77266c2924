#include "framework/text/letter_case.h"

#include <optional>

#include <unicode/ubrk.h>
#include <unicode/ustring.h>

#include "framework/text/text_context.h"
#include "framework/text/utf16.h"

namespace {

constexpr const char* kRootLocale = "";

using Mapping = int32_t (*)(char16_t* dest, int32_t capacity, const char16_t* src, int32_t length,
                            const char* locale, UErrorCode* status);

int32_t MapToTitle(char16_t* dest, int32_t capacity, const char16_t* src, int32_t length, const char* locale,
                   UErrorCode* status) {
    const icu::LocalUBreakIteratorPointer words(ubrk_open(UBRK_WORD, locale, src, length, status));
    if (U_FAILURE(*status)) return 0;
    return u_strToTitle(dest, capacity, src, length, words.getAlias(), locale, status);
}

bool Map(Mapping mapping, std::u16string_view text, const char* locale, std::u16string& mapped) {
    const auto length = static_cast<int32_t>(text.size());
    mapped.resize(text.size() + text.size() / 8 + 8);
    for (;;) {
        UErrorCode status = U_ZERO_ERROR;
        const int32_t needed =
            mapping(mapped.data(), static_cast<int32_t>(mapped.size()), text.data(), length, locale, &status);
        if (U_FAILURE(status) && status != U_BUFFER_OVERFLOW_ERROR) return false;
        const bool fits = static_cast<size_t>(needed) <= mapped.size();
        mapped.resize(static_cast<size_t>(needed));
        if (fits) return true;
    }
}

std::optional<std::u16string> Map(Mapping mapping, std::u16string_view text, const char* locale) {
    std::u16string mapped;
    if (!Map(mapping, text, locale, mapped)) return std::nullopt;
    return mapped;
}

std::u16string MapInThreadLocale(Mapping mapping, std::u16string_view text) {
    const SThreadTextContext* context = GetThreadLocaleContext();
    if (!context) return std::u16string(text);
    return Map(mapping, text, context->localeName.c_str()).value_or(std::u16string(text));
}

TextResult MapInto(Mapping mapping, std::span<char16_t> dest, std::u16string_view src) {
    const SThreadTextContext* context = GetThreadLocaleContext();
    if (!context) return TextResult::noContext;
    const auto mapped = Map(mapping, src, context->localeName.c_str());
    if (!mapped) return TextResult::icuError;
    StrCopyBounded(dest, *mapped);
    return mapped->size() < dest.size() ? TextResult::done : TextResult::tooSmall;
}

/// In these languages even plain ASCII has capitals of its own.
bool HasDottedCapitalI(const SThreadTextContext& context) {
    return context.language == "tr" || context.language == "az";
}

/// False when the text has other letters too.
bool UpperAscii(std::u16string& text) {
    char16_t all = 0;
    for (char16_t& unit : text) {
        all |= unit;
        if (unit >= u'a' && unit <= u'z') unit -= u'a' - u'A';
    }
    return all < 0x80;
}

uint32_t MappedLength(Mapping mapping, std::u16string_view text) {
    return static_cast<uint32_t>(MapInThreadLocale(mapping, text).size() + 1);
}

}  // namespace

std::u16string UpperCase(std::u16string_view text) {
    std::u16string upper;
    UpperCase(text, upper);
    return upper;
}
void UpperCase(std::u16string_view text, std::u16string& upper) {
    const SThreadTextContext* context = GetThreadLocaleContext();
    upper.assign(text);
    if (!context || (!HasDottedCapitalI(*context) && UpperAscii(upper))) return;
    if (!Map(u_strToUpper, text, context->localeName.c_str(), upper)) upper.assign(text);
}
std::u16string LowerCase(std::u16string_view text) {
    return MapInThreadLocale(u_strToLower, text);
}
std::u16string TitleCase(std::u16string_view text) {
    return MapInThreadLocale(MapToTitle, text);
}

std::u16string UpperInvariant(std::u16string_view text) {
    return Map(u_strToUpper, text, kRootLocale).value_or(std::u16string(text));
}
std::u16string LowerInvariant(std::u16string_view text) {
    return Map(u_strToLower, text, kRootLocale).value_or(std::u16string(text));
}

TextResult StrToLower(std::span<char16_t> dest, std::u16string_view src) {
    return MapInto(u_strToLower, dest, src);
}
TextResult StrToUpper(std::span<char16_t> dest, std::u16string_view src) {
    return MapInto(u_strToUpper, dest, src);
}
TextResult StrToTitle(std::span<char16_t> dest, std::u16string_view src) {
    return MapInto(MapToTitle, dest, src);
}

uint32_t LowerCaseLength(std::u16string_view text) {
    return MappedLength(u_strToLower, text);
}
uint32_t UpperCaseLength(std::u16string_view text) {
    return MappedLength(u_strToUpper, text);
}
uint32_t TitleCaseLength(std::u16string_view text) {
    return MappedLength(MapToTitle, text);
}

char16_t* StrUpperLocale(char16_t* text) {
    const uint32_t length = StrLen(text);
    const std::u16string upper = UpperCase({text, length});
    StrCopyBounded({text, length + 1}, upper);
    return text;
}
