/*
 * Checks that a flag moved some miles along a street goes on through junctions where only one
 * other street continues, and stops at a branch, at a dead end or back where it began. A table of
 * moves in one small town drives most checks, comparing street, percent, side, heading and map
 * point of what StepFlag returns. Percent counts in the direction in which a street is drawn, so
 * it falls when the flag moves against it.
 */
#include "routing/places/flag_stepper.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "routing/places/street_town.h"

namespace {

TEST(FlagStepper, FollowsTheRoadUntilItBranches) {
    // Street 1 is one-way, but somebody may be on the way there against it.
    //
    //     2 -- 1 -> 1
    //     |         |
    //     2         0
    //     |         |
    //     3 -- 3 -- 0 -- 4 -- 4
    constexpr double kCell = 1.0 / 128;
    StreetTown town(writer::NumberNetwork(
        {.junctions =
             {{10, 50}, {10, 50 + kCell}, {10 - kCell, 50 + kCell}, {10 - kCell, 50}, {10 + kCell, 50}},
         .streets = {{0, 1}, {.from = 2, .to = 1, .isOneWay = true}, {2, 3}, {3, 0}, {0, 4}}},
        writer::kNineLayout));
    const double upright = town.Map().GetLength(0);
    // GetLength takes an edge, and each street has two, so edge 2 belongs to street 1, the
    // horizontal one. A quarter of it past the corner ends at 75 percent, because the flag enters
    // street 1 from its drawn end.
    const double across = town.Map().GetLength(2);
    constexpr auto kAlong = StreetSide::right;
    constexpr auto kAgainst = StreetSide::left;
    struct Place {
        uint32_t record;
        float percent;
        StreetSide side;
        double heading = 0;
    };
    const struct {
        const char* what;
        Place from;
        double miles;
        Place to;
    } cases[] = {
        {"along a street", {0, 20, kAlong}, upright / 10, {0, 30, kAlong, 0}},
        {"against it", {0, 20, kAgainst}, upright / 10, {0, 10, kAgainst, 180}},
        {"round a corner", {0, 90, kAlong}, upright / 10 + across / 4, {1, 75, kAgainst, 270}},
        {"round two corners", {0, 100, kAlong}, across + upright / 4, {2, 25, kAlong, 180}},
        {"up to a branch", {0, 50, kAgainst}, 1, {0, 0, kAgainst, 180}},
        {"round to where it began", {0, 50, kAlong}, 1e9, {3, 100, kAlong, 90}},
        {"to a dead end", {4, 50, kAlong}, 1, {4, 100, kAlong, 90}},
    };
    for (const auto& [what, from, miles, to] : cases) {
        const CRtFlag flag =
            StepFlag({.record = from.record, .percent = from.percent, .side = from.side}, miles, town.Map());
        EXPECT_EQ(flag.record, to.record) << what;
        EXPECT_NEAR(flag.percent, to.percent, 0.01) << what;
        EXPECT_EQ(flag.side, to.side) << what;
        EXPECT_NEAR(flag.heading.value(), to.heading, 1e-9) << what;
        const std::vector<SGeoPoint> line = town.LineOf(to.record);
        EXPECT_NEAR(flag.point.x, std::lerp(line[0].x, line[1].x, to.percent / 100), 1e-6) << what;
        EXPECT_NEAR(flag.point.y, std::lerp(line[0].y, line[1].y, to.percent / 100), 1e-6) << what;
    }
    for (const double miles : {-1.0, std::nan(""), std::numeric_limits<double>::infinity()})
        EXPECT_THROW(StepFlag({.side = kAlong}, miles, town.Map()), CException) << miles;
}

// No junction here branches, so only coming round can end the walk. The streets are all drawn the
// same way round, so its end reads 100 percent.
TEST(FlagStepper, StopsOnARingRoad) {
    StreetTown town(writer::NumberNetwork(
        {.junctions = {{10, 50}, {10.01, 50}, {10, 50.01}}, .streets = {{0, 1}, {1, 2}, {2, 0}}},
        writer::kNineLayout));
    EXPECT_EQ(StepFlag({.side = StreetSide::right}, 1e9, town.Map()).percent, 100);
}

}  // namespace
