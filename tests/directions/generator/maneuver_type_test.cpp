/*
 * Checks how a maneuver's code, its angles and the roads around it become the type that hosts are
 * told. The first test varies codes and angles on an empty network, so that no road has a say. The
 * second keeps the angle at 30 degrees and varies the road groups at both ends of a ramp.
 */
#include "directions/generator/maneuver_type.h"

#include <limits>

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"

namespace {

using enum ManeuverType;

TEST(ManeuverType, FollowsTheAnglesOfTurns) {
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    const struct {
        ManeuverCode maneuver;
        double turn;
        double second;
        ManeuverType type;
    } cases[] = {
        {ManeuverCode::turn, 15, 0, straight},           {ManeuverCode::turn, 15.1, 0, bearRight},
        {ManeuverCode::turn, 90, 0, turnRight},          {ManeuverCode::turn, 110.1, 0, sharpRight},
        {ManeuverCode::turn, 180.000000001, 0, uTurn},   {ManeuverCode::turn, 249, 0, sharpLeft},
        {ManeuverCode::turn, -90, 0, turnLeft},          {ManeuverCode::turn, 344.9, 0, bearLeft},
        {ManeuverCode::turn, 345, 0, straight},          {ManeuverCode::turn, kInfinity, 0, unknown},
        {ManeuverCode::complex, 90, 270, turnRightLeft}, {ManeuverCode::complex, 270, 90, turnLeftRight},
        {ManeuverCode::complex, 270, 200, turnLeftLeft}, {ManeuverCode::complex, 16, 110, turnRightRight},
        {ManeuverCode::complex, 90, 0, unknown},         {ManeuverCode::arrival, 90, 0, stop},
    };
    const bench::DrawnNetwork town({}, {});
    for (const auto& [maneuver, turn, second, type] : cases)
        EXPECT_EQ(GetManeuverType({.maneuver = maneuver}, turn, second, {}, CRoadGroupHlp(town)), type)
            << turn << ", " << second;
}

TEST(ManeuverType, TellsRampsByTheRoadsThatTheyConnect) {
    constexpr int kRamp = 0;
    constexpr int kHighway = 2;
    constexpr int kStreet = 3;
    const struct {
        int before;
        int after;
        ManeuverType type;
    } cases[] = {
        {kHighway, kHighway, highwayChange},
        {kHighway, kStreet, highwayExit},
        {kStreet, kHighway, highwayMerge},
        {kStreet, kStreet, bearRight},
    };
    // The ramp consists of two streets, BC and CD, so the road that it leads to is found only by
    // looking past the second one to DE. Between two ordinary streets the angle decides, and 30
    // degrees bear right.
    for (const auto& [before, after, type] : cases) {
        bench::DrawnNetwork town({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}, {'D', {3, 0}}, {'E', {4, 0}}},
                                 {{"AB", u"", {{u"ROADGROUP", before}}},
                                  {"BC", u"", {{u"ROADGROUP", kRamp}}},
                                  {"CD", u"", {{u"ROADGROUP", kRamp}}},
                                  {"DE", u"", {{u"ROADGROUP", after}}}});
        const CPathI& path = town.Drive("AB BC CD DE");
        const CRouteItemI ramp{.position = {1, 0.0}, .maneuver = ManeuverCode::ramp};
        EXPECT_EQ(GetManeuverType(ramp, 30, 0, path, CRoadGroupHlp(town)), type) << before << ", " << after;
    }
}

}  // namespace
