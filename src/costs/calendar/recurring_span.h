#pragma once

#include "costs/calendar/time_domain_code.h"
#include "costs/calendar/time_range.h"

/// How often a span of time comes back.
enum class Cycle : uint8_t { day, week, month, year, once };

/// The time between two moments of the calendar, once in each cycle: from Friday 18:00 to Monday 6:00, from
/// 25 November to 6 January, or just the second week of the year. A moment is found by the fields that its
/// pattern names, the coarsest first. There is no span where the stop lies before the start.
struct RecurringSpan {
    STimeDomainPattern start{.minuteOfDay = 0};
    STimeDomainPattern stop{.minuteOfDay = 24 * 60};  ///< on the last day of the span
    int16_t daysAfterStop = 0;  ///< from the n-th weekday that the stop names to the last day
    Cycle cycle = Cycle::day;
    bool stopsInNextCycle = false;

    InForce TestAt(std::chrono::local_seconds time) const;

private:
    TimeRange StartingIn(std::chrono::local_days cycleStart) const;
    std::chrono::local_days FirstDay(std::chrono::local_days cycleStart) const;
    std::chrono::local_days LastDay(std::chrono::local_days cycleEnd) const;
};
