#include "directions/network/dir_setup.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"

CSignPostsI::CSignPostsI(CMyUnkPtr<CCommonDatabaseI> signs) : table(std::move(signs)) {
    const auto hasSequence = [this](uint32_t sequence) {
        const std::u16string filter = u"\"Sequence\" = " + Int64ToText(sequence, false);
        const CMyUnkPtr<CCommonRecordIDBrowserI> found = table->QueryRecords({.filter = filter});
        ThrowIfNull(found);
        return found->Next().has_value();
    };
    isNumberedFromOne = !hasSequence(0);
    if (!isNumberedFromOne) return;
    maxSequence = 1;
    while (hasSequence(maxSequence + 1))
        ++maxSequence;
}

const CDirSetupI& CDirSetupLocaleIm::SelectLocale(const CDirLocaleI& locale) const {
    const auto found = std::ranges::find_if(locales, [&locale](const Local& local) {
        return StrEqualNoCase(local.language, locale.language) &&
               StrEqualNoCase(local.country, locale.country);
    });
    return found == locales.end() ? everywhere : found->setup;
}

const CCustomDataSourceI* CDataSourceCollection::FindByName(std::u16string_view name) const {
    const auto found = std::ranges::find_if(
        sources, [name](const CCustomDataSourceI& source) { return StrEqualNoCase(source.name, name); });
    return found == sources.end() ? nullptr : &*found;
}
