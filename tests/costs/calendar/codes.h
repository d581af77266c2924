#pragma once

#include "costs/calendar/time_domain_code.h"

// Codes are put together from what they name: OnDay(3, 5) | At(20) is 5 March, 20:00. One that names no time
// of day needs kNoTime.

enum Weekday : uint32_t { kSunday = 1, kMonday, kTuesday, kWednesday, kThursday, kFriday, kSaturday };

inline constexpr STimeDomainCode kNoTime = 24u << 6;
inline constexpr STimeDomainCode kEachField = 1u << 31;  ///< in a start: each field bounds the time by itself
inline constexpr STimeDomainCode kExclusion = 1u << 31;  ///< in a stop

constexpr STimeDomainCode At(uint32_t hour, uint32_t minute = 0) {
    return hour << 6 | minute;
}
constexpr STimeDomainCode InYear(uint32_t year) {
    return (year - 2005) << 24;
}
constexpr STimeDomainCode OnDay(uint32_t month, uint32_t day) {
    return 1u << 21 | month << 17 | day << 11;
}
constexpr STimeDomainCode OnNth(uint32_t n, uint32_t weekday, uint32_t month = 0) {
    return 2u << 21 | month << 17 | n << 14 | weekday << 11;
}
constexpr STimeDomainCode OnNthFromEnd(uint32_t n, uint32_t weekday, uint32_t month = 0) {
    return 3u << 21 | month << 17 | n << 14 | weekday << 11;
}
constexpr STimeDomainCode On(uint32_t weekday, uint32_t month = 0) {
    return 4u << 21 | month << 17 | weekday << 11;
}
constexpr STimeDomainCode InWeek(uint32_t week, uint32_t weekday = 0) {
    return 5u << 21 | week << 15 | weekday << 11;
}
