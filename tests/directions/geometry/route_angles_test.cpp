#include "directions/geometry/route_angles.h"

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"
#include "directions/geometry/line.h"

namespace {

TEST(Line, CutsBetweenFractions) {
    const CPrjDistance plane;
    const CDirShapeI line{{0, 0}, {1, 0}, {1, 1}};
    const struct {
        double from;
        double to;
        CDirShapeI part;
    } cases[]{
        {0, 1, line},
        {0.25, 0.75, {{0.5, 0}, {1, 0}, {1, 0.5}}},
        {0.5, 1, {{1, 0}, {1, 1}}},
        {0, 0.5, {{0, 0}, {1, 0}}},
        {0.25, 0.25, {{0.5, 0}, {0.5, 0}}},
    };
    for (const auto& [from, to, part] : cases)
        EXPECT_EQ(CutLine(line, from, to, plane), part) << from << " to " << to;
    EXPECT_EQ(GetPointAt(line, 0.75, plane), (SGeoPoint{1, 0.5}));
}

TEST(RouteAngles, MeasureTurnsClockwise) {
    EXPECT_EQ(ComputeAzimuth({0, 0}, {1, 0}), 90);
    EXPECT_EQ(ComputeAzimuth({0, 0}, {-1, 0}), 270);
    EXPECT_FALSE(ComputeAzimuth({1, 1}, {1, 1}));
    EXPECT_NEAR(*ComputeTurnAngle({0, 0}, {0, 1}, {1, 1}), 90, 1e-9);
    EXPECT_NEAR(*ComputeTurnAngle({0, 0}, {0, 1}, {-1, 1}), 270, 1e-9);
    EXPECT_EQ(ComputeTurnAngle({0, 0}, {0, 1}, {0, 2}), 0);
    EXPECT_EQ(ComputeTurnAngle({0, 0}, {0, 1}, {0, 0}), 180);
}

TEST(RouteAngles, LookBeyondShortSegments) {
    // The street turned into begins with two metres straight on.
    constexpr double kMetre = kMilesPerMeter;
    bench::DrawnNetwork town({{'A', {-1, 0}}, {'B', {0, 0}}, {'C', {2 * kMetre, 0}}, {'D', {2 * kMetre, -1}}},
                             {{"AB"}, {"BC"}, {"CD"}});
    const CPathI& path = town.Drive("AB BC CD");
    const SRouteRange route{{}, {path.GetElementCount() - 1, 1.0}};
    const uint32_t shape = town.FindAttribute(u"SHAPE").value();
    const auto points = GetShapePointAtPosition(town, shape, route, {1, 0.0}, 5 * kMetre);
    ASSERT_TRUE(points);
    EXPECT_NEAR(points->before.x, -5 * kMetre, 1e-9);
    EXPECT_NEAR(points->after.x, 2 * kMetre, 1e-9);
    EXPECT_NEAR(points->after.y, -3 * kMetre, 0.01 * kMetre);
    EXPECT_FALSE(GetShapePointAtPosition(town, shape, route, {0, 0.0}, 5 * kMetre)) << "nothing lies before";
    EXPECT_TRUE(GetPointAhead(town, shape, route, {0, 0.0}));
}

}  // namespace
