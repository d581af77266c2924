/*
 * Checks how driving is laid out over working hours and rests, by writing schedules as text and
 * comparing them with expected intervals. WithWindows turns hours into settings, a
 * CETACalcFactoryI built from them makes a DrivingSchedule, and Show renders it. ScheduleDriving
 * takes its start in days but the stay and the drive in seconds, hence the two constants for an
 * hour. The expected texts rest on the default settings, under which four hours of driving are
 * followed by a rest of 15 minutes.
 */
#include "routing/times/driving_schedule.h"

#include <cmath>
#include <limits>
#include <sstream>

#include <gtest/gtest.h>

#include "framework/text/date_time.h"
#include "platform/utf8.h"

namespace {

constexpr double kDay = 45000;
constexpr double kHour = 1.0 / 24;
constexpr float kHourSeconds = 3600;

using Direction = CETACalculatorI::Direction;

/// The day, counted from kDay, and the time.
std::string Show(double time) {
    const auto minutes = std::lround((time - kDay) * 24 * 60);
    std::ostringstream shown;
    // The floor puts moments before kDay on the day before. Adding 14400 minutes, ten whole days,
    // keeps the clock time but stops the remainders from going negative: -60 minutes become 14340,
    // shown as "-1 23:0".
    shown << std::floor(minutes / 1440.0) << " " << (minutes + 14400) / 60 % 24 << ":"
          << (minutes + 14400) % 60;
    return shown.str();
}
std::string Show(const DrivingSchedule& schedule) {
    std::string shown;
    for (const SDrivingInterval& interval : schedule)
        shown += (shown.empty() ? "" : ", ") + Show(interval.start) + " - " + Show(interval.end);
    return shown;
}
STripPlanSettings WithWindows(std::vector<STimeWindow> hours) {
    STripPlanSettings settings;
    for (const STimeWindow& window : hours)
        settings.windows.push_back({window.from * kHour, window.to * kHour});
    return settings;
}

// A start outside the hours is driven at once, not put off: with hours from 9 to 17, leaving at
// 8:00 gives a first span from 8:00 to 12:00. Such a trip of ten hours takes two spans of four
// hours, half an hour up to the close and 1:30 the next morning.
TEST(DrivingSchedule, KeepsToHoursAndBreaks) {
    STripPlanSettings noBreaks = WithWindows({{9, 17}});
    noBreaks.hasBreaks = false;
    STripPlanSettings allowance = WithWindows({{9, 17}});
    // Half an hour is left after the first span of four hours. As that is within the allowance,
    // the trip ends at 12:30 without a rest.
    allowance.finishAllowance = kHour;
    STripPlanSettings endless = WithWindows({{9, 17}});
    // Negative lengths must act like breaks that are switched off, so the expected text is that of
    // noBreaks.
    endless.drivingSpan = endless.breakLength = -1;
    // Equal ends mean the whole day. Intervals still split at midnight, but no time passes there,
    // so the span goes on: 20:15 to 0:00 and 0:00 to 0:15 make four hours before the next rest.
    STripPlanSettings always = WithWindows({{0, 0}});
    always.breakLength = 0.75 * kHour;
    // This night of 30 minutes is shorter than the rest of 45, so it does not start a new span:
    // 1.5 hours before it and 2.5 after it add up to four.
    STripPlanSettings shortNight = WithWindows({{0, 23.5}});
    shortNight.breakLength = 0.75 * kHour;
    const struct {
        STripPlanSettings settings;
        double start;  ///< hour of the first day
        double hours;
        const char* expected;
    } kCases[] = {
        {WithWindows({}), 8, 10, "0 8:0 - 0 18:0"},
        {WithWindows({{9, 17}}), 8, 0, "0 8:0 - 0 8:0"},
        {WithWindows({{9, 17}}), 8, 10,
         "0 8:0 - 0 12:0, 0 12:15 - 0 16:15, 0 16:30 - 0 17:0, 1 9:0 - 1 10:30"},
        {WithWindows({{9, 17}}), 8, 8.5, "0 8:0 - 0 12:0, 0 12:15 - 0 16:15, 0 16:30 - 0 17:0"},
        {noBreaks, 8, 10, "0 8:0 - 0 17:0, 1 9:0 - 1 10:0"},
        {endless, 8, 10, "0 8:0 - 0 17:0, 1 9:0 - 1 10:0"},
        {allowance, 8, 4.5, "0 8:0 - 0 12:30"},
        {noBreaks, 18, 1, "0 18:0 - 0 19:0"},
        {WithWindows({{22, 6}}), 23, 8, "0 23:0 - 1 3:0, 1 3:15 - 1 6:0, 1 22:0 - 1 23:15"},
        // A night takes the place of a rest if it is as long.
        {always, 6, 22,
         "0 6:0 - 0 10:0, 0 10:45 - 0 14:45, 0 15:30 - 0 19:30, 0 20:15 - 1 0:0, 1 0:0 - 1 0:15, "
         "1 1:0 - 1 5:0, 1 5:45 - 1 7:45"},
        {always, 19.75, 5, "0 19:45 - 0 23:45, 1 0:30 - 1 1:30"},
        {shortNight, 22, 5, "0 22:0 - 0 23:30, 1 0:0 - 1 2:30, 1 3:15 - 1 4:15"},
        {shortNight, 19, 5, "0 19:0 - 0 23:0, 1 0:0 - 1 1:0"},
        {WithWindows({{24 * 45000 + 9, 24 * 45000 + 10}}), 9, 2, "0 9:0 - 0 10:0, 1 9:0 - 1 10:0"},
    };
    for (const auto& test : kCases) {
        const CETACalcFactoryI factory(test.settings, 0);
        EXPECT_EQ(Show(factory.ScheduleDriving(kDay + test.start * kHour, 0,
                                               static_cast<float>(test.hours) * kHourSeconds)),
                  test.expected);
    }
}

// A stay uses up working time and counts towards the span: an hour from 10:00 leaves three hours
// of driving before the rest at 14:00. What does not fit before the close moves on, so 18 hours
// from 16:00 take one, eight, eight and one hour and end at 10:00 on day 3. An arrival after the
// close counts straight through to the next one, which is 21 hours from 20:00.
TEST(DrivingSchedule, TakesStaysForWork) {
    STripPlanSettings allowance = WithWindows({{9, 17}});
    // The allowance covers the stay and the drive together. With 15 minutes to drive, work ends at
    // 17:45, within an hour of the close; with a full hour it would end at 18:30, so the stay is
    // split at 17:00 instead.
    allowance.finishAllowance = kHour;
    const struct {
        STripPlanSettings settings;
        double arrival;  ///< hour of the first day
        double stay;     ///< in hours
        double drive;
        const char* expected;
    } kCases[] = {
        {WithWindows({}), 20, 10, 1, "1 6:0 - 1 7:0"},
        {WithWindows({{9, 17}}), 10, 1, 4, "0 11:0 - 0 14:0, 0 14:15 - 0 15:15"},
        {WithWindows({{9, 17}}), 16.5, 1, 4, "1 9:30 - 1 13:0, 1 13:15 - 1 13:45"},
        {WithWindows({{9, 17}}), 16, 1, 1, "1 9:0 - 1 10:0"},
        {WithWindows({{9, 17}}), 16, 1, 0, "1 9:0 - 1 9:0"},
        {WithWindows({{9, 17}}), 16, 18, 1, "3 10:0 - 3 11:0"},
        {WithWindows({{9, 17}}), 20, 14, 1, "1 10:0 - 1 11:0"},
        {WithWindows({{9, 17}}), 20, 22, 1, "2 10:0 - 2 11:0"},
        {WithWindows({{22, 6}}), 29, 2, 1, "1 23:0 - 2 0:0"},
        {WithWindows({{8, 8}}), 20, 14, 1, "1 10:0 - 1 11:0"},
        {WithWindows({{9, 12}, {13, 17}}), 11.5, 1, 1, "0 13:30 - 0 14:30"},
        {allowance, 16.5, 1, 0.25, "0 17:30 - 0 17:45"},
        {allowance, 16.5, 1, 0, "0 17:30 - 0 17:30"},
        {allowance, 16.5, 1, 1, "1 9:30 - 1 10:30"},
        // There is no rest in a stay or right after it.
        {WithWindows({{9, 17}}), 9, 3.5, 1, "0 12:30 - 0 13:0, 0 13:15 - 0 13:45"},
        {WithWindows({{7, 17}}), 7, 4, 5, "0 11:0 - 0 15:0, 0 15:15 - 0 16:15"},
    };
    for (const auto& [settings, arrival, stay, drive, expected] : kCases)
        EXPECT_EQ(Show(CETACalcFactoryI(settings, 0)
                           .ScheduleDriving(kDay + arrival * kHour, static_cast<float>(stay) * kHourSeconds,
                                            static_cast<float>(drive) * kHourSeconds)),
                  expected)
            << arrival << ", " << stay << ", " << drive;
}

// A later window loses the part that an earlier one covers: {8, 12} and {10, 14} become 8 to 12
// and 12 to 14, while {9, 10} vanishes within {8, 12}.
TEST(DrivingSchedule, CutsWindowsThatOverlap) {
    const struct {
        std::vector<STimeWindow> hours;
        const char* expected;  ///< of 30 hours from 8:00 on, without breaks
    } kCases[] = {
        {{{8, 12}, {10, 14}}, "0 8:0 - 0 12:0, 0 12:0 - 0 14:0, 1 8:0 - 1 12:0"},
        {{{8, 12}, {9, 10}}, "0 8:0 - 0 12:0, 1 8:0 - 1 12:0, 2 8:0 - 2 10:0"},
        {{{8, 14}, {9, 10}, {9.5, 13}}, "0 8:0 - 0 14:0, 1 8:0 - 1 12:0"},
        {{{0, 0}, {9, 17}}, "0 8:0 - 0 18:0"},
        {{{20, 23}, {22, 6}}, "0 8:0 - 0 18:0"},
    };
    for (const auto& test : kCases) {
        STripPlanSettings settings = WithWindows(test.hours);
        settings.hasBreaks = false;
        const DrivingSchedule schedule =
            CETACalcFactoryI(settings, 0).ScheduleDriving(kDay + 8 * kHour, 0, 10 * kHourSeconds);
        EXPECT_EQ(Show(schedule), test.expected);
        // Cut windows touch, as at 12:00 in the first case, so equal times are allowed here.
        for (size_t i = 1; i < schedule.size(); ++i)
            EXPECT_GE(schedule[i].start, schedule[i - 1].end);
    }
}

TEST(DrivingSchedule, TellsTheClockTimeOfEachMoment) {
    constexpr double kShift = 2 * kHour;
    const double start = kDay + 8 * kHour;
    const DrivingSchedule schedule =
        CETACalcFactoryI(WithWindows({{9, 17}}), 0).ScheduleDriving(start, 0, 10 * kHourSeconds);
    const CETACalculatorI forward(schedule, Direction::fromStart);
    const CETACalculatorI backward(schedule, Direction::fromEnd);
    EXPECT_EQ(Show(forward.TimeAt(0)), "0 8:0");
    // The end of a span belongs to the driving before the rest, hence 12:00 and not 12:15.
    EXPECT_EQ(Show(forward.TimeAt(4 * kHourSeconds)), "0 12:0");
    EXPECT_EQ(Show(forward.TimeAt(5 * kHourSeconds)), "0 13:15");
    // The schedule holds ten hours. Beyond them time simply runs on, an hour past 10:30 here and
    // an hour before 8:00 when counted from the end.
    EXPECT_EQ(Show(forward.TimeAt(11 * kHourSeconds)), "1 11:30");
    EXPECT_EQ(Show(backward.TimeAt(0)), "1 10:30");
    EXPECT_EQ(Show(backward.TimeAt(2 * kHourSeconds)), "0 16:30");
    EXPECT_EQ(Show(backward.TimeAt(11 * kHourSeconds)), "0 7:0");

    // Two hours east of Greenwich, the hours end at 15:00.
    const CETACalcFactoryI east(WithWindows({{9, 17}}), kShift);
    EXPECT_EQ(Show(east.ScheduleDriving(kDay + 14.5 * kHour, 0, kHourSeconds)),
              "0 14:30 - 0 15:0, 1 7:0 - 1 7:30");

    const DrivingSchedule plain = CETACalcFactoryI({}, 0).ScheduleDriving(start, 0, kHourSeconds);
    EXPECT_EQ(Show(CETACalculatorI(plain, Direction::fromStart).TimeAt(60)), "0 8:1");
    EXPECT_EQ(Show(CETACalculatorI(plain, Direction::fromEnd).TimeAt(60)), "0 8:59");
}

// Unlike ScheduleDriving, FindWorkingTime puts off a moment outside the hours to the next opening.
// The close counts as outside, so 17:00 leads to 9:00 the next day.
TEST(DrivingSchedule, GoesOnWithinTheHours) {
    const struct {
        std::vector<STimeWindow> hours;
        double arrival;
        const char* departure;
    } kCases[] = {
        {{{9, 17}}, 16, "0 16:0"},
        {{{9, 17}}, 8, "0 9:0"},
        {{{9, 17}}, 17, "1 9:0"},
        {{{9, 17}}, 23.5, "1 9:0"},
        {{{22, 6}}, 6.5, "0 22:0"},
        {{{22, 6}}, 23, "0 23:0"},
        {{{22, 24}}, 24, "1 22:0"},
        {{{8, 8}}, 7.5, "0 7:30"},
        {{{9, 12}, {13, 17}}, 12.5, "0 13:0"},
        {{{9, 12}, {13, 17}}, 17.5, "1 9:0"},
        {{}, 3, "0 3:0"},
    };
    for (const auto& test : kCases)
        EXPECT_EQ(
            Show(CETACalcFactoryI(WithWindows(test.hours), 0).FindWorkingTime(kDay + test.arrival * kHour)),
            test.departure)
            << test.arrival;
}

TEST(DrivingSchedule, TakesNoRestForTheEndOfTheDay) {
    // After the first span, the rest and another span last exactly as long as the day.
    for (int day = 40000; day < 40400; ++day) {
        STripPlanSettings settings = WithWindows({{9, 17}});
        // Spans of 3:45 end at 12:45 and 16:45. A second rest would end at 17:00, just as the day
        // does, so driving goes on to the close and leaves 15 minutes for the next morning. Sums
        // of day fractions round differently from day to day, which is why many days are tried.
        settings.drivingSpan = 225.0 / 1440;
        const DrivingSchedule schedule =
            CETACalcFactoryI(settings, 0).ScheduleDriving(day + 9 * kHour, 0, 8 * kHourSeconds);
        ASSERT_EQ(schedule.size(), 3u) << day;
        EXPECT_NEAR(schedule[1].end, day + 17 * kHour, 1e-9) << day;
    }
}

// Near 1e17 neighbouring doubles are 16 days apart, so adding an hour changes nothing, and a loop
// that steps from window to window would not advance.
TEST(DrivingSchedule, EndsForAnyNumbers) {
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    const CETACalcFactoryI factory(WithWindows({{9, 17}}), 0);
    for (const double start :
         {-1e17, -1e6, -657434.0, 0.0, 2958465.9, 3e6, 1e17, 1e300, kInfinity, std::nan("")})
        for (const double seconds : {0.0, 1e5, 1e9, 1e30, kInfinity, std::nan("")}) {
            const auto driven = static_cast<float>(seconds);
            // At 7.75 hours a day, 1e9 seconds fill about 36,000 days with two intervals each,
            // well below this bound. Written out in full, 1e30 seconds would exceed it.
            EXPECT_LT(factory.ScheduleDriving(start, 0, driven).size(), 1e6) << start << " " << seconds;
            const double next = factory.FindWorkingTime(start);
            EXPECT_TRUE(next >= start || std::isnan(start)) << start;
        }
}

}  // namespace
