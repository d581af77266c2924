/*
 * Splits a language id at its first hyphen; both cuts are clamped, so "en" gives an empty country.
 */
#include "directions/network/locale.h"

#include <algorithm>

CDirLocaleI CreateLocaleFromId(std::u16string_view id) {
    const size_t end = std::min(id.find(u'-'), id.size());
    return {.language = std::u16string(id.substr(0, end)),
            .country = std::u16string(id.substr(std::min(end + 1, id.size())))};
}
