#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The language in which directions are written, and for which country.
struct CDirLocaleI {
    std::u16string language;  ///< such as "en"
    std::u16string country;   ///< such as "US"; may be empty, as what follows
    std::u16string variant{};
    std::u16string name{};
};

/// Whatever the letter case.
bool LocalesEqual(const CDirLocaleI& a, const CDirLocaleI& b);
/// Reads the id of a language, such as "en-US": all after the first "-" is the country.
CDirLocaleI CreateLocaleFromId(std::u16string_view id);
/// How well a language tag suits: 0 for another language, 1 for the same language, 2 also for the country.
uint32_t MatchLocale(std::u16string_view tag, const CDirLocaleI& locale);
