#pragma once

#include <vector>

#include "costs/calendar/time_domain_code.h"
#include "costs/calendar/time_range.h"

/// A calendar that counts its days one by one, from 2017 to 2029, and looks at each of them.
class PlainCalendar {
public:
    struct Day {
        int year, month, day, daysInMonth, week, weekday;
    };

    PlainCalendar();

    /// The hours from 2019 to 2028, for which all spans are known.
    TimeRange Years() const;
    /// The number of an hour. Times outside the years count as their ends.
    size_t HourOf(std::chrono::local_seconds time) const;
    /// For each hour whether it is in force. The codes are of one kind and name full hours.
    std::vector<bool> HoursInForce(STimeDomainCode start, STimeDomainCode stop) const;

private:
    std::vector<Day> days_;
};
