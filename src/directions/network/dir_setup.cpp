/*
 * Works out how a table of signs numbers its rows, and picks set-ups and data sources by name
 * without regard to letter case.
 */
#include "directions/network/dir_setup.h"

#include <algorithm>
#include <set>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "values/types/conversion.h"

CSignPostsI::CSignPostsI(CMyUnkPtr<CCommonDatabaseI> signs) : table(std::move(signs)) {
    const std::optional<uint32_t> field = table->FindField(u"Sequence");
    Require(field.has_value(), kXJMissing, table->GetPath(), u"This table lacks the field Sequence");
    std::set<double> sequences;
    table->VisitRecords({{*field}}, [&sequences](SRecordPlace, XJ::CSTRecordI& record) {
        const CRDataType* value = record.GetValue(0);
        RequireFound(value);
        // Values that yield no number are left out and do not affect the numbering.
        if (const std::optional<double> sequence = NumberUnlessWord(*value)) sequences.insert(*sequence);
    });
    // One 0 anywhere makes the whole table count from 0. A table without any numbers counts from
    // 1.
    isNumberedFromOne = !sequences.contains(0);
    if (!isNumberedFromOne) return;
    maxSequence = 1;
    // Stops at the first gap: 1, 2, 3, 5 gives 3. The result is at least 1, even if no row has
    // that number.
    while (sequences.contains(maxSequence + 1))
        ++maxSequence;
}

const CDirSetupI& CDirSetupLocaleIm::SelectLocale(const CDirLocaleI& locale) const {
    const auto found = std::ranges::find_if(locales, [&locale](const Local& local) {
        // Both must match; a set-up for the same language in another country is not used.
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
