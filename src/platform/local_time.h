#pragma once

#include <cstdint>
#include <ctime>
#include <optional>

namespace platform {
inline namespace kt {

// Local time as the system knows it, daylight saving included. None for years after 3000.

/// Seconds since 1970. Fields out of their range carry over; the time's own daylight flag does not count.
std::optional<int64_t> LocalToSeconds(std::tm local);
std::optional<std::tm> SecondsToLocal(int64_t seconds);

/// The short name of the local time zone.
const char* TimeZoneName(bool daylightSaving);

}  // namespace kt
}  // namespace platform
