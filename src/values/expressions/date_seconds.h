#pragma once

#include <cstdint>

#include "framework/text/date_time.h"
#include "values/types/date.h"

// Dates in expressions are seconds since 1970 on a clock without time zones: comparing two of them never
// depends on where the engine runs or on daylight saving.

/// Month and day count from 1. Those that the calendar does not have are carried on: 30 February lies in
/// March.
constexpr int64_t DateSeconds(int64_t year, int64_t month, int64_t day) {
    const auto floorDivide = [](int64_t a, int64_t b) { return (a >= 0 ? a : a - b + 1) / b; };
    // Years begin in March here, so that the leap day is their last one.
    const int64_t months = year * 12 + month - 3;
    const int64_t years = floorDivide(months, 12);
    const int64_t leapDays = floorDivide(years, 4) - floorDivide(years, 100) + floorDivide(years, 400);
    const int64_t daysInYear = (153 * (months - years * 12) + 2) / 5 + day - 1;
    constexpr int64_t kDaysTo1970 = 719468;
    return (years * 365 + leapDays + daysInYear - kDaysTo1970) * static_cast<int64_t>(kSecondsPerDay);
}

inline int64_t DateSeconds(const SDate& date) {
    return DateSeconds(date.year, int64_t{date.month} + 1, int64_t{date.day} + 1);
}

inline int64_t TodaySeconds() {
    const CMyDateTime now = CMyDateTime::GetCurrentTime();
    return DateSeconds(now.GetYear(), now.GetMonth(), now.GetDay());
}
