#include "directions/times/trip_plan.h"

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"

namespace {

constexpr double kHour = 1.0 / 24;

/// Four streets of an hour each, with a stop in the middle of the way.
class TripPlan : public testing::Test {
protected:
    /// The hours at which the elements begin, counted from midnight before the start, as the router planned
    /// them.
    CTripPlan Plan(std::vector<double> hours, const STripPlanSettings& settings, double stayHours = 0) {
        town_.Drive("AB BC / CD DE");
        CPathI& path = town_.GetPath();
        for (size_t i = 0; i < hours.size(); ++i)
            path.elements[i].time = kDay + hours[i] * kHour;
        if (!hours.empty()) path.stops[0].fixedTime = kDay + hours[0] * kHour;
        path.stops[1].staySeconds = stayHours * 3600;
        return PlanTrip(path, town_, settings);
    }
    static double GetHour(const std::optional<STripTime>& time) {
        return time ? (time->time - kDay) * 24 : -1;
    }

    static constexpr double kDay = 45000;
    bench::DrawnNetwork town_{
        {{'A', {0, 0}}, {'B', {60, 0}}, {'C', {120, 0}}, {'D', {180, 0}}, {'E', {240, 0}}},
        {{"AB"}, {"BC"}, {"CD"}, {"DE"}}};
};

TEST_F(TripPlan, FollowsTheRouteWithItsStays) {
    const CTripPlan plan = Plan({8, 9, 10.5, 11.5}, {}, 0.5);
    EXPECT_TRUE(plan.hasStartTime);
    EXPECT_TRUE(plan.restBreaks.empty());
    EXPECT_NEAR(GetHour(plan.GetArrivalAt({2, 0.0})), 10, 1e-6);
    EXPECT_NEAR(GetHour(plan.GetDepartureAt({1, 1.0})), 10.5, 1e-6);
    EXPECT_NEAR(GetHour(plan.GetArrivalAt({3, 0.5})), 12, 1e-6);
    ASSERT_EQ(plan.stops.size(), 3u);
    EXPECT_NEAR(GetHour(plan.stops[1].arrival), 10, 1e-6);
    EXPECT_NEAR(plan.GetTripSummary().elapsed * 24, 4.5, 1e-6);
}

TEST_F(TripPlan, TellsDaysFromBreaks) {
    const STripPlanSettings settings{.windows = {{8 * kHour, 18 * kHour}}};
    CTripPlan plan = Plan({8, 9.25, 10.25, 11.25}, settings);
    ASSERT_EQ(plan.restBreaks.size(), 1u);
    EXPECT_EQ(plan.restBreaks[0].element, 1u);
    EXPECT_TRUE(plan.dayBreaks.empty());

    plan = Plan({16, 17, 32, 33}, settings);
    ASSERT_EQ(plan.dayBreaks.size(), 1u);
    EXPECT_EQ(plan.dayBreaks[0].element, 2u);
    EXPECT_NEAR(plan.GetTravelTime() * 24, 2, 1e-6);

    plan = Plan({17.5, 32, 33, 34}, settings);
    EXPECT_EQ(plan.dayBreaks.size(), 1u) << "just before the window closes";

    const STripPlanSettings nights{.windows = {{22 * kHour, 6 * kHour}}};
    plan = Plan({25, 26, 46, 47}, nights);
    EXPECT_EQ(plan.dayBreaks.size(), 1u) << "past midnight in a night window";
    EXPECT_TRUE(plan.restBreaks.empty());

    plan = Plan({8, 9, 58, 59}, settings, 48);
    EXPECT_EQ(plan.dayBreaks.size(), 1u) << "a stay over several days ends one";
}

TEST_F(TripPlan, StartsAtNineWithoutATime) {
    const CTripPlan plan = Plan({}, {});
    EXPECT_FALSE(plan.hasStartTime);
    const double start = plan.stops[0].arrival.time;
    EXPECT_EQ(start - std::floor(start), 0.375);
}

}  // namespace
