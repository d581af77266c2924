/*
 * Changes letter case through ICU, with a shortcut for plain ASCII where capitals are wanted. Map
 * runs one of ICU's functions, or MapToTitle, behind a common signature; the public functions
 * differ in the locale they pass. Those bound to the thread return the text unchanged without a
 * context, while the invariant ones need none.
 */
#include "framework/text/letter_case.h"

#include <algorithm>

#include <unicode/ubrk.h>
#include <unicode/ustring.h>

#include "framework/text/text_context.h"
#include "platform/icu_text.h"

namespace {

constexpr const char* kRootLocale = "";

using Mapping = int32_t (*)(char16_t* dest, int32_t capacity, const char16_t* src, int32_t length,
                            const char* locale, UErrorCode* status);

int32_t MapToTitle(char16_t* dest, int32_t capacity, const char16_t* src, int32_t length, const char* locale,
                   UErrorCode* status) {
    // Title case needs word boundaries, hence this wrapper in the form of a Mapping. The pointer
    // closes the iterator on both returns.
    const icu::LocalUBreakIteratorPointer words(ubrk_open(UBRK_WORD, locale, src, length, status));
    if (U_FAILURE(*status)) return 0;
    return u_strToTitle(dest, capacity, src, length, words.getAlias(), locale, status);
}

/// A text that ICU cannot map stays as it is.
void Map(Mapping mapping, std::u16string_view text, const char* locale, std::u16string& mapped) {
    // Leaves room for texts that grow, as "ß" does to "SS": 80 units get 80 + 10 + 8 = 98.
    const size_t guess = text.size() + text.size() / 8 + 8;
    const auto write = [&](char16_t* buffer, int32_t room, UErrorCode* status) {
        return mapping(buffer, room, text.data(), static_cast<int32_t>(text.size()), locale, status);
    };
    if (!platform::WriteWithIcu(mapped, guess, write)) mapped.assign(text);
}

std::u16string MapInThreadLocale(Mapping mapping, std::u16string_view text) {
    std::u16string mapped(text);
    if (const SThreadTextContext* context = GetThreadLocaleContext())
        Map(mapping, text, context->localeName.c_str(), mapped);
    return mapped;
}

/// In these languages even plain ASCII has capitals of its own.
bool HasDottedCapitalI(const SThreadTextContext& context) {
    return context.language == "tr" || context.language == "az";
}

/// False when the text has other letters too.
bool UpperAscii(std::u16string& text) {
    // Collects the bits of all units, so one look at the end tells whether any was 0x80 or above.
    // The ASCII letters are capitals by then even if the answer is false.
    char16_t all = 0;
    for (char16_t& unit : text) {
        all |= unit;
        if (unit >= u'a' && unit <= u'z') unit -= u'a' - u'A';
    }
    return all < 0x80;
}

}  // namespace

std::u16string UpperCase(std::u16string_view text) {
    std::u16string upper(text);
    const SThreadTextContext* context = GetThreadLocaleContext();
    // A Turkish or Azerbaijani text skips the shortcut, which would turn "i" into "I". Map reads
    // the untouched `text` and overwrites what the shortcut did to `upper`.
    if (context && (HasDottedCapitalI(*context) || !UpperAscii(upper)))
        Map(u_strToUpper, text, context->localeName.c_str(), upper);
    return upper;
}
std::u16string LowerCase(std::u16string_view text) {
    return MapInThreadLocale(u_strToLower, text);
}
std::u16string TitleCase(std::u16string_view text) {
    return MapInThreadLocale(MapToTitle, text);
}

std::u16string UpperInvariant(std::u16string_view text) {
    std::u16string upper(text);
    if (!UpperAscii(upper)) Map(u_strToUpper, text, kRootLocale, upper);
    return upper;
}
std::u16string LowerInvariant(std::u16string_view text) {
    std::u16string lower;
    Map(u_strToLower, text, kRootLocale, lower);
    return lower;
}

void UpperToCompare(std::u16string_view text, std::u16string& upper) {
    upper.assign(text);
    if (UpperAscii(upper)) return;
    Map(u_strToUpper, text, kRootLocale, upper);
    // The root mapping keeps "İ" as it is, while "i" and "ı" both become "I"; this brings the
    // three together.
    std::ranges::replace(upper, u'\u0130', u'I');
    const auto isDotOfI = [](char16_t before, char16_t unit) { return before == u'I' && unit == u'\u0307'; };
    // Drops the combining dot behind an I. It runs after the replacement so that a dot behind a
    // former "İ" goes as well. unique compares with the last unit kept, so several dots in a row
    // all fall.
    upper.erase(std::unique(upper.begin(), upper.end(), isDotOfI), upper.end());
}
