/*
 * Finds whether a moment lies in a recurring span and how long that answer lasts. TestAt cuts time
 * into cycles and asks StartingIn for the span of a cycle. FirstDay narrows the cycle from its
 * first day and LastDay from its last, field by field from year to weekday, so each step relies on
 * the day that the coarser fields left.
 */
#include "costs/calendar/recurring_span.h"

#include <array>

using namespace std::chrono;

namespace {

local_days CycleStart(Cycle cycle, local_days day) {
    const year_month_day date(day);
    switch (cycle) {
        // Weekday differences wrap to 0 to 6, so a Wednesday goes back 3 days and a Sunday none.
        case Cycle::week: return day - (weekday(day) - Sunday);
        case Cycle::month: return local_days(date.year() / date.month() / 1);
        case Cycle::year: return local_days(date.year() / 1 / 1);
        case Cycle::day:
        case Cycle::once: break;
    }
    return day;
}

local_days NextCycle(Cycle cycle, local_days start) {
    // In the order of Cycle. The longest length surely reaches the next cycle without passing it,
    // and CycleStart then goes back to its first day: 1 February plus 31 days is early March,
    // hence 1 March.
    constexpr std::array<int, 5> kMaxDays{1, 7, 31, 366, 0};
    return CycleStart(cycle, start + days(kMaxDays[static_cast<size_t>(cycle)]));
}

weekday Weekday(const STimeDomainPattern& pattern) {
    // Patterns count Sunday as 1, chrono as 0. The pattern must name a weekday, as 0 would wrap
    // around.
    return weekday(static_cast<unsigned>(pattern.dayOfWeek) - 1);
}

/// The first week of a year is the one with 1 January, although it may begin in the year before.
local_days WeekStart(const STimeDomainPattern& pattern, local_days dayOfYear) {
    const local_days firstWeek = CycleStart(Cycle::week, CycleStart(Cycle::year, dayOfYear));
    // 1 January 2025 is a Wednesday, so week 1 begins on 29 December 2024 and week 2 on 5 January.
    return firstWeek + days(7 * (pattern.weekOfYear - 1));
}

/// None in a month that has too few of that weekday.
std::optional<local_days> NthWeekday(const STimeDomainPattern& pattern, local_days dayOfMonth) {
    const year_month_day date(dayOfMonth);
    const year_month month = date.year() / date.month();
    const days weeks(7 * (pattern.weekOfMonth - 1));
    const local_days day = pattern.kind == PatternKind::weekdayFromMonthEnd
                               ? local_days(month / Weekday(pattern)[last]) - weeks
                               : local_days(month / Weekday(pattern)[1]) + weeks;
    // The fifth Monday of February 2025 would be 3 March, so there is none.
    return year_month_day(day).month() == date.month() ? std::optional(day) : std::nullopt;
}

}  // namespace

InForce RecurringSpan::TestAt(local_seconds time) const {
    const local_days thisCycle = CycleStart(cycle, floor<days>(time));
    // A span can run on into the next cycle. On Monday at 5:00 the weekend span that holds began
    // on Friday of the week before.
    const local_days previousCycle = CycleStart(cycle, thisCycle - days(1));
    // When no span holds, this becomes the stretch around the time without one. For 7:00 to 9:00
    // daily, asked at 10:00, it shrinks from the whole day to 9:00 until midnight.
    TimeRange gap = cycle == Cycle::once ? kAllTime : TimeRange{thisCycle, NextCycle(cycle, thisCycle)};
    for (const local_days begin : {thisCycle, previousCycle}) {
        const TimeRange span = StartingIn(begin);
        if (span.Contains(time)) return {true, span};
        if (span.to <= time)
            gap.from = std::max(gap.from, span.to);
        else
            gap.to = std::min(gap.to, span.from);
    }
    return {false, gap};
}

TimeRange RecurringSpan::StartingIn(local_days cycleStart) const {
    // For Friday 18:00 to Monday 6:00 in the week of Sunday 5 January 2025, the end moves to 12
    // and then 19 January. The first day is the 10th, and the last is sought back from Saturday
    // the 18th, which gives Monday the 13th.
    local_days cycleEnd = NextCycle(cycle, cycleStart);
    if (stopsInNextCycle) cycleEnd = NextCycle(cycle, cycleEnd);
    return {FirstDay(cycleStart) + minutes(*start.minuteOfDay),
            LastDay(cycleEnd - days(1)) + minutes(*stop.minuteOfDay)};
}

/// A day that its month lacks counts as the first of the next month.
local_days RecurringSpan::FirstDay(local_days day) const {
    if (start.year != 0) day = local_days(year(start.year) / 1 / 1);
    if (start.month != 0) day = local_days(year_month_day(day).year() / start.month / 1);
    // Week 1 may begin in December, and the later day keeps the start inside its year or month.
    if (start.weekOfYear != 0) day = std::max(day, WeekStart(start, day));
    if (start.dayOfMonth != 0)
        return std::min(day + days(start.dayOfMonth - 1), NextCycle(Cycle::month, day));
    if (start.weekOfMonth != 0) return NthWeekday(start, day).value_or(NextCycle(Cycle::month, day));
    // Goes forward 0 to 6 days, while LastDay goes back by as many.
    if (start.dayOfWeek != 0) return day + (Weekday(start) - weekday(day));
    return day;
}

/// A day that its month lacks counts as the last of the month.
local_days RecurringSpan::LastDay(local_days day) const {
    if (stop.year != 0) day = local_days(year(stop.year) / 12 / 31);
    if (stop.month != 0) day = local_days(year_month_day(day).year() / stop.month / last);
    if (stop.weekOfYear != 0) day = std::min(day, WeekStart(stop, day) + days(6));
    if (stop.dayOfMonth != 0) return std::min(day, CycleStart(Cycle::month, day) + days(stop.dayOfMonth - 1));
    if (stop.weekOfMonth != 0) {
        const std::optional<local_days> named = NthWeekday(stop, day);
        // The offset is counted from the start's weekday: second Tuesday to second Thursday of May
        // 2025 is the 13th plus 2 days, the 15th, although the second Thursday is the 8th.
        return named ? *named + days(daysAfterStop) : day;
    }
    if (stop.dayOfWeek != 0) return day - (weekday(day) - Weekday(stop));
    return day;
}
