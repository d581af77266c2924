#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string_view>

#include "framework/text/my_string.h"

// Times of day and spans are mostly fractions of a day.
inline constexpr double kMinutesPerDay = 1440;
inline constexpr double kSecondsPerDay = 86400;
inline constexpr double kDaysPerSecond = 1 / kSecondsPerDay;

enum class DateStatus : int32_t { valid = 0, invalid = 1, null = 2 };

/// A signed number of days.
struct CMyDateTimeSpan {
    CMyDateTimeSpan(double length, DateStatus state = DateStatus::valid) : days(length), status(state) {}

    double days;
    DateStatus status;
};

struct SDateTimeFields {
    int32_t second;
    int32_t minute;
    int32_t hour;
    int32_t day;
    int32_t month;  ///< 1 to 12
    int32_t year;
    int32_t dayOfWeek;  ///< 1 is Sunday
    int32_t dayOfYear;  ///< from 1
};

/// A date with its time of day, in days since 30 December 1899. The whole part counts the day and the
/// fraction the time that has passed of it, before that date too: -1.25 is 29 December 1899, 6:00.
///
/// Who adds to a time or compares it, as routes do, counts the days that have passed instead: -0.75 there.
/// From that date on, both are the same.
class CMyDateTime {
public:
    CMyDateTime() = default;
    explicit CMyDateTime(double days, DateStatus state = DateStatus::valid) : value(days), status(state) {}
    static CMyDateTime FromDaysPassed(double days);
    double GetDaysPassed() const;

    static CMyDateTime GetCurrentTime();

    /// False, and `result` untouched, when the fields are no date of the years 0 to 9999 and no time of day.
    static bool SetDateTime(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute,
                            int32_t second, double& result);
    /// As above, for this object; it becomes invalid where the fields are refused.
    bool SetDateTime(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute, int32_t second);

    // To the nearest second. None outside the years 100 to 9999.
    static std::optional<std::chrono::local_seconds> ToSeconds(double daysPassed);
    static std::optional<SDateTimeFields> ToBrokenDown(double value);

    // -1 without a valid date.
    int32_t GetYear() const;
    int32_t GetMonth() const;
    int32_t GetDay() const;

    /// Reads a text in the notation of a Windows locale id; 0 is the user's own locale. A text that is no
    /// date makes this invalid with the value 0, a date out of range with -1.
    bool ParseDateTime(std::u16string_view text, uint32_t localeId);
    /// In English, see FormatTimePlain. Empty without a valid date, and when the text exceeds 127 units.
    CMyString Format(std::u16string_view format) const;

    void AddSpan(const CMyDateTimeSpan& span);
    void SubtractSpan(const CMyDateTimeSpan& span);
    CMyDateTimeSpan Difference(const CMyDateTime& other) const;

    double value = 0.0;
    DateStatus status = DateStatus::valid;

private:
    std::optional<SDateTimeFields> Fields() const;
};
