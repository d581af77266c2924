/*
 * Tests CTDSimpleIntervalSet, which is built from a start and a stop code and tells for a moment
 * whether it is in force and over which range that answer holds. A table of cases fixes exact
 * ranges, and a second one lists pairs that Build refuses. The last test draws random pairs from
 * RandomRow and walks through each answered range hour by hour in a PlainCalendar, so that two
 * independent ways of counting have to agree.
 */
#include "costs/calendar/simple_interval_set.h"

#include <random>
#include <string>

#include <gtest/gtest.h>

#include "costs/calendar/codes.h"
#include "costs/calendar/moments.h"
#include "costs/calendar/plain_calendar.h"

namespace {

// The pair must be one that Build accepts, as value() throws on a refused one.
std::string Answer(STimeDomainCode start, STimeDomainCode stop, const char* moment) {
    const InForce answer = CTDSimpleIntervalSet::Build(start, stop).value().TestAt(Moment(moment));
    return (answer.holds ? "in force " : "not ") + Text(answer.range);
}

/// Two random patterns of one kind.
struct RandomRow {
    // Start and stop share one kind, because the plain calendar can only compare codes of the same
    // kind. The seed alone determines the row, so a failure can be repeated from the seed in its
    // message.
    explicit RandomRow(unsigned seed) : random(seed) {
        const unsigned kind = random() % 6;
        start = Code(kind);
        stop = Code(kind);
        if (random() % 2 == 0) start |= kEachField;
    }

    STimeDomainCode Code(unsigned kind) {
        // Full hours only, as the plain calendar knows no minutes. The years drawn are 2019 to
        // 2026, within those that it answers for.
        const STimeDomainCode time = random() % 3 == 0 ? kNoTime : At(random() % 24);
        const STimeDomainCode year = random() % 3 == 0 ? InYear(2019 + random() % 8) : 0;
        return time | year | Day(kind);
    }

    /// Without the fifth weekdays that some months lack, and the weeks at the ends of a year that lack some
    /// weekdays: there the plain calendar has no answer.
    STimeDomainCode Day(unsigned kind) {
        // Drawn in statements of their own, since C++ leaves open in which order the arguments of
        // a call are evaluated. Drawn inside the calls, one seed could give different rows with
        // different compilers.
        const unsigned weekday = NoneOr(1, 7);
        const unsigned month = NoneOr(1, 12);
        switch (kind) {
            case 1: return OnDay(month, NoneOr(1, 31));
            case 2: return OnNth(NoneOr(1, 4), weekday, month);
            case 3: return OnNthFromEnd(NoneOr(1, 4), weekday, month);
            case 4: return On(weekday, month);
            case 5: return InWeek(NoneOr(2, 52), weekday);
            default: return 0;
        }
    }

    unsigned NoneOr(unsigned first, unsigned last) {
        // 0 leaves the field unnamed, in about a quarter of the draws. Otherwise both ends can
        // occur: for 1 to 7 it is 1 plus a remainder of 0 to 6.
        return random() % 4 == 0 ? 0 : first + random() % (last - first + 1);
    }

    std::mt19937 random;
    STimeDomainCode start;
    STimeDomainCode stop;
};

}  // namespace

TEST(SimpleIntervalSet, Answers) {
    // The expected text holds both ends of the range. Spans that touch are not joined: 7:00 to
    // 7:00 is in force without a gap, and still the range is the one day around the moment.
    struct Case {
        const char* what;
        STimeDomainCode start;
        STimeDomainCode stop;
        const char* moment;
        const char* answer;
    };
    // A stop at 0:00 or without a time means the end of its day, so 6 January runs to 7 January
    // 00:00. Days that a month lacks are passed over: 29 February becomes 1 March in 2023, and the
    // 31st is not in force from 1 April to 31 May 2024. With kEachField, Monday from 22:00 to 6:00
    // ends at midnight, because the hours after it are no longer on a Monday. Weeks start on
    // Sunday, so the first one of 2025 lasts from Wednesday to Saturday.
    for (const Case& c : {
             // The first second belongs to the span and the one at the stop does not: 08:59:59 is
             // in force, 09:00 begins the gap.
             Case{"a time of day", At(7), At(9), "2024-07-03 08:00",
                  "in force 2024-07-03 07:00 to 2024-07-03 09:00"},
             Case{"its first second", At(7), At(9), "2024-07-03 07:00",
                  "in force 2024-07-03 07:00 to 2024-07-03 09:00"},
             Case{"its last second", At(7), At(9), "2024-07-03 08:59:59",
                  "in force 2024-07-03 07:00 to 2024-07-03 09:00"},
             Case{"the full hour after it", At(7), At(9), "2024-07-03 09:00",
                  "not 2024-07-03 09:00 to 2024-07-04 07:00"},
             Case{"over midnight", At(22, 15), At(6), "2024-07-03 03:00",
                  "in force 2024-07-02 22:15 to 2024-07-03 06:00"},
             Case{"until midnight", At(18), At(0), "2024-07-03 23:59",
                  "in force 2024-07-03 18:00 to 2024-07-04 00:00"},
             Case{"without a stop", At(18), kNoTime, "2024-07-03 23:59",
                  "in force 2024-07-03 18:00 to 2024-07-04 00:00"},
             Case{"a whole day", At(7), At(7), "2024-07-03 03:00",
                  "in force 2024-07-02 07:00 to 2024-07-03 07:00"},
             Case{"no time at all", kNoTime, kNoTime, "2024-07-03 03:00", "not ever to ever"},

             Case{"a morning of a workday", 0x808011C0, 0x00803240, "2024-07-03 08:00",
                  "in force 2024-07-03 07:00 to 2024-07-03 09:00"},
             Case{"a weekend without mornings", 0x808011C0, 0x00803240, "2024-07-06 08:00",
                  "not 2024-07-05 09:00 to 2024-07-08 07:00"},
             Case{"from Monday to Friday", On(kMonday) | At(7), On(kFriday) | At(9), "2024-07-03 20:00",
                  "in force 2024-07-01 07:00 to 2024-07-05 09:00"},
             Case{"over the weekend", On(kFriday) | At(18), On(kMonday) | At(6), "2024-07-07 12:00",
                  "in force 2024-07-05 18:00 to 2024-07-08 06:00"},
             Case{"one day's windows", kEachField | On(kMonday) | At(22), On(kMonday) | At(6),
                  "2024-07-01 23:00", "in force 2024-07-01 22:00 to 2024-07-02 00:00"},
             Case{"a closure between two dates", 0x0B26F25E, 0x0B28595E, "2016-04-04 12:00",
                  "in force 2016-03-30 09:30 to 2016-04-11 05:30"},
             Case{"an earlier time on the last day", OnDay(3, 5) | At(20), OnDay(4, 5) | At(6),
                  "2024-04-01 12:00", "in force 2024-03-05 20:00 to 2024-04-05 06:00"},
             Case{"an earlier day in the last year", InYear(2010) | OnDay(3, 20) | At(0),
                  InYear(2011) | OnDay(3, 10) | At(0), "2010-12-24 00:00",
                  "in force 2010-03-20 00:00 to 2011-03-11 00:00"},
             Case{"from a leap day", OnDay(2, 29) | At(8), OnDay(3, 15) | At(8), "2023-03-10 00:00",
                  "in force 2023-03-01 08:00 to 2023-03-15 08:00"},
             Case{"over the new year", OnDay(11, 25) | kNoTime, OnDay(1, 6) | kNoTime, "2024-01-01 00:00",
                  "in force 2023-11-25 00:00 to 2024-01-07 00:00"},
             Case{"the turn of each month", OnDay(0, 30) | kNoTime, OnDay(0, 5) | kNoTime, "2023-03-01 12:00",
                  "in force 2023-03-01 00:00 to 2023-03-06 00:00"},
             Case{"the 31st of each month", OnDay(0, 31) | kNoTime, OnDay(0, 31) | kNoTime,
                  "2024-04-15 00:00", "not 2024-04-01 00:00 to 2024-05-31 00:00"},
             Case{"months with a leap day", OnDay(1, 0) | kNoTime, OnDay(2, 0) | kNoTime, "2024-02-29 12:00",
                  "in force 2024-01-01 00:00 to 2024-03-01 00:00"},
             Case{"only a time for the stop", OnDay(3, 5) | At(8), At(18), "2024-07-01 00:00",
                  "in force 2024-03-05 08:00 to 2024-12-31 18:00"},

             Case{"a first week from Wednesday", InWeek(1) | kNoTime, InWeek(1) | kNoTime, "2025-01-03 12:00",
                  "in force 2025-01-01 00:00 to 2025-01-05 00:00"},
             Case{"weeks over the new year", InWeek(50) | kNoTime, InWeek(3) | kNoTime, "2025-01-03 12:00",
                  "in force 2024-12-08 00:00 to 2025-01-19 00:00"},
             Case{"a 54th week", InWeek(52) | kNoTime, kNoTime, "2028-12-31 12:00",
                  "in force 2028-12-17 00:00 to 2029-01-01 00:00"},

             Case{"second Tuesday to Thursday", OnNth(2, kTuesday) | kNoTime, OnNth(2, kThursday) | kNoTime,
                  "2024-08-14 12:00", "in force 2024-08-13 00:00 to 2024-08-16 00:00"},
             Case{"a fifth Tuesday", OnNth(5, kTuesday) | kNoTime, OnNth(5, kFriday) | kNoTime,
                  "2024-08-01 12:00", "in force 2024-07-30 00:00 to 2024-08-03 00:00"},
             Case{"months without one", OnNth(5, kTuesday) | kNoTime, OnNth(5, kFriday) | kNoTime,
                  "2024-09-15 12:00", "not 2024-08-03 00:00 to 2024-10-29 00:00"},
             Case{"the last Monday", OnNthFromEnd(1, kMonday) | kNoTime, OnNthFromEnd(1, kMonday) | kNoTime,
                  "2024-09-30 12:00", "in force 2024-09-30 00:00 to 2024-10-01 00:00"},
             Case{"a winter", OnNth(3, kFriday, 10) | At(18), OnNth(1, kMonday, 5) | At(6),
                  "2024-01-01 12:00", "in force 2023-10-20 18:00 to 2024-05-06 06:00"},

             Case{"years that are over", InYear(2010) | kNoTime, InYear(2012) | kNoTime, "2024-01-01 12:00",
                  "not 2013-01-01 00:00 to ever"},
         })
        EXPECT_EQ(Answer(c.start, c.stop, c.moment), c.answer) << c.what;
}

TEST(SimpleIntervalSet, RefusesPatterns) {
    // One bad half is enough, as with 7:00 beside an hour 25. Build is also stricter than
    // DecodeTimeDomainCode, which accepts years after 2100 and sees each code alone, so it cannot
    // tell that a pair runs backwards or mixes two kinds.
    for (const auto& [what, start, stop] : {
             std::tuple{"an hour 25", At(7), At(25)},
             std::tuple{"a year after 2100", InYear(2101), At(0)},
             std::tuple{"years that run backwards", InYear(2012), InYear(2010)},
             std::tuple{"weeks that run backwards", OnNth(2, kTuesday), OnNth(1, kTuesday)},
             std::tuple{"an n-th weekday without the weekday", OnNth(2, 0), OnNth(2, kTuesday)},
             std::tuple{"an n-th weekday only for the start", OnNth(2, kTuesday), On(kTuesday)},
         })
        EXPECT_FALSE(CTDSimpleIntervalSet::Build(start, stop)) << what;
}

TEST(SimpleIntervalSet, AgreesWithAPlainCalendar) {
    const PlainCalendar calendar;
    const TimeRange years = calendar.Years();
    // The ten years from 2019 to 2028 have 3653 days, which makes 87672 hours to draw from.
    const auto hoursCounted = (years.to - years.from) / std::chrono::hours(1);
    for (unsigned seed = 1; seed <= 1500; ++seed) {
        RandomRow row(seed);
        auto times = CTDSimpleIntervalSet::Build(row.start, row.stop);
        // Random pairs may be refused. They have to be skipped before HoursInForce, which needs
        // codes that decode.
        if (!times) continue;
        const std::vector<bool> hours = calendar.HoursInForce(row.start, row.stop);
        for (int i = 0; i < 20; ++i) {
            // The first or the last second of an hour, where a boundary that is off by one second
            // would show.
            const auto secondOfHour = row.random() % 2 == 0 ? 0 : 3599;
            const auto time =
                years.from + std::chrono::seconds(row.random() % hoursCounted * 3600 + secondOfHour);
            // One set answers all twenty moments in random order, so an answer must not depend on
            // the one before.
            const InForce& answer = times->TestAt(time);
            // HourOf moves ends outside the years to the nearest end, so open ranges can be walked
            // as well.
            const size_t to = calendar.HourOf(answer.range.to);
            size_t hour = calendar.HourOf(answer.range.from);
            // Stops early at the first hour that differs, so hour reaches to only if the calendar
            // agrees with the whole range.
            while (hour < to && hours[hour] == answer.holds)
                ++hour;
            // The moment's own hour is checked too, as a range without hours would pass the walk
            // alone. A range shorter than it could be also passes here; the exact ends are the
            // matter of the table in Answers.
            ASSERT_TRUE(hours[calendar.HourOf(time)] == answer.holds && hour == to)
                << "seed " << seed << std::hex << ": " << row.start << " to " << row.stop << " at "
                << Text(time) << ": " << answer.holds << ", " << Text(answer.range);
        }
    }
}
