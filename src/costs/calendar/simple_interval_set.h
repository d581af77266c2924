#pragma once

#include <vector>

#include "costs/calendar/recurring_span.h"

/// The times in which one row of a time-dependent table is in force, told by its start and its stop pattern.
/// It remembers its last answer: rows with equal patterns should share one, threads should not.
class CTDSimpleIntervalSet {
public:
    /// None when a field of a pattern is out of its range.
    static std::optional<CTDSimpleIntervalSet> Build(STimeDomainCode start, STimeDomainCode stop);

    /// Whether these times are taken out of those of the element's other rows.
    bool IsExclusion() const { return isExclusion_; }

    /// At a local time.
    const InForce& TestAt(std::chrono::local_seconds time) {
        if (!lastAnswer_.range.Contains(time)) lastAnswer_ = Find(time);
        return lastAnswer_;
    }

private:
    CTDSimpleIntervalSet(std::vector<RecurringSpan> spans, bool isExclusion);

    InForce Find(std::chrono::local_seconds time) const;
    InForce TestSpans(std::chrono::local_seconds time) const;

    std::vector<RecurringSpan> spans_;  ///< the row is in force where all of them are
    bool isExclusion_;
    InForce lastAnswer_;
};
