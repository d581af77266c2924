/*
 * Turns text into local times and back, so that tests can write moments and expected ranges as
 * plain strings.
 */
#include "costs/calendar/moments.h"

#include <cstdio>

using namespace std::chrono;

local_seconds Moment(const std::string& text) {
    // Starts as zeros, so seconds that the text leaves out count as 0.
    int date[6]{};
    std::sscanf(text.c_str(), "%d-%d-%d %d:%d:%d", &date[0], &date[1], &date[2], &date[3], &date[4],
                &date[5]);
    return local_days(year(date[0]) / date[1] / date[2]) + hours(date[3]) + minutes(date[4]) +
           seconds(date[5]);
}

std::string Text(local_seconds time) {
    if (time == kAllTime.from || time == kAllTime.to) return "ever";
    // Rounds down even before 1970, which keeps the time of day from being negative.
    const auto day = floor<days>(time);
    const year_month_day date(day);
    const hh_mm_ss clock(time - day);
    char text[64];
    std::snprintf(text, sizeof text, "%04d-%02u-%02u %02d:%02d:%02d", static_cast<int>(date.year()),
                  static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()),
                  static_cast<int>(clock.hours().count()), static_cast<int>(clock.minutes().count()),
                  static_cast<int>(clock.seconds().count()));
    const std::string result = text;
    // Drops only the seconds: 08:00:00 becomes 08:00, while 08:59:59 stays whole.
    return result.ends_with(":00") ? result.substr(0, result.size() - 3) : result;
}

std::string Text(const TimeRange& range) {
    return Text(range.from) + " to " + Text(range.to);
}
