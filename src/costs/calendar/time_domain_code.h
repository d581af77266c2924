#pragma once

#include <cstdint>
#include <optional>

/// A packed calendar pattern. Two of them, a start and a stop, tell when a time-dependent value holds.
///
///     bits  31    30-24        23-21  20-11         10-6             5-0
///           flag  year - 2005  kind   see the kind  hour, 24 = none  minute
///
/// Zero in a year, month, week or day means that the pattern names none.
using STimeDomainCode = uint32_t;

/// What a pattern names beside the year and the time of day, and where.
enum class PatternKind : uint8_t {
    timeOfDay,            ///< nothing
    dayOfMonth,           ///< month 20-17, day of month 15-11
    weekdayOfMonth,       ///< month 20-17, its n-th weekday: n 16-14, weekday 13-11
    weekdayFromMonthEnd,  ///< the same, counted from the month's end
    weekday,              ///< month 20-17, weekday 13-11
    weekdayOfYear,        ///< week of the year 20-15, weekday 13-11
};

/// A decoded pattern. Weekdays count from Sunday, which is 1.
struct STimeDomainPattern {
    bool flag = false;
    PatternKind kind = PatternKind::timeOfDay;
    int16_t year = 0;
    int16_t month = 0;
    int16_t weekOfYear = 0;
    int16_t weekOfMonth = 0;
    int16_t dayOfMonth = 0;
    int16_t dayOfWeek = 0;
    std::optional<int16_t> minuteOfDay;
};

/// None when a field is out of its range.
std::optional<STimeDomainPattern> DecodeTimeDomainCode(STimeDomainCode code);
