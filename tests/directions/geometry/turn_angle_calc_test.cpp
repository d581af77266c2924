#include "directions/geometry/turn_angle_calc.h"

#include <limits>

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"

namespace {

TEST(TurnAngleCalc, BringsAnglesIntoOneTurn) {
    EXPECT_EQ(NormalizeAngle(-30.0), 330.0);
    EXPECT_EQ(NormalizeAngle(720.0), 0.0);
    EXPECT_EQ(NormalizeAngle(-1e-15), 0.0) << "not 360";
    EXPECT_LT(NormalizeAngle(1e30), 360.0);
    EXPECT_EQ(NormalizeAngle(std::numeric_limits<double>::infinity()), 0.0);
}

TEST(TurnAngleCalc, AddsUpTurnsAndBends) {
    bench::DrawnNetwork town({{'A', {0, 0}}, {'B', {1, 0}}},
                             {{"AB", u"", {{u"TURNANGLE", 20}, {u"CURVE_ANGLE", -12.7}}}});
    town.Drive("AB");
    const CTurnAngleCalc turns(town);
    EXPECT_EQ(turns.AccumulateTurn(350, 0), 358) << "bends count in whole degrees";
    EXPECT_EQ(turns.AccumulateTurn(355, 0), 3);
}

}  // namespace
