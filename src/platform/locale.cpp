/*
 * Maps languages to ANSI code pages and Windows locale ids to ICU names. For a code page, ICU
 * first completes the locale with its likely script. Language and script are then looked up in a
 * fixed table, where a missing row and a row with page 0 mean different things. The id lookup
 * falls back to ICU's default locale, so it yields a name for unknown ids too.
 */
#include "platform/locale.h"

#include <algorithm>
#include <array>
#include <string_view>

#include <unicode/uloc.h>

namespace platform {
inline namespace kt {
namespace {

// A language written in several scripts has a row for each of them, such as "sr" with Latn for
// 1250 and Cyrl for 1251. An empty script matches whatever script the locale has.
struct LanguageCodePage {
    std::string_view language;
    std::string_view script;  ///< empty: whatever the script
    uint32_t codePage;        ///< 0: none
};

// A language not listed here is written in Latin letters and belongs to 1252.
constexpr auto kCodePages = std::to_array<LanguageCodePage>({
    {"th", "", 874},      {"ja", "", 932},      {"zh", "Hans", 936},  {"ko", "", 949},
    {"zh", "Hant", 950},  {"bs", "Latn", 1250}, {"cs", "", 1250},     {"hr", "", 1250},
    {"hu", "", 1250},     {"pl", "", 1250},     {"ro", "", 1250},     {"sk", "", 1250},
    {"sl", "", 1250},     {"sq", "", 1250},     {"sr", "Latn", 1250}, {"tk", "", 1250},
    {"az", "Cyrl", 1251}, {"ba", "", 1251},     {"be", "", 1251},     {"bg", "", 1251},
    {"bs", "Cyrl", 1251}, {"kk", "", 1251},     {"ky", "", 1251},     {"mk", "", 1251},
    {"mn", "Cyrl", 1251}, {"ru", "", 1251},     {"sah", "", 1251},    {"sr", "Cyrl", 1251},
    {"tg", "", 1251},     {"tt", "", 1251},     {"uk", "", 1251},     {"uz", "Cyrl", 1251},
    {"el", "", 1253},     {"az", "Latn", 1254}, {"tr", "", 1254},     {"uz", "Latn", 1254},
    {"he", "", 1255},     {"yi", "", 1255},     {"ar", "", 1256},     {"ckb", "", 1256},
    {"fa", "", 1256},     {"ps", "", 1256},     {"ug", "", 1256},     {"ur", "", 1256},
    {"et", "", 1257},     {"lt", "", 1257},     {"lv", "", 1257},     {"vi", "", 1258},
    {"am", "", 0},        {"as", "", 0},        {"bn", "", 0},        {"bo", "", 0},
    {"dv", "", 0},        {"gu", "", 0},        {"hi", "", 0},        {"hy", "", 0},
    {"ka", "", 0},        {"km", "", 0},        {"kn", "", 0},        {"kok", "", 0},
    {"lo", "", 0},        {"ml", "", 0},        {"mr", "", 0},        {"my", "", 0},
    {"ne", "", 0},        {"or", "", 0},        {"pa", "", 0},        {"sa", "", 0},
    {"si", "", 0},        {"syr", "", 0},       {"ta", "", 0},        {"te", "", 0},
    {"ti", "", 0},
});

}  // namespace

std::optional<uint32_t> AnsiCodePage(const char* locale) {
    UErrorCode status = U_ZERO_ERROR;
    std::array<char, ULOC_FULLNAME_CAPACITY> full{};
    // The script decides between rows, and short names lack it: "zh_TW" becomes "zh_Hant_TW" and
    // so finds 950 instead of 936.
    uloc_addLikelySubtags(locale, full.data(), static_cast<int32_t>(full.size()), &status);
    std::array<char, ULOC_LANG_CAPACITY> language{};
    std::array<char, ULOC_SCRIPT_CAPACITY> script{};
    // The ICU calls share one status. Each returns at once when an earlier one has failed, so a
    // single check after the last is enough.
    uloc_getLanguage(full.data(), language.data(), static_cast<int32_t>(language.size()), &status);
    uloc_getScript(full.data(), script.data(), static_cast<int32_t>(script.size()), &status);
    // Without a language there is nothing to look up, and the Latin default below would be a mere
    // guess.
    if (U_FAILURE(status) || !language[0]) return std::nullopt;

    constexpr uint32_t kLatin1 = 1252;
    const auto row = std::ranges::find_if(kCodePages, [&](const LanguageCodePage& candidate) {
        return candidate.language == language.data() &&
               (candidate.script.empty() || candidate.script == script.data());
    });
    // No row means 1252, as for "de". A row with 0, as for "hi", means that there is no code page.
    if (row == kCodePages.end()) return kLatin1;
    return row->codePage ? std::optional(row->codePage) : std::nullopt;
}

std::string LocaleOfId(uint32_t localeId) {
    constexpr uint32_t kUserDefault = 0x400;
    std::array<char, ULOC_FULLNAME_CAPACITY> name{};
    UErrorCode status = U_ZERO_ERROR;
    // For 0 and the user default the name stays empty, which selects the fallback below just as a
    // failed lookup does.
    if (localeId != 0 && localeId != kUserDefault)
        uloc_getLocaleForLCID(localeId, name.data(), static_cast<int32_t>(name.size()), &status);
    // Either pointer is copied into the returned string before the local buffer goes away.
    return U_SUCCESS(status) && name[0] ? name.data() : uloc_getDefault();
}

}  // namespace kt
}  // namespace platform
