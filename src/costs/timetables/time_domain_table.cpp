/*
 * Reads the rows that give streets or turns their numbers at certain times, and caches them in
 * groups of 64 elements. CTDTableReader finds the records of an element by the index of EID and
 * makes rows of them. CTDEvaluator fills a whole group from it at once and answers from the cached
 * group afterwards. Rows only point to their sets of times, which come from the reader, so the
 * evaluator shares ownership of it.
 */
#include "costs/timetables/time_domain_table.h"

#include <algorithm>
#include <cmath>

#include "framework/object/error.h"
#include "framework/paths/path_functions.h"
#include "framework/util/missing_data.h"
#include "tables/table_factory.h"
#include "values/types/conversion.h"

namespace {

// The fields of every table, in the order in which they are read.
enum Field : uint32_t { kLevel, kStart, kStop };

// Takes signed and unsigned fields alike; a signed -1 becomes 4294967295. Null or another type
// throws, which makes ReadRows give up the whole element.
uint32_t ReadInteger(XJ::CSTRecordI& record, Field field) {
    const CRDataType* value = record.GetValue(field);
    RequireFound(value && !value->IsNull());
    if (const auto* number = value->Get<int32_t>()) return static_cast<uint32_t>(*number);
    const auto* number = value->Get<uint32_t>();
    RequireFound(number);
    return *number;
}

}  // namespace

CTDTableReader::CTDTableReader(const std::u16string& path, std::u16string_view weight)
    : weight_(weight), records_(OpenStreetTable(path)) {
    const std::optional<uint32_t> element = records_.GetTable().FindField(u"EID");
    if (!element) ThrowStreamOverrun();
    // The order must be that of Field, whose values serve as positions in the record. EID is not
    // among them, as only its index is needed.
    for (const char16_t* name : {u"Level", u"Start", u"Stop"})
        if (!records_.AddField(name)) ThrowStreamOverrun();
    // A field named like the weight goes before Value. With neither, `number_` stays empty and
    // CreateTableEvaluator makes no evaluator.
    number_ = records_.AddField(weight);
    if (!number_) number_ = records_.AddField(u"Value");
    if (!number_) ReportError(path, u"This table has no field Value");
    index_ = records_.GetTable().GetFieldIndex(*element);
    Require(static_cast<bool>(index_), kXJMissing, ReplaceExtension(path, u".idi"),
            u"There is no index of EID that can be read");
}

std::vector<TimeDomainRow> CTDTableReader::ReadRows(uint32_t element, uint32_t level) {
    std::vector<TimeDomainRow> rows;
    const bool areReadable = TryRun([&] {
        const auto places = index_->FindRecords(static_cast<int32_t>(element));
        RequireFound(places);
        for (const SRecordPlace place : *places) {
            const CMyUnkPtr<XJ::CSTRecordI> record = records_.GetRecord(place);
            RequireFound(record);
            // The index knows only EID, so records of the same number on other levels turn up here
            // too.
            if (ReadInteger(*record, kLevel) != level) continue;
            const STimeDomainCode start = ReadInteger(*record, kStart);
            const STimeDomainCode stop = ReadInteger(*record, kStop);
            const CRDataType* value = record->GetValue(*number_);
            RequireFound(value);
            if (value->IsNull()) continue;
            const std::optional<double> number = ValueToDouble(*value);
            // The test below compares this pointer with that of the last row kept only. The same
            // time further back does not stop a row from being added.
            CTDSimpleIntervalSet* const times = times_.Find(start, stop);
            RequireFound(number && times);
            // The first row of a time counts. There may be millions, as equal rows take no bits.
            if (rows.empty() || rows.back().times != times) rows.push_back({times, *number});
        }
    });
    if (areReadable) return rows;
    // To the caller the element now looks like one without rows, and CTDEvaluator may keep that
    // answer in its group until the caches are released.
    report_.Report(weight_, u"Some of its values at certain times cannot be read");
    CMissingData::Note();
    return {};
}

void CTDTableReader::ReleaseCaches() {
    index_->ReleaseCaches();
    records_.Reset();
    records_.GetTable().ReleaseCaches();
}

// The count of groups is rounded up: 130 elements need 3 groups, and 128 also get 3, the last
// without rows.
CTDEvaluator::CTDEvaluator(std::shared_ptr<CTDTableReader> table, uint32_t level, uint32_t elements,
                           bool areStreets, CWeightsEvalI hasRows, CBlockCache& cache)
    : table_(std::move(table)),
      level_(level),
      elements_(elements),
      areStreets_(areStreets),
      hasRows_(std::move(hasRows)),
      groups_(cache, elements / kElementsPerGroup + 1) {}

// Both edges of a street share its rows, so edge numbers are halved. Edge 131 is street 65, which
// has place 1 in group 1. The span points into the cached group and is meant for use at once.
std::span<const TimeDomainRow> CTDEvaluator::GetRows(uint32_t element) {
    if (areStreets_) element /= 2;
    const uint32_t number = element / kElementsPerGroup;
    const Group& group = groups_.Hold(number, [&] { return ReadGroup(number); });
    const uint32_t* first = &group.firstRows[element % kElementsPerGroup];
    return std::span(group.rows).subspan(first[0], first[1] - first[0]);
}

CTDEvaluator::Group CTDEvaluator::ReadGroup(uint32_t number) {
    Group group;
    for (uint32_t i = 0; i < kElementsPerGroup; ++i) {
        const uint32_t element = number * kElementsPerGroup + i;
        // The last group may reach beyond the last element. For streets, `element` is already the
        // street's number here, and the flag is asked by it.
        if (element < elements_ && MayHaveRows(element)) {
            const std::vector<TimeDomainRow> rows = table_->ReadRows(element, level_);
            group.rows.insert(group.rows.end(), rows.begin(), rows.end());
        }
        // Written for elements without rows too, so that their span is empty. Elements with 2, 0
        // and 3 rows give 0, 2, 2, 5.
        group.firstRows[i + 1] = static_cast<uint32_t>(group.rows.size());
    }
    return group;
}

bool CTDEvaluator::MayHaveRows(uint32_t element) const {
    return !hasRows_ || std::abs(hasRows_(element)) > 0;  // NaN is not above 0 either
}
