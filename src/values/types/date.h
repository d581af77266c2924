#pragma once

#include <compare>
#include <cstdint>

/// A day. Months and days count from 0.
struct SDate {
    int32_t year = 0;
    uint32_t month = 0;
    uint32_t day = 0;

    /// Whether month and day exist. Every fourth year has a 29th of February, as in the stored data.
    bool IsValid() const;

    friend bool operator==(const SDate&, const SDate&) = default;
    friend auto operator<=>(const SDate&, const SDate&) = default;
};

/// A day with its time.
struct SDateTime {
    SDate date;
    uint32_t hour = 0;
    uint32_t minute = 0;
    uint32_t milliseconds = 0;  ///< within the minute, up to 59,999

    bool IsValid() const;

    friend bool operator==(const SDateTime&, const SDateTime&) = default;
    friend auto operator<=>(const SDateTime&, const SDateTime&) = default;
};
