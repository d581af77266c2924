/*
 * Checks how a route with planned times becomes a trip plan: when stops are reached, which gaps
 * are rests, which ones end a day, and whether the trip is told in days. The fixture drives
 * through a town of four streets, writes the planned beginnings and the stays into the path and
 * hands it to PlanTrip. What the plan has to explain are the gaps between the end of one street,
 * with any stay there, and the beginning of the next. Hours count on from one midnight, so 32 is
 * 8:00 on the next day.
 */
#include "directions/times/trip_plan.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"

namespace {

constexpr double kHour = 1.0 / 24;

/// Four streets of an hour each, with a stop in the middle of the way.
class TripPlan : public testing::Test {
protected:
    /// The hours at which the elements begin, counted from midnight before the start, as the router planned
    /// them.
    CTripPlan Plan(const std::vector<double>& hours, const STripPlanSettings& settings, double stayHours = 0,
                   double hoursAtStart = 0) {
        town_.Drive("AB BC / CD DE");
        CPathI& path = town_.GetPath();
        // There may be at most four hours, one for each street. Without any, the times stay as the
        // drive left them.
        for (size_t i = 0; i < hours.size(); ++i)
            path.elements[i].time = kDay + hours[i] * kHour;
        // The fixed time is the arrival at the first stop, so a stay there moves it back: streets
        // from 20:00 after a stay of 11 hours mean a start at 9:00.
        if (!hours.empty()) path.stops[0].fixedTime = kDay + (hours[0] - hoursAtStart) * kHour;
        path.stops[0].staySeconds = hoursAtStart * 3600;
        path.stops[1].staySeconds = stayHours * 3600;
        // The last stop gets the same stay, which comes after the last arrival and so moves no
        // street.
        path.stops[2].staySeconds = stayHours * 3600;
        return PlanTrip(path, town_, settings);
    }
    // Turns a time back into the hours that Plan takes.
    static double GetHour(const STripTime& time) { return (time.time - kDay) * 24; }

    /// The numbers of elements that begin at places.
    static std::string Describe(const std::vector<SPathPosition>& places) {
        // Breaks at the same place are each written, so two nights before element 2 give "2 2".
        std::string text;
        for (const SPathPosition& place : places)
            text += (text.empty() ? "" : " ") + std::to_string(place.element);
        return text;
    }

    // A whole number of days, and therefore a midnight.
    static constexpr double kDay = 45000;
    bench::DrawnNetwork town_{
        {{'A', {0, 0}}, {'B', {60, 0}}, {'C', {120, 0}}, {'D', {180, 0}}, {'E', {240, 0}}},
        {{"AB"}, {"BC"}, {"CD"}, {"DE"}}};
};

TEST_F(TripPlan, FollowsTheRouteWithItsStays) {
    const CTripPlan plan = Plan({8, 9, 10.5, 11.5}, {}, 0.5);
    EXPECT_TRUE(plan.hasStartTime);
    EXPECT_TRUE(plan.restBreaks.empty());
    // The beginning of element 2 and the end of element 1 are the same stop, reached at 10 and
    // left after the half hour there.
    EXPECT_NEAR(GetHour(plan.GetArrivalAt({2, 0.0})), 10, 1e-6);
    EXPECT_NEAR(GetHour(plan.GetDepartureAt({1, 1.0})), 10.5, 1e-6);
    EXPECT_NEAR(GetHour(plan.GetArrivalAt({3, 0.5})), 12, 1e-6);
    ASSERT_EQ(plan.stops.size(), 3u);
    EXPECT_NEAR(GetHour(plan.stops[1].arrival), 10, 1e-6);
    // Four hours of driving and half an hour at each of the last two stops.
    EXPECT_NEAR(plan.GetTripSummary().elapsed * 24, 5, 1e-6);
}

// In "a rest" the first street ends at 9 and the next begins at 9.25, within the window, so a rest
// lies before element 1. In "a night at the stop" the drive pauses from 18 to 32, from closing to
// opening time, which ends a day.
TEST_F(TripPlan, TellsDaysFromBreaks) {
    const STripPlanSettings days{.windows = {{8 * kHour, 18 * kHour}}};
    // The end lies before the beginning, so this window runs over midnight.
    const STripPlanSettings nights{.windows = {{22 * kHour, 6 * kHour}}};
    // Leaves a night of 15 minutes. In its case the gap from 23.75 to 24 is that night, and the
    // equally long one from 25 to 25.25 is a rest.
    const STripPlanSettings shortNight{.windows = {{0, 23.75 * kHour}}};
    // A window that ends where it begins is open around the clock. Midnight can still give a day
    // break there, even in a trip that is not told in days.
    const STripPlanSettings always{.windows = {{0, 0}}};
    const STripPlanSettings fromTwenty{.windows = {{20 * kHour, 20 * kHour}}};
    const STripPlanSettings sixMinutes{.windows = {{0, 23.9 * kHour}}};
    const STripPlanSettings twice{.windows = {{8 * kHour, 12 * kHour}, {13 * kHour, 18 * kHour}}};
    const STripPlanSettings overtime{.finishAllowance = 3 * kHour, .windows = days.windows};
    const STripPlanSettings lastHours{.finishAllowance = 3 * kHour, .windows = always.windows};
    const struct {
        const char* name;
        // The reference binds to the settings above. The last case writes {} instead, a temporary
        // that lives as long as the table because braces initialize it.
        const STripPlanSettings& settings;
        std::vector<double> hours;
        double stayAtStart;
        // In "a stay of two nights" the 20 hours from 10:00 on take 8 until closing time, 10 on
        // the second day and 2 on the third. So the drive goes on at 58, and both nights fall
        // before element 2.
        double stay;
        const char* dayEnds;  ///< the elements before which they are
        const char* rests;
        double end;
        // With a window around the clock, "almost a day" lasts from 2.01 to 26 and is not told in
        // days, while "a day" lasts from 2 to 26 and is. A stay at the last stop does not count:
        // 22.2 to 38.2 makes 16 hours, although 12 more follow.
        bool isToldInDays = true;
    } cases[] = {
        {"one day", days, {8, 9, 10, 11}, 0, 0, "", "", 12},
        {"a rest", days, {8, 9.25, 10.25, 11.25}, 0, 0, "", "1", 12.25},
        {"a rest at the stop", days, {8, 9, 10.75, 11.75}, 0, 0.5, "", "2", 12.75},
        {"a night at the stop", days, {16, 17, 32, 33}, 0, 0, "2", "", 34},
        {"a night after a stay", days, {15, 16, 32, 33}, 0, 1, "2", "", 34},
        {"a night and a rest", days, {17, 32, 33, 34.25}, 0, 0, "1", "3", 35.25},
        {"before the window", days, {6, 7, 8, 9}, 0, 0, "", "", 10},
        {"just before it closes", days, {17.5, 32, 33, 34}, 0, 0, "1", "", 35},
        {"after it", days, {20, 21, 22, 23}, 0, 0, "", "", 24},
        {"after it, by a stay at the start", days, {20, 21, 22, 23}, 11, 0, "", "", 24},
        {"a stay of two nights", days, {8, 9, 58, 59}, 0, 20, "2 2", "", 60},
        {"before the hours and on into them", days, {0.5, 1.5, 32, 33}, 0, 15.5, "2", "", 34},
        {"a night as short as a rest", shortNight, {21.75, 22.75, 24, 25.25}, 0, 0, "2", "3", 26.25},
        {"a rest over midnight", always, {21.9, 22.9, 24.15, 25.15}, 0, 0, "2", "2", 26.15},
        {"a drive over midnight", always, {22, 23, 24, 25}, 0, 0, "2", "", 26, false},
        {"a stay over midnight", always, {21.5, 22.5, 24, 25}, 0, 0.5, "2", "", 26},
        {"a stay right after it", always, {22.2, 23.2, 24.7, 25.7}, 0, 0.5, "2", "", 26.7, false},
        {"a stay at the end of the trip", always, {22.2, 23.2, 36.2, 37.2}, 0, 12, "2", "", 38.2, false},
        {"almost a day", always, {22, 23, 24, 25}, 19.99, 0, "2", "", 26, false},
        {"a day", always, {22, 23, 24, 25}, 20, 0, "2", "", 26},
        {"a first day that ends at 20:00", fromTwenty, {6, 7, 32, 33}, 0, 24, "2", "", 34},
        {"the last hours over midnight", lastHours, {22, 23, 24, 25}, 0, 0, "", "", 26, false},
        {"a rest in them", lastHours, {21.9, 22.9, 24.15, 25.15}, 0, 0, "2", "2", 26.15},
        {"a rest over a shorter night", sixMinutes, {21.9, 22.9, 24.15, 25.15}, 0, 0, "2", "2", 26.15},
        {"the last minute of such a night", sixMinutes, {21.98, 22.98, 24, 25}, 0, 0, "2", "", 26},
        {"a stay of two such nights", sixMinutes, {22, 23, 50.2, 51.2}, 0, 26, "2 2", "", 52.2},
        {"a night to the east", days, {15, 16, 31, 32}, 0, 0, "2", "", 33},
        {"a night to the west", days, {17, 18, 33, 34}, 0, 0, "2", "", 35},
        {"a rest in overtime", days, {16, 17, 18.25, 19.25}, 0, 0, "", "2", 20.25},
        {"a rest while the hours begin", days, {5.5, 6.5, 7.5, 8.75}, 0, 0, "", "3", 9.75},
        {"overtime", overtime, {16, 17, 18, 19}, 0, 0, "", "", 20},
        {"a night in spite of overtime", overtime, {16, 17, 32, 33}, 0, 0, "2", "", 34},
        {"past midnight in a night window", nights, {25, 26, 46, 47}, 0, 3, "2", "", 48},
        {"across midnight", nights, {22, 23, 24, 25}, 0, 0, "", "", 26},
        {"in the day between two nights", nights, {12, 13, 14, 15}, 0, 0, "", "", 16},
        {"several windows end at midnight", twice, {16, 17, 32, 33}, 0, 0, "2", "", 34},
        {"no window", {}, {8, 9.25, 10.25, 11.25}, 0, 0, "", "", 12, false},
    };
    for (const auto& [name, settings, hours, stayAtStart, stay, dayEnds, rests, end, isToldInDays] : cases) {
        // Plan takes the stay at the later stops before the one at the start, the other way round
        // from the table.
        const CTripPlan plan = Plan(hours, settings, stay, stayAtStart);
        EXPECT_EQ(Describe(plan.dayBreaks), dayEnds) << name;
        EXPECT_EQ(Describe(plan.restBreaks), rests) << name;
        EXPECT_EQ(plan.isToldInDays, isToldInDays) << name;
        EXPECT_NEAR(GetHour(plan.stops.back().arrival), end, 1e-6) << name;
    }
}

TEST_F(TripPlan, IsNoLongerBehindTheBorderOfATimeZone) {
    const STripPlanSettings always{.windows = {{0, 0}}};
    for (const double hoursAhead : {-2, 2}) {
        for (const double hoursAtStart : {19, 21}) {
            // Called for the path it fills; its plan is dropped, since the shifts are set below
            // and the trip is then planned anew.
            Plan({22, 23, 24 + hoursAhead, 25 + hoursAhead}, always, 0, hoursAtStart);
            for (size_t i = 0; i < 4; ++i)
                town_.GetPath().elements[i].utcShift = i < 2 ? 0 : hoursAhead * kHour;
            const CTripPlan plan = PlanTrip(town_.GetPath(), town_, always);
            EXPECT_NEAR(GetHour(plan.GetArrivalAt({3, 1.0})), 26 + hoursAhead, 1e-6);
            // The streets take 4 hours, so the trips last 23 and 25 hours. The clocks alone would
            // mislead: with 2 hours ahead the shorter one shows 25, and with 2 hours back the
            // longer one shows 23.
            EXPECT_EQ(plan.isToldInDays, hoursAtStart == 21) << hoursAhead;
        }
    }
}

TEST_F(TripPlan, CountsADayForEachNight) {
    const STripPlanSettings days{.windows = {{8 * kHour, 18 * kHour}}};
    const STripPlanSettings always{.windows = {{0, 0}}};
    // By the clock 18 hours pass from 16 to 34. The night makes the first day count as a whole 24
    // hours, and 2 hours of the second day are added.
    EXPECT_NEAR(Plan({16, 17, 32, 33}, days).GetTravelTime() * 24, 24 + 2, 1e-6);
    const CTripPlan plan = Plan({22, 23, 24, 25}, always);
    EXPECT_EQ(Describe(plan.dayBreaks), "2");
    EXPECT_NEAR(plan.GetTravelTime() * 24, 4, 1e-6) << "around the clock";
    const STripPlanSettings sixMinutes{.windows = {{0, 23.9 * kHour}}};
    // From 21.9 to 26.15 by the clock; the night of six minutes adds no day.
    EXPECT_NEAR(Plan({21.9, 22.9, 24.15, 25.15}, sixMinutes).GetTravelTime() * 24, 4.25, 1e-6)
        << "a rest over a shorter night";
}

TEST_F(TripPlan, MakesNoBreaksOfRoundingErrors) {
    constexpr double kSecond = kHour / 3600;
    bench::DrawnNetwork road({{'A', {0, 0}}, {'B', {1, 0}}}, {{"AB", u"", {{u"TIME", 1.0}}}});
    std::string streets;
    for (size_t i = 0; i < 3000; ++i)
        streets += i % 2 == 0 ? "AB " : "BA ";
    road.Drive(streets);
    CPathI& path = road.GetPath();
    // The beginnings lie 1.00005 seconds apart, which over 3000 streets drifts 0.15 seconds away
    // from whole seconds. Such a drift must not pass for a rest.
    for (size_t i = 0; i < path.elements.size(); ++i)
        path.elements[i].time = kDay + 9 * kHour + static_cast<double>(i) * 1.00005 * kSecond;
    path.stops[0].fixedTime = path.elements[0].time;
    EXPECT_EQ(Describe(PlanTrip(path, road, {.windows = {{8 * kHour, 18 * kHour}}}).restBreaks), "");
}

// Planning has to come to an end for times that no longer advance. A start of 1e17 hours is about
// 4.2e15 days, where neighbouring doubles are half a day apart, so an added hour is lost.
TEST_F(TripPlan, EndsForAnyStart) {
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    for (const double start : {-1e17, 1e17, 1e300, kInfinity, std::nan("")})
        EXPECT_EQ(Plan({start, start, start, start}, {.windows = {{8 * kHour, 18 * kHour}}}).stops.size(), 3u)
            << start;
}

TEST_F(TripPlan, KnowsARouteWithoutStreets) {
    town_.Drive("AB");
    CPathI& path = town_.GetPath();
    // With no elements left to carry times, departure and last arrival both follow from the first
    // stop: 8:00 and 1800 seconds.
    path.elements.clear();
    path.stops[0].fixedTime = kDay + 8 * kHour;
    path.stops[0].staySeconds = 1800;
    const CTripPlan plan = PlanTrip(path, town_, {});
    EXPECT_NEAR(GetHour(plan.GetDepartureAt({})), 8.5, 1e-6);
    EXPECT_NEAR(GetHour(plan.stops[1].arrival), 8.5, 1e-6);
}

TEST_F(TripPlan, StartsAtNineWithoutATime) {
    const CTripPlan plan = Plan({}, {});
    EXPECT_FALSE(plan.hasStartTime);
    const double start = plan.stops[0].arrival.time;
    // No day is given, so the fraction alone is compared. 9/24 is 0.375, which a double holds
    // exactly.
    EXPECT_EQ(start - std::floor(start), 0.375);
}

}  // namespace
