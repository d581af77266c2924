/*
 * Checks azimuths, turn angles and the points near a place on a route from which turns are
 * measured. Azimuths run clockwise from north and turns clockwise from straight on, both from 0 up
 * to but not including 360. The first tests take points or angles directly, on a plane or a
 * sphere. The last two drive a drawn network and ask GetShapePointAtPosition for the points some
 * metres before and behind a place, across the borders of streets.
 */
#include "directions/geometry/route_angles.h"

#include <cmath>
#include <limits>
#include <numbers>
#include <random>

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"

namespace {

TEST(RouteAngles, MeasureTurnsClockwise) {
    EXPECT_EQ(ComputeAzimuth({0, 0}, {1, 0}, {}), 90);
    EXPECT_EQ(ComputeAzimuth({0, 0}, {-1, 0}, {}), 270);
    // Two equal points have no direction, which is not the same as 0, north.
    EXPECT_FALSE(ComputeAzimuth({1, 1}, {1, 1}, {}));
    EXPECT_NEAR(*ComputeTurnAngle({{0, 0}, {0, 1}, {1, 1}}, {}), 90, 1e-9);
    EXPECT_NEAR(*ComputeTurnAngle({{0, 0}, {0, 1}, {-1, 1}}, {}), 270, 1e-9);
    EXPECT_EQ(ComputeTurnAngle({{0, 0}, {0, 1}, {0, 2}}, {}), 0);
    EXPECT_EQ(ComputeTurnAngle({{0, 0}, {0, 1}, {0, 0}}, {}), 180);
}

TEST(RouteAngles, BringsAnglesIntoOneTurn) {
    EXPECT_EQ(NormalizeAngle(-30.0), 330.0);
    EXPECT_EQ(NormalizeAngle(720.0), 0.0);
    EXPECT_EQ(NormalizeAngle(0.5), 0.5);
    // Adding 360 to so small a negative number rounds to 360 itself, which has to become 0.
    EXPECT_EQ(NormalizeAngle(-1e-15), 0.0) << "not 360";
    EXPECT_LT(NormalizeAngle(1e30), 360.0);
    EXPECT_EQ(NormalizeAngle(std::numeric_limits<double>::infinity()), 0.0);
}

TEST(RouteAngles, AreThoseOnTheGround) {
    const CPrjDistance globe = CPrjDistance::OnSphere(1.0);
    // A step to the east is half as long there as one to the north.
    EXPECT_NEAR(*ComputeAzimuth({10, 60}, {10.002, 60.001}, globe), 45, 0.01);
    EXPECT_NEAR(*ComputeTurnAngle({{10, 60}, {10.002, 60.001}, {10.004, 60}}, globe), 90, 0.01);
    // On a plane, atan(2) to the left is two steps west for one north. At 60 degrees of latitude
    // the step west shrinks to half, so both are equal and 360 - 45 = 315 remains.
    EXPECT_NEAR(TurnToGround(360 - std::atan(2) * 180 / std::numbers::pi, 60, globe), 315, 1e-9);
    // At a pole all longitudes meet, so the direction itself means little. What counts is that
    // there is a result and that it stays below a whole turn.
    for (const double pole : {90.0, -90.0}) {
        EXPECT_LT(*ComputeAzimuth({10, pole}, {20, pole}, globe), 360);
        EXPECT_LT(*ComputeTurnAngle({{10, pole}, {20, pole}, {20, pole / 2}}, globe), 360);
        EXPECT_LT(TurnToGround(90, pole, globe), 360);
    }
}

TEST(RouteAngles, AreBelowAWholeTurn) {
    // The point lies so little west of north that 360 minus the angle rounds to 360.
    EXPECT_EQ(ComputeAzimuth({0, 0}, {-2e-16, 1}, {}), 0);
    EXPECT_EQ(ComputeTurnAngle({{1, 0}, {0, 0}, {-1, -1e-17}}, {}), 0) << "straight on to the west";
    EXPECT_EQ(ComputeTurnAngle({{1, -1e-17}, {0, 0}, {-1, 0}}, {}), 0);
}

TEST(RouteAngles, TurnBackByHalfATurnWhateverTheRounding) {
    // The first angle looks back along the way come, so leaving at the same angle is turning back.
    // The result has to be exactly 180 on both sides, or noise would decide between left and
    // right.
    for (const double azimuth : {0.1, 33.3, 123.456, 359.9})
        for (const double rounding : {-1e-9, 1e-9})
            EXPECT_EQ(ComputeTurnAngle(azimuth, azimuth + rounding), 180);
    EXPECT_EQ(ComputeTurnAngle({{0, 0}, {1, 3}, {1e-7, 3e-7 + 1e-15}}, {}), 180);
    EXPECT_EQ(ComputeTurnAngle(180, 90.25), 90.25) << "other angles are exact";
}

constexpr double kMetre = kMilesPerMetre;

TEST(RouteAngles, LookBeyondShortSegments) {
    // The street turned into begins with two metres straight on.
    bench::DrawnNetwork town({{'A', {-1, 0}}, {'B', {0, 0}}, {'C', {2 * kMetre, 0}}, {'D', {2 * kMetre, -1}}},
                             {{"AB"}, {"BC"}, {"CD"}});
    const CPathI& path = town.Drive("AB BC CD");
    const SPathSpan route{{}, {path.GetElementCount() - 1, 1.0}};
    const uint32_t shape = town.FindAttribute(u"SHAPE").value();
    // Five metres back from B lie on AB. Five metres ahead use up the two of BC and go on three to
    // the south along CD.
    const auto points = GetShapePointAtPosition(town, shape, route, {1, 0.0}, 5 * kMetre);
    ASSERT_TRUE(points);
    EXPECT_NEAR(points->before.x, -5 * kMetre, 1e-9);
    EXPECT_NEAR(points->after.x, 2 * kMetre, 1e-9);
    EXPECT_NEAR(points->after.y, -3 * kMetre, 0.01 * kMetre);
    EXPECT_FALSE(GetShapePointAtPosition(town, shape, route, {0, 0.0}, 5 * kMetre)) << "nothing lies before";
    // The range begins with the third street, so only about 1e-9 of a mile lies between it and the
    // place, too little for a direction.
    EXPECT_FALSE(GetShapePointAtPosition(town, shape, {{2, 0.0}, {2, 1.0}}, {2, 1e-9}, 5 * kMetre))
        << "nor does a way of some micrometres";
    EXPECT_TRUE(GetPointAhead(town, shape, route, {0, 0.0}));

    // The points ahead are sought only up to the end of the range, which each call below moves.
    const auto isAhead = [&](SPathPosition end, SGeoPoint point) {
        const auto found = GetShapePointAtPosition(town, shape, {{}, end}, {1, 0.0}, 5 * kMetre);
        return found && CPrjDistance().Between(found->after, point).value() < 0.01 * kMetre;
    };
    EXPECT_TRUE(isAhead({2, 0.0}, {2 * kMetre, 0})) << "the range ends at the corner";
    // The street is a mile long, so a metre in miles is also the fraction at which a metre is
    // reached.
    EXPECT_TRUE(isAhead({2, kMetre}, {2 * kMetre, -kMetre})) << "a metre behind it";
    EXPECT_TRUE(isAhead({1, 0.0}, {2 * kMetre, 0})) << "the piece of line at the place always counts";
    // One past the last street means the end of the path, so the range cuts nothing off.
    EXPECT_TRUE(isAhead({3, 0.0}, points->after)) << "at the end of the path";
}

TEST(RouteAngles, AreThoseOfTheNextMetresHoweverRoadsAreCutIntoStreets) {
    /// Lines with more points than drawn streets have.
    class Lines final : public CAttributeEvalI {
    public:
        // The network keeps this object while the test exchanges its lines for each seed, so an
        // element always has the shape of the current road.
        const CDirShapeI* GetShape(uint32_t element) override { return &lines.at(element); }
        std::vector<CDirShapeI> lines{};
    };
    const auto values = std::make_shared<Lines>();
    bench::DrawnNetwork town({{'A', {0, 0}}, {'B', {1, 0}}}, {{"AB"}});
    // At least as many streets as a road is cut into.
    town.Drive("AB AB AB AB AB AB AB AB AB AB AB AB AB AB AB AB AB AB AB AB");
    town.GetAttributes().Add(u"LINE", AttributeType::shape, values);
    const uint32_t shape = town.FindAttribute(u"LINE").value();
    for (uint32_t seed = 0; seed < 1000; ++seed) {
        // Eight metres east to a corner and eight south, with other bends at their far ends.
        std::mt19937 random(seed);
        // Steps of one to four metres mean that five metres always span more than one piece of
        // line.
        const auto step = [&random] { return std::uniform_real_distribution(1.0, 4.0)(random) * kMetre; };
        CDirShapeI road{{-8 * kMetre, 1}};
        for (double x = -8 * kMetre; x < 0; x += step())
            road.push_back({x, 0});
        const size_t corner = road.size();
        for (double y = 0; y < 8 * kMetre; y += step())
            road.push_back({0, -y});
        road.insert(road.end(), {{0, -8 * kMetre}, {1, -8 * kMetre}});

        std::vector<CDirShapeI>& streets = values->lines;
        streets = {{road.front()}};
        uint32_t behindCorner = 0;
        for (size_t i = 1; i < road.size(); ++i) {
            // Now and then a point is entered twice, which makes pieces without length that the
            // search has to pass.
            streets.back().insert(streets.back().end(), 1 + random() % 2, road[i]);
            // The street that begins at the corner is added just below, so its number is the
            // present count.
            if (i == corner) behindCorner = static_cast<uint32_t>(streets.size());
            // A new street begins at the point where the last one ended. There is always a cut at
            // the corner but none at the last point, which would leave a street of a single point.
            if (i == corner || (i + 1 < road.size() && random() % 2 == 0)) streets.push_back({road[i]});
        }
        const SPathSpan route = SPathSpan::OfRoute(static_cast<uint32_t>(streets.size()));
        // The end of one street and the start of the next are the same place and must give the
        // same points.
        for (const SPathPosition place : {SPathPosition{behindCorner - 1, 1.0}, {behindCorner, 0.0}}) {
            const auto points = GetShapePointAtPosition(town, shape, route, place, 5 * kMetre);
            ASSERT_TRUE(points) << "seed " << seed;
            EXPECT_LT(CPrjDistance().Between(points->before, {-5 * kMetre, 0}).value(), 1e-9)
                << "seed " << seed;
            EXPECT_LT(CPrjDistance().Between(points->after, {0, -5 * kMetre}).value(), 1e-9)
                << "seed " << seed;
        }
    }
}

}  // namespace
