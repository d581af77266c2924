#include "directions/network/locale.h"

#include <algorithm>

#include "framework/text/compare.h"

bool LocalesEqual(const CDirLocaleI& a, const CDirLocaleI& b) {
    return StrEqualNoCase(a.language, b.language) && StrEqualNoCase(a.country, b.country) &&
           StrEqualNoCase(a.variant, b.variant) && StrEqualNoCase(a.name, b.name);
}

CDirLocaleI CreateLocaleFromId(std::u16string_view id) {
    const size_t end = std::min(id.find(u'-'), id.size());
    return {.language = std::u16string(id.substr(0, end)),
            .country = std::u16string(id.substr(std::min(end + 1, id.size())))};
}

uint32_t MatchLocale(std::u16string_view tag, const CDirLocaleI& locale) {
    if (locale.language.empty() || !StrBeginsNoCase(tag, locale.language)) return 0;
    tag.remove_prefix(locale.language.size());
    if (tag.empty()) return 1;
    if (tag.front() != u'-') return 0;
    return !locale.country.empty() && StrBeginsNoCase(tag.substr(1), locale.country) ? 2 : 1;
}
