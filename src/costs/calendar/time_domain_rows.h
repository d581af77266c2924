#pragma once

#include <span>
#include <unordered_map>

#include "costs/calendar/simple_interval_set.h"

/// A value that an element has at certain times.
struct TimeDomainRow {
    CTDSimpleIntervalSet* times;
    double value;
};

struct TimeDomainValue {
    std::optional<double> value;
    TimeRange range;  ///< in which the answer stays the same
};

/// The value of the first row that is in force at a local time, unless an exclusion row is in force too.
TimeDomainValue EvaluateTimeDomainRows(std::span<const TimeDomainRow> rows, std::chrono::local_seconds time);

/// The times of all rows of a table. Rows with equal patterns share them, and with them the last answer.
class TimeDomainSets {
public:
    /// None when a field of a pattern is out of its range.
    CTDSimpleIntervalSet* Find(STimeDomainCode start, STimeDomainCode stop);

private:
    std::unordered_map<uint64_t, std::optional<CTDSimpleIntervalSet>> sets_;
};
