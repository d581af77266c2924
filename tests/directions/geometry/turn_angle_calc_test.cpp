/*
 * Checks that the angles stored for a street are added to a turn and kept within 360 degrees.
 */
#include "directions/geometry/turn_angle_calc.h"

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"

namespace {

TEST(TurnAngleCalc, AddsUpTurnsAndBends) {
    bench::DrawnNetwork town({{'A', {0, 0}}, {'B', {1, 0}}},
                             {{"AB", u"", {{u"TURNANGLE", 20}, {u"CURVE_ANGLE", -12.7}}}});
    town.Drive("AB");
    const CTurnAngleCalc turns(town);
    // The fraction is cut off, not rounded: 350 + 20 - 12 = 358.
    EXPECT_EQ(turns.AccumulateTurn(350, 0), 358) << "bends count in whole degrees";
    EXPECT_EQ(turns.AccumulateTurn(355, 0), 3);
    EXPECT_EQ(turns.GetCurveAngle(0), -12.7);
}

}  // namespace
