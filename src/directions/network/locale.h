#pragma once

#include <string>
#include <string_view>

/// The language in which directions are written, and for which country.
struct CDirLocaleI {
    std::u16string language;  ///< such as "en"
    std::u16string country;   ///< such as "US"; may be empty

    friend bool operator==(const CDirLocaleI&, const CDirLocaleI&) = default;
};

/// Reads the id of a language, such as "en-US": all after the first "-" is the country.
CDirLocaleI CreateLocaleFromId(std::u16string_view id);
