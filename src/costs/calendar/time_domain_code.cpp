/*
 * Unpacks a 32-bit calendar code into a pattern. The kind decides how the middle bits are read, so
 * it is checked before they are touched, and fields that it does not use stay zero.
 */
#include "costs/calendar/time_domain_code.h"

std::optional<STimeDomainPattern> DecodeTimeDomainCode(STimeDomainCode code) {
    const auto bits = [code](int highest, int lowest) {
        // Builds a mask as wide as the field: bits 10 to 6 give 2 << 4, less 1, which is 31.
        return static_cast<int16_t>(code >> lowest & ((2u << (highest - lowest)) - 1));
    };
    const int16_t yearOffset = bits(30, 24);
    const int16_t kind = bits(23, 21);
    const int16_t hour = bits(10, 6);
    const int16_t minute = bits(5, 0);
    if (kind > static_cast<int16_t>(PatternKind::weekdayOfYear) || hour > 24 || minute > 59)
        return std::nullopt;

    STimeDomainPattern pattern;
    pattern.flag = bits(31, 31) != 0;
    pattern.kind = static_cast<PatternKind>(kind);
    if (yearOffset != 0) pattern.year = static_cast<int16_t>(2005 + yearOffset);
    // Hour 24 leaves the time unset, whatever the minute. 18:30 becomes 1110.
    if (hour < 24) pattern.minuteOfDay = static_cast<int16_t>(hour * 60 + minute);
    switch (pattern.kind) {
        case PatternKind::timeOfDay: return pattern;
        case PatternKind::weekdayOfYear:
            pattern.weekOfYear = bits(20, 15);
            pattern.dayOfWeek = bits(13, 11);
            return pattern.weekOfYear <= 53 ? std::optional(pattern) : std::nullopt;
        case PatternKind::dayOfMonth: pattern.dayOfMonth = bits(15, 11); break;
        case PatternKind::weekdayOfMonth:
        // These kinds also name a weekday, in the same bits as the plain weekday kind.
        case PatternKind::weekdayFromMonthEnd: pattern.weekOfMonth = bits(16, 14); [[fallthrough]];
        case PatternKind::weekday: pattern.dayOfWeek = bits(13, 11);
    }
    pattern.month = bits(20, 17);
    // The fields have room for months up to 15 and weeks up to 7, so both need a check. Zero
    // passes as not named.
    return pattern.month <= 12 && pattern.weekOfMonth <= 5 ? std::optional(pattern) : std::nullopt;
}
