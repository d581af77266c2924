/*
 * Converts between seconds since 1970 and calendar fields in the system's time zone, through the C
 * library. Both directions give none for a failed conversion or a result past the last year.
 */
#include "platform/local_time.h"

#include <time.h>

namespace platform {
inline namespace kt {
namespace {

constexpr int kLastYear = 3000;

bool IsInRange(const std::tm& local) {
    // tm_year counts from 1900, so 3000 is stored as 1100 and still passes.
    return local.tm_year <= kLastYear - 1900;
}

}  // namespace

std::optional<int64_t> LocalToSeconds(std::tm local) {
    constexpr int kUntouched = -1;
    // A negative flag makes mktime work out daylight saving for that date itself.
    local.tm_isdst = -1;
    local.tm_wday = kUntouched;  // tells a failure from the second before 1970
    const std::time_t seconds = std::mktime(&local);
    if (local.tm_wday == kUntouched || !IsInRange(local)) return std::nullopt;
    return seconds;
}

std::optional<std::tm> SecondsToLocal(int64_t seconds) {
    const std::time_t time = seconds;
    std::tm local{};
    if (!localtime_r(&time, &local) || !IsInRange(local)) return std::nullopt;
    return local;
}

const char* TimeZoneName(bool daylightSaving) {
    tzset();
    return tzname[daylightSaving ? 1 : 0];
}

}  // namespace kt
}  // namespace platform
