/*
 * Checks that dates and times exist. Unsigned fields need no lower bounds, and 29 February 1900
 * passes as month 1, day 28.
 */
#include "values/types/date.h"

#include <array>

bool SDate::IsValid() const {
    constexpr std::array<uint32_t, 12> kDaysOfMonth{31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    constexpr uint32_t kFebruary = 1;
    if (month >= kDaysOfMonth.size()) return false;
    const bool leapDay = month == kFebruary && year % 4 == 0;
    return day < kDaysOfMonth[month] + leapDay;
}

bool SDateTime::IsValid() const {
    return date.IsValid() && hour < 24 && minute < 60 && milliseconds < 60'000;
}
