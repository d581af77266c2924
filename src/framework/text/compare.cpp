/*
 * Compares, folds and trims UTF-16 text, with short ways for ASCII and ICU for the rest.
 * StrCmpNoCase and AppendFolded follow the same case folding, so texts that compare as equal also
 * get equal keys. StrCollate orders by a collator instead, so its order can differ from theirs.
 * The trimming functions share IsWhiteSpace and return views into the caller's text, while
 * StrSqueeze makes a new string.
 */
#include "framework/text/compare.h"

#include <algorithm>

#include <unicode/uchar.h>
#include <unicode/ucol.h>
#include <unicode/ustring.h>

#include "framework/text/utf16.h"
#include "framework/util/per_thread.h"

namespace {

constexpr char16_t FoldAscii(char16_t unit) {
    return unit >= u'A' && unit <= u'Z' ? unit + (u'a' - u'A') : unit;
}

int32_t CompareFolded(std::u16string_view a, std::u16string_view b) {
    UErrorCode status = U_ZERO_ERROR;
    return u_strCaseCompare(a.data(), static_cast<int32_t>(a.size()), b.data(),
                            static_cast<int32_t>(b.size()), U_COMPARE_IGNORE_CASE, &status);
}

}  // namespace

int32_t StrCmpNoCase(std::u16string_view a, std::u16string_view b) {
    const size_t common = std::min(a.size(), b.size());
    for (size_t i = 0; i < common; ++i) {
        // The combined value reaches 0x80 as soon as one of the units does. All units before were
        // equal, so the rest decides: "Straße" and "STRASSE" get here with "ße" and "SSE", which
        // fold to the same text.
        if ((a[i] | b[i]) >= 0x80) return CompareFolded(a.substr(i), b.substr(i));
        const int32_t difference = FoldAscii(a[i]) - FoldAscii(b[i]);
        if (difference != 0) return difference;
    }
    return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

void AppendFolded(std::u16string& key, std::u16string_view text) {
    const size_t start = key.size();
    if (std::ranges::all_of(text, [](char16_t unit) { return unit < 0x80; })) {
        key += text;
        std::transform(key.begin() + start, key.end(), key.begin() + start, FoldAscii);
        return;
    }
    // Folding makes at most three UTF-16 units of one, so the room suffices for any text. The
    // surplus is cut off at the end, and what key held before stays untouched.
    constexpr size_t kMaxUnitsPerUnit = 3;
    const size_t room = text.size() * kMaxUnitsPerUnit;
    key.resize(start + room);
    UErrorCode status = U_ZERO_ERROR;
    const int32_t units = u_strFoldCase(key.data() + start, static_cast<int32_t>(room), text.data(),
                                        static_cast<int32_t>(text.size()), U_FOLD_CASE_DEFAULT, &status);
    key.resize(start + static_cast<size_t>(units));
}

int32_t StrNCmpNoCase(std::u16string_view a, std::u16string_view b, uint32_t n) {
    // n counts characters, which may take two units. Cutting both at the larger count keeps a text
    // that ends early apart from a longer one: for n = 3, "ab" is compared with "abc" and comes
    // first.
    const uint32_t units = std::max(CharsToUnits(a, n), CharsToUnits(b, n));
    return StrCmpNoCase(a.substr(0, units), b.substr(0, units));
}

int32_t StrCollate(std::u16string_view a, std::u16string_view b) {
    const auto& collator = PerThread([] {
        constexpr const char* kRootLocale = "";
        UErrorCode status = U_ZERO_ERROR;
        icu::LocalUCollatorPointer opened(ucol_open(kRootLocale, &status));
        // Secondary strength ignores case but not accents: "ROAD" equals "road", while "a" differs
        // from "ä".
        if (opened.isValid()) ucol_setStrength(opened.getAlias(), UCOL_SECONDARY);
        return opened;
    });
    if (collator.isNull()) return kNoCollation;
    return ucol_strcoll(collator.getAlias(), a.data(), static_cast<int32_t>(a.size()), b.data(),
                        static_cast<int32_t>(b.size()));
}

bool IsWhiteSpace(char16_t unit) {
    if (unit < 0x80) return unit == u' ' || (unit >= u'\t' && unit <= u'\r');
    // u_isspace also accepts the no-break space, which u_isWhitespace leaves out.
    return u_isspace(unit) || u_isWhitespace(unit);
}

std::u16string_view StrTrimLeft(std::u16string_view text) {
    while (!text.empty() && IsWhiteSpace(text.front()))
        text.remove_prefix(1);
    return text;
}

std::u16string_view StrTrimRight(std::u16string_view text) {
    while (!text.empty() && IsWhiteSpace(text.back()))
        text.remove_suffix(1);
    return text;
}

std::u16string_view StrTrim(std::u16string_view text) {
    // Neither white space nor beyond ASCII, so a text with such units at both ends has nothing to
    // trim.
    const auto isPlain = [](char16_t unit) { return unit > u' ' && unit < 0x80; };
    if (!text.empty() && isPlain(text.front()) && isPlain(text.back())) return text;  // as most are
    return StrTrimRight(StrTrimLeft(text));
}

std::u16string StrSqueeze(std::u16string_view text) {
    std::u16string squeezed(StrTrim(text));
    const auto areBlanks = [](char16_t a, char16_t b) { return a == u' ' && b == u' '; };
    // unique compares with the last unit it kept, so a run of any length shrinks to one blank.
    // Tabs and other white space inside the text stay.
    squeezed.erase(std::unique(squeezed.begin(), squeezed.end(), areBlanks), squeezed.end());
    return squeezed;
}
