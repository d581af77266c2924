/*
 * Finds the value that timed rows give at a moment and how long it lasts, and builds each distinct
 * time pattern once for all rows that use it.
 */
#include "costs/calendar/time_domain_rows.h"

TimeDomainValue EvaluateTimeDomainRows(std::span<const TimeDomainRow> rows, std::chrono::local_seconds time) {
    TimeDomainValue result{std::nullopt, kAllTime};
    for (const TimeDomainRow& row : rows) {
        if (row.times->IsExclusion()) continue;
        const InForce& answer = row.times->TestAt(time);
        result.range = Intersect(result.range, answer.range);
        if (!answer.holds) continue;
        result.value = row.value;
        break;
    }
    if (!result.value) return result;
    // An exclusion that holds takes the value away for its own range; the others only shorten the
    // range.
    for (const TimeDomainRow& row : rows) {
        if (!row.times->IsExclusion()) continue;
        const InForce& answer = row.times->TestAt(time);
        if (answer.holds) return {std::nullopt, answer.range};
        result.range = Intersect(result.range, answer.range);
    }
    return result;
}

CTDSimpleIntervalSet* TimeDomainSets::Find(STimeDomainCode start, STimeDomainCode stop) {
    const uint64_t key = uint64_t{start} << 32 | stop;
    auto place = sets_.find(key);
    // A failed build is kept as an empty entry, so it is not tried again.
    if (place == sets_.end()) place = sets_.emplace(key, CTDSimpleIntervalSet::Build(start, stop)).first;
    return place->second ? &*place->second : nullptr;
}
