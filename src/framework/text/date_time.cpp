/*
 * Turns calendar fields and texts into a count of days and back, and does sums with spans of days.
 * The count is stored with its fraction pointing away from zero, which is awkward for arithmetic
 * before the first day, so reading goes through a second, continuous count of days passed: stored
 * value, days passed, whole seconds, calendar fields. The getters and Format share that path and
 * give -1 or an empty text when it fails. Writing from fields goes through the static SetDateTime,
 * which checks them. A status travels with the number and has to be looked at before the number is
 * used.
 */
#include "framework/text/date_time.h"

#include <cmath>
#include <ctime>

#include "framework/text/time_text.h"
#include "platform/date_text.h"
#include "platform/local_time.h"
#include "platform/locale.h"

namespace {

constexpr std::chrono::local_days kFirstDay(std::chrono::year(1899) / 12 / 30);
// Largest size in days, of either sign, that Combine accepts as valid; the bound itself still
// counts.
constexpr double kLongestSpan = 3615897;

/// The result of a sum or a difference of values with these states.
CMyDateTimeSpan Combine(DateStatus a, DateStatus b, double days) {
    // The order of this list decides which state wins: null with invalid gives null. The length is
    // then 0, whatever was computed.
    for (DateStatus unusable : {DateStatus::null, DateStatus::invalid})
        if (a == unusable || b == unusable) return {0.0, unusable};
    // A NaN fails this comparison too and comes out as invalid.
    return {days, std::abs(days) <= kLongestSpan ? DateStatus::valid : DateStatus::invalid};
}

}  // namespace

CMyDateTime CMyDateTime::GetCurrentTime() {
    // Starts out invalid, so that a clock time that cannot be converted to local time is not taken
    // for 30 December 1899.
    CMyDateTime now(0.0, DateStatus::invalid);
    if (const auto local = platform::SecondsToLocal(std::time(nullptr)))
        now.SetDateTime(local->tm_year + 1900, local->tm_mon + 1, local->tm_mday, local->tm_hour,
                        local->tm_min, local->tm_sec);
    return now;
}

bool CMyDateTime::SetDateTime(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute,
                              int32_t second, double& result) {
    const auto isBelow = [](int32_t field, int32_t limit) { return field >= 0 && field < limit; };
    // The ranges are checked before the chrono types are built, because those store small integers
    // and a month such as 257 could wrap to a valid one. Month 0 and day 0 pass here and are
    // refused by ok() below, as is 30 February.
    if (!isBelow(year, 10000) || !isBelow(month, 13) || !isBelow(day, 32)) return false;
    if (!isBelow(hour, 24) || !isBelow(minute, 60) || !isBelow(second, 60)) return false;
    const std::chrono::year_month_day date(std::chrono::year(year),
                                           std::chrono::month(static_cast<unsigned>(month)),
                                           std::chrono::day(static_cast<unsigned>(day)));
    if (!date.ok()) return false;
    const auto days = (std::chrono::local_days(date) - kFirstDay).count();
    const double timeOfDay = (hour * 3600 + minute * 60 + second) / kSecondsPerDay;
    // Before the first day the time of day is subtracted, so that the whole part still names the
    // day: 28 December 1899, 18:00 is -2 - 0.75 = -2.75.
    result = days < 0 ? days - timeOfDay : days + timeOfDay;
    return true;
}

bool CMyDateTime::SetDateTime(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute,
                              int32_t second) {
    // Refused fields leave the former number in `value`; the status alone tells that it no longer
    // counts.
    const bool accepted = SetDateTime(year, month, day, hour, minute, second, value);
    status = accepted ? DateStatus::valid : DateStatus::invalid;
    return accepted;
}

CMyDateTime CMyDateTime::FromDaysPassed(double days) {
    // All that reads dates rounds them to the second, so the last half of one belongs to the next day.
    const double day = std::floor(days + 0.5 / kSecondsPerDay);
    // Turns the fraction around for days before the first: -0.75 has the day -1 and 0.25 of it
    // passed, which gives -1.25. The absolute value is needed because the rounding above can put
    // `day` slightly after `days`.
    return CMyDateTime(day < 0 ? day - std::abs(days - day) : days);
}

double CMyDateTime::GetDaysPassed() const {
    // Truncation, not floor, finds the day, since the stored fraction points away from zero: -1.25
    // gives -1 + 0.25 = -0.75. Between -1 and 1 the sign has no meaning, so -0.5 and 0.5 are both
    // noon of 30 December 1899.
    const double day = std::trunc(value);
    return day + std::abs(value - day);
}

std::optional<std::chrono::local_seconds> CMyDateTime::ToSeconds(double daysPassed) {
    constexpr int32_t kFirst = -657434;  // 1 January 100
    constexpr int32_t kLast = 2958465;   // 31 December 9999
    // Written as a negation so that NaN is refused as well. The check must precede the cast to
    // int32_t below, which is undefined for numbers that do not fit.
    if (!(daysPassed >= kFirst && daysPassed < kLast + 1)) return std::nullopt;

    const double day = std::floor(daysPassed);
    // Can round up to 86400 seconds; the addition below then carries into the next day.
    const std::chrono::seconds timeOfDay(std::lround((daysPassed - day) * kSecondsPerDay));
    const auto time = kFirstDay + std::chrono::days(static_cast<int32_t>(day)) + timeOfDay;
    // Checked again after rounding: the last half second of 31 December 9999 would otherwise
    // become the year 10000.
    if (time >= kFirstDay + std::chrono::days(kLast + 1)) return std::nullopt;
    return time;
}

std::optional<SDateTimeFields> CMyDateTime::ToBrokenDown(double value) {
    // Expects the stored form, unlike ToSeconds, which takes days passed.
    const auto time = ToSeconds(CMyDateTime(value).GetDaysPassed());
    if (!time) return std::nullopt;
    // Floor keeps the seconds of the day from 0 to 86399 before 1970 too, where the time is
    // negative.
    const auto day = std::chrono::floor<std::chrono::days>(*time);
    const auto seconds = static_cast<int32_t>((*time - day).count());
    const std::chrono::year_month_day date(day);
    const std::chrono::local_days newYear(date.year() / 1 / 1);
    return SDateTimeFields{
        .second = seconds % 60,
        .minute = seconds / 60 % 60,
        .hour = seconds / 3600,
        .day = static_cast<int32_t>(static_cast<unsigned>(date.day())),
        .month = static_cast<int32_t>(static_cast<unsigned>(date.month())),
        .year = static_cast<int32_t>(date.year()),
        .dayOfWeek = static_cast<int32_t>(std::chrono::weekday(day).c_encoding()) + 1,
        .dayOfYear = static_cast<int32_t>((day - newYear).count()) + 1,
    };
}

std::optional<SDateTimeFields> CMyDateTime::Fields() const {
    return status == DateStatus::valid ? ToBrokenDown(value) : std::nullopt;
}

int32_t CMyDateTime::GetYear() const {
    const auto fields = Fields();
    return fields ? fields->year : -1;
}
int32_t CMyDateTime::GetMonth() const {
    const auto fields = Fields();
    return fields ? fields->month : -1;
}
int32_t CMyDateTime::GetDay() const {
    const auto fields = Fields();
    return fields ? fields->day : -1;
}

bool CMyDateTime::ParseDateTime(std::u16string_view text, uint32_t localeId) {
    std::tm time{};
    const auto reading = platform::ReadDateText(text, platform::LocaleOfId(localeId), time);
    // The fields are checked once more by SetDateTime, so a text that was read can still be
    // refused. A tm counts years from 1900 and months from 0.
    if (reading == platform::DateReading::done)
        return SetDateTime(time.tm_year + 1900, time.tm_mon + 1, time.tm_mday, time.tm_hour, time.tm_min,
                           time.tm_sec);
    *this = CMyDateTime(reading == platform::DateReading::outOfRange ? -1.0 : 0.0, DateStatus::invalid);
    return false;
}

CMyString CMyDateTime::Format(std::u16string_view format) const {
    constexpr size_t kLongest = 127;
    const auto fields = Fields();
    if (!fields) return {};
    std::tm time{};
    time.tm_sec = fields->second;
    time.tm_min = fields->minute;
    time.tm_hour = fields->hour;
    time.tm_mday = fields->day;
    // Undoes the shifts made in ToBrokenDown, as a tm counts months, weekdays and days of the year
    // from 0: Sunday goes from 1 back to 0.
    time.tm_mon = fields->month - 1;
    time.tm_year = fields->year - 1900;
    time.tm_wday = fields->dayOfWeek - 1;
    time.tm_yday = fields->dayOfYear - 1;
    const std::u16string text = FormatTimePlain(format, time);
    return text.size() <= kLongest ? CMyString(text) : CMyString();
}

void CMyDateTime::AddSpan(const CMyDateTimeSpan& span) {
    const CMyDateTimeSpan sum = Combine(status, span.status, value + span.days);
    *this = CMyDateTime(sum.days, sum.status);
}

void CMyDateTime::SubtractSpan(const CMyDateTimeSpan& span) {
    // The length is negated and the state kept, so subtracting a null span makes the date null, as
    // adding one does.
    AddSpan({-span.days, span.status});
}

CMyDateTimeSpan CMyDateTime::Difference(const CMyDateTime& other) const {
    return Combine(status, other.status, value - other.value);
}
