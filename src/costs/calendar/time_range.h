#pragma once

#include <algorithm>
#include <chrono>

/// The seconds from one moment up to, not including, another.
struct TimeRange {
    std::chrono::local_seconds from;
    std::chrono::local_seconds to;

    bool Contains(std::chrono::local_seconds time) const { return from <= time && time < to; }

    friend bool operator==(const TimeRange&, const TimeRange&) = default;
};

inline constexpr TimeRange kAllTime{std::chrono::local_seconds::min(), std::chrono::local_seconds::max()};

inline TimeRange Intersect(const TimeRange& a, const TimeRange& b) {
    return {std::max(a.from, b.from), std::min(a.to, b.to)};
}

/// Open ends stay where they are.
inline TimeRange Shift(const TimeRange& range, std::chrono::seconds by) {
    return {range.from == kAllTime.from ? range.from : range.from + by,
            range.to == kAllTime.to ? range.to : range.to + by};
}

/// Whether something is in force, and the range of time in which this stays so.
struct InForce {
    bool holds = false;
    TimeRange range;
};
