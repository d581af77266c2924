/*
 * Works out by brute force in which hours a pair of time domain codes is in force, as a simple
 * reference to hold a faster answer against. The constructor lists the days one by one, and
 * HoursInForce decodes the two codes into Patterns and fills their gaps. A flag on the start then
 * sends them to HoursInEachField, which tests each day alone, and its absence to HoursInSpans,
 * which seeks one start and one stop in each cycle. Both return 24 entries for each day, in the
 * numbering that HourOf uses.
 */
#include "costs/calendar/plain_calendar.h"

#include <algorithm>

#include "costs/calendar/codes.h"

namespace {

using Field = int16_t STimeDomainPattern::*;
using Day = PlainCalendar::Day;

/// Two patterns of one kind. What only one of them names is filled in.
struct Patterns {
    STimeDomainPattern start;
    STimeDomainPattern stop;

    // Both codes must be ones that decode, as the results are dereferenced at once.
    Patterns(STimeDomainCode startCode, STimeDomainCode stopCode)
        : start(*DecodeTimeDomainCode(startCode)), stop(*DecodeTimeDomainCode(stopCode)) {
        Fill(&STimeDomainPattern::year, 1900, 2100);
        Fill(&STimeDomainPattern::month, 1, 12);
        Fill(&STimeDomainPattern::weekOfYear, 1, 54);
        Fill(&STimeDomainPattern::dayOfMonth, 1, 31);
        Fill(&STimeDomainPattern::dayOfWeek, 1, 7);
    }

    // With 5 March as the start and only a time for the stop, the stop becomes 31 December. A
    // field that neither names stays 0, so afterwards it is enough to look at the start to know
    // whether a field is named.
    void Fill(Field field, int16_t first, int16_t last) {
        if (start.*field == 0 && stop.*field == 0) return;
        if (start.*field == 0) start.*field = first;
        if (stop.*field == 0) stop.*field = last;
    }

    // A time of 0:00 counts as named, since only an empty minuteOfDay means none.
    bool NameNothing() const {
        return !start.minuteOfDay && !stop.minuteOfDay && start.year == 0 && start.month == 0 &&
               start.weekOfYear == 0 && start.dayOfMonth == 0 && start.dayOfWeek == 0;
    }
    bool Name(Field field) const { return start.*field != 0; }
    // Without any month, equal years mean one month only if they are 0, where the pattern recurs
    // in each month. A named year alone spans all its months.
    bool AreWithinOneMonth() const {
        return start.month == stop.month && start.year == stop.year && (start.month != 0 || start.year == 0);
    }
    int FirstHour() const { return start.minuteOfDay.value_or(0) / 60; }
    // A stop at 0:00 or without a time means the end of its day, so 18:00 to 0:00 covers the hours
    // 18 to 23.
    int EndHour() const { return stop.minuteOfDay.value_or(0) == 0 ? 24 : *stop.minuteOfDay / 60; }
    /// From the n-th weekday that the start names to the stop's, in one month.
    int DaysOfNthWeekday() const {
        // Counts from the start's day and does not look the stop up in the month. The second
        // Tuesday to the second Thursday is 0 * 7 + 5 - 3 + 1 = 3 days, also in August 2024, where
        // they are the 13th and the 8th. Counted from the end of the month, a smaller n lies
        // later, hence the changed sign.
        const int weeks = stop.weekOfMonth - start.weekOfMonth;
        return (start.kind == PatternKind::weekdayOfMonth ? weeks : -weeks) * 7 + stop.dayOfWeek -
               start.dayOfWeek + 1;
    }
};

/// Whether the day is such a weekday, the n-th of its month if the pattern says so.
bool IsWeekday(const Day& day, const STimeDomainPattern& pattern) {
    // The days of the month before this one, or after it when counting from the end. The 13th has
    // 12 before it, and 12 / 7 + 1 makes it the second of its weekday.
    const int others = pattern.kind == PatternKind::weekdayOfMonth ? day.day - 1 : day.daysInMonth - day.day;
    if (pattern.weekOfMonth != 0 && others / 7 + 1 != pattern.weekOfMonth) return false;
    return pattern.dayOfWeek == 0 || day.weekday == pattern.dayOfWeek;
}

/// Whether a value lies in a range that may run over the end: 11 to 2 are the months of winter.
bool IsBetween(int value, int first, int last) {
    return first <= last ? first <= value && value <= last : first <= value || value <= last;
}

/// Each field by itself.
std::vector<bool> HoursInEachField(const Patterns& patterns, const std::vector<Day>& days) {
    std::vector<bool> hours;
    // No such weekday met yet: more than DaysOfNthWeekday can return, which is 35 at most.
    int daysSinceNth = 1000;
    for (const Day& day : days) {
        const auto isIn = [&](Field field, int value) {
            return !patterns.Name(field) || IsBetween(value, patterns.start.*field, patterns.stop.*field);
        };
        bool isDayIn =
            isIn(&STimeDomainPattern::year, day.year) && isIn(&STimeDomainPattern::month, day.month) &&
            isIn(&STimeDomainPattern::weekOfYear, day.week) && isIn(&STimeDomainPattern::dayOfMonth, day.day);
        if (patterns.Name(&STimeDomainPattern::weekOfMonth)) {
            // The count runs on over the end of a month, so a span from a fifth weekday can reach
            // into the next one.
            daysSinceNth = IsWeekday(day, patterns.start) ? 0 : daysSinceNth + 1;
            isDayIn = isDayIn && daysSinceNth < patterns.DaysOfNthWeekday();
        } else {
            isDayIn = isDayIn && isIn(&STimeDomainPattern::dayOfWeek, day.weekday);
        }
        // The last hour is included, hence the - 1. From 22:00 to 6:00 this takes the hours 0 to 5
        // and 22 to 23 of the same day, and from 7:00 to 7:00 all of them.
        for (int hour = 0; hour < 24; ++hour)
            hours.push_back(isDayIn && IsBetween(hour, patterns.FirstHour(), patterns.EndHour() - 1));
    }
    return hours;
}

/// -1 when the day lies before the one that the pattern names in a cycle, 1 when it lies after it.
int Compare(const Day& day, const STimeDomainPattern& pattern) {
    // From coarse to fine, as the first named field that differs decides. In 2023 the 1st of March
    // thus lies after 29 February, and a span from the leap day starts there.
    const std::pair<int, int> fields[] = {{day.year, pattern.year},
                                          {day.month, pattern.month},
                                          {day.week, pattern.weekOfYear},
                                          {day.day, pattern.dayOfMonth}};
    for (const auto& [value, named] : fields)
        if (named != 0 && value != named) return value < named ? -1 : 1;
    return 0;
}

// The coarsest named field sets the length of a cycle: a year for months and weeks, a month for
// days and n-th weekdays, a week from Sunday for weekdays, and a day for times alone. A named year
// never recurs, so the whole calendar is one cycle.
bool BeginsCycle(const Day& day, const STimeDomainPattern& pattern) {
    if (pattern.year != 0) return false;
    if (pattern.month != 0 || pattern.weekOfYear != 0) return day.month == 1 && day.day == 1;
    if (pattern.dayOfMonth != 0 || pattern.weekOfMonth != 0) return day.day == 1;
    return pattern.dayOfWeek == 0 || day.weekday == kSunday;
}

// Only the coarsest named field is compared: 25 November to 6 January gives 11 > 1, so the stop is
// in the next year. For times alone, equal hours also lead to the next day, which makes 7:00 to
// 7:00 a whole day.
bool StopsInNextCycle(const Patterns& patterns) {
    if (patterns.Name(&STimeDomainPattern::weekOfMonth) && patterns.AreWithinOneMonth()) return false;
    for (const Field field :
         {&STimeDomainPattern::year, &STimeDomainPattern::month, &STimeDomainPattern::weekOfYear,
          &STimeDomainPattern::dayOfMonth, &STimeDomainPattern::dayOfWeek})
        if (patterns.Name(field)) return patterns.start.*field > patterns.stop.*field;
    return patterns.FirstHour() >= patterns.EndHour();
}

/// One span in each cycle of the coarsest field.
std::vector<bool> HoursInSpans(const Patterns& patterns, const std::vector<Day>& days) {
    std::vector<size_t> cycles{0};
    for (size_t i = 1; i < days.size(); ++i)
        if (BeginsCycle(days[i], patterns.start)) cycles.push_back(i);
    cycles.push_back(days.size());

    std::vector<bool> hours(days.size() * 24);
    const size_t cyclesToEnd = StopsInNextCycle(patterns) ? 2 : 1;
    // A cycle whose stop would lie beyond the calendar is left out.
    for (size_t cycle = 0; cycle + cyclesToEnd < cycles.size(); ++cycle) {
        const auto isBeforeStart = [&](const Day& day) {
            return Compare(day, patterns.start) < 0 || !IsWeekday(day, patterns.start);
        };
        const auto isAfterStop = [&](const Day& day) {
            return Compare(day, patterns.stop) > 0 || !IsWeekday(day, patterns.stop);
        };
        // Without a fitting day, first ends up at the start of the next cycle.
        size_t first = cycles[cycle];
        while (first < cycles[cycle + 1] && isBeforeStart(days[first]))
            ++first;
        // Seeks backwards from the end of the cycle that holds the stop; end is the day after the
        // last one.
        size_t end = cycles[cycle + cyclesToEnd];
        while (end > cycles[cycle] && isAfterStop(days[end - 1]))
            --end;
        if (patterns.Name(&STimeDomainPattern::weekOfMonth) && patterns.AreWithinOneMonth())
            end = IsWeekday(days[first], patterns.start) ? first + patterns.DaysOfNthWeekday() : first;
        size_t hour = first * 24 + patterns.FirstHour();
        // The last day is end - 1. Its 24 hours are added on the left, because subtracting them
        // would wrap around when end is 0. The second test is for n-th weekdays, whose counted end
        // can lie past the last day.
        for (; hour + 24 < end * 24 + patterns.EndHour() && hour < hours.size(); ++hour)
            hours[hour] = true;
    }
    return hours;
}

}  // namespace

PlainCalendar::PlainCalendar() {
    // 1 January 2017 is a Sunday.
    int weekday = kSunday;
    for (int year = 2017; year <= 2029; ++year) {
        const int daysInMonth[] = {31, year % 4 == 0 ? 29 : 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
        // Weeks start on Sunday and restart with each year, so the first and last can be short.
        // 2028 begins on a Saturday and reaches week 54.
        int week = 1;
        for (int month = 1; month <= 12; ++month) {
            for (int day = 1; day <= daysInMonth[month - 1]; ++day) {
                days_.push_back({year, month, day, daysInMonth[month - 1], week, weekday});
                if (weekday == kSaturday) ++week;
                weekday = weekday % 7 + 1;
            }
        }
    }
}

// The days before and after these years are a margin: a span in force in 2019 may have begun
// earlier, and one from 2028 may stop in 2029.
TimeRange PlainCalendar::Years() const {
    using namespace std::chrono;
    return {local_days(year(2019) / 1 / 1), local_days(year(2029) / 1 / 1)};
}

size_t PlainCalendar::HourOf(std::chrono::local_seconds time) const {
    using namespace std::chrono;
    // Open ends are clamped too. The first hour has to match the first day that the constructor
    // lists.
    const TimeRange years = Years();
    const local_seconds firstHour = local_days(year(2017) / 1 / 1);
    return static_cast<size_t>((std::clamp(time, years.from, years.to) - firstHour) / hours(1));
}

std::vector<bool> PlainCalendar::HoursInForce(STimeDomainCode start, STimeDomainCode stop) const {
    const Patterns patterns(start, stop);
    if (patterns.NameNothing()) return std::vector<bool>(days_.size() * 24);
    return patterns.start.flag ? HoursInEachField(patterns, days_) : HoursInSpans(patterns, days_);
}
