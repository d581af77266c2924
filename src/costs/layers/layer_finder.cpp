/*
 * Tells which layers are in force at a time and for how long. Find tests each slice, intersects
 * their ranges and keeps the answer for later times in the same range. FillPeriod changes the
 * slices themselves, so it must run before a finder gets them.
 */
#include "costs/layers/layer_finder.h"

#include <algorithm>

InForce CRdtTimeSliceI::TestAt(std::chrono::local_seconds time) const {
    if (time < first.from) return {false, {kAllTime.from, first.from}};
    TimeRange span = first;
    if (period.count() > 0) {
        // Whole division drops the remainder. With a first span from hour 8 to 10 and a period of
        // 24, hour 33 gives 25 / 24 * 24 = 24, so the span is 32 to 34.
        const auto passed = (time - first.from) / period * period;
        span = {first.from + passed, first.to + passed};
    }
    if (span.Contains(time)) return {true, span};
    return {false, {span.to, period.count() > 0 ? span.from + period : kAllTime.to}};
}

const CRdtLayerFinderI::Answer& CRdtLayerFinderI::Find(std::chrono::local_seconds time) {
    // Ranges exclude their end, so an answer that ends exactly at `time` is passed over.
    const auto known = answers_.upper_bound(time);
    if (known != answers_.end() && known->second.range.Contains(time)) return known->second;

    Answer answer{.layers = {}, .range = kAllTime};
    for (auto layer = static_cast<uint32_t>(slices_.size()); layer-- > 0;) {
        const InForce slice = slices_[layer].TestAt(time);
        answer.range = Intersect(answer.range, slice.range);
        if (slice.holds) answer.layers.push_back(layer);
    }
    constexpr size_t kMaxAnswers = 1024;
    if (answers_.size() >= kMaxAnswers) answers_.clear();
    const std::chrono::local_seconds end = answer.range.to;
    return answers_.insert_or_assign(end, std::move(answer)).first->second;
}

void FillPeriod(std::vector<CRdtTimeSliceI>& slices) {
    if (slices.empty() || slices.front().period.count() == 0) return;
    const std::chrono::seconds period = slices.front().period;
    const auto breaks = [&](const CRdtTimeSliceI& slice, const CRdtTimeSliceI& next) {
        return next.first.from != slice.first.to || next.period != period;
    };
    if (std::ranges::adjacent_find(slices, breaks) != slices.end()) return;
    const auto differ = [](const CRdtTimeSliceI& slice, const CRdtTimeSliceI& next) {
        return next.first.to - next.first.from != slice.first.to - slice.first.from;
    };
    const std::chrono::seconds round = slices.back().first.to - slices.front().first.from;
    // Two slices of 12 hours in a period of 7 days make a round of 24 hours, which fits 7 times,
    // so they repeat daily.
    const bool areRepeated = slices.size() > 1 && round.count() > 0 && period % round == period.zero() &&
                             std::ranges::adjacent_find(slices, differ) == slices.end();
    if (round != period && !areRepeated) return;
    for (CRdtTimeSliceI& slice : slices)
        slice = {{slice.first.from - period, slice.first.to - period}, round};
}
