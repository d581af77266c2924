/*
 * Checks distances as the systems give them and as CPrjDistance does, which is set up once for a
 * system and then asked about many points. Geographic coordinates are measured along great
 * circles, or as on a cylindrical map when OnMap is used; planar ones are measured in a straight
 * line, apart from the seam of a cylindrical map. Some results are compared with fixed numbers,
 * others with a second way to the same answer, such as converting both points first or trying
 * thousands of random ones. The same object also supplies bounding rectangles and copies shifted
 * by a whole turn, which searches near the seam need.
 */
#include "projections/distance.h"

#include <cmath>
#include <numbers>
#include <random>

#include <gtest/gtest.h>

#include "projections/systems.h"

namespace {

TEST(Distance, FollowsGreatCircles) {
    const struct {
        // From 179.5 to -179.5 the short way leads over the 180th meridian. It is one degree of
        // longitude, narrowed by cos 10° to 0.9848.
        SGeoPoint a, b;
        // The same distance twice: a degree has 69.1705863720198 miles, so 180 degrees make
        // 12450.705547.
        double degrees, miles;
    } cases[] = {
        {{-73.9857, 40.7484}, {-122.4194, 37.7749}, 37.1416405425, 2569.109055},
        {{-96, 37.5}, {-96.00001, 37.5}, 0.00000793353340, 0.000548767157},
        {{179.5, 10}, {-179.5, 10}, 0.984807376093, 68.119703668},
        {{83.999, 27.7}, {84.001, 27.7}, 0.00177078725149, 0.122486392526},
        {{0, 0}, {180, 0}, 180.0, 12450.705547},
        {{10, 100}, {-170, 80}, 0.0, 0.0},  // beyond the pole is on the other side
    };
    const auto degrees = MakeGeographic();
    const CPrjDistance miles = CPrjDistance::InMiles(*degrees);
    for (const auto& [a, b, inDegrees, inMiles] : cases) {
        EXPECT_NEAR(degrees->GetDistance(a, b).value(), inDegrees, 1e-10);
        EXPECT_NEAR(miles.Between(a, b).value(), inMiles, 1e-6);
    }
}

TEST(Distance, OfAPointToItselfIsNothing) {
    const CPrjDistance miles = CPrjDistance::InMiles(*MakeGeographic());
    // The zero must be exact. A formula through the arc cosine can round to slightly more than 1
    // for equal points and then yield NaN, or a tiny distance, at just some places, which is why a
    // whole grid is tried.
    for (double x = -180.0; x <= 180.0; x += 0.37)
        for (double y = -90.0; y <= 90.0; y += 0.41)
            ASSERT_EQ(miles.Between(SGeoPoint{x, y}, SGeoPoint{x, y}), 0.0) << x << ", " << y;
}

TEST(Distance, OfAGeographicSystemTakesDegreesAndAnswersInItsUnit) {
    const auto radians = MakeGeographic(kDatumWgs84, 0.0, kRadian);
    // Mixing up the two kinds of input gives a wrong number and no failure, since 1.57 is also a
    // valid count of degrees.
    EXPECT_NEAR(radians->GetDistance({0, 0}, {90, 0}).value(), 1.5707963267949, 1e-12);
    // In miles the points come in the system's own coordinates.
    EXPECT_NEAR(
        CPrjDistance::InMiles(*radians).Between(SGeoPoint{0, 0}, SGeoPoint{1.5707963267949, 0}).value(),
        12450.705547 / 2, 1e-5);
}

TEST(Distance, InThePlane) {
    const SGeoPoint a{0, 0};
    const SGeoPoint b{3, 4};
    EXPECT_EQ(MakeMap(kEquidistantCylindrical, {0, 0, 0, 0})->GetDistance(a, b), 5.0);
    EXPECT_EQ(MakeMap(kRobinson, {0, 0, 0})->GetDistance(a, b), 5.0);
    // The straight line of 5 is multiplied by the map's scale factor of 0.5.
    EXPECT_EQ(MakeMap(kAlbers, {0, 45, 45, 45, 0, 0, 0.5})->GetDistance(a, b), 2.5);
    const CMyUnkPtr<CProjectionI> unknown = MakeCounted<CUnknownCS>();
    EXPECT_EQ(unknown->GetDistance(a, b), 5.0);
    // An unknown system has no miles per unit, so the distance passes unscaled even when miles are
    // asked for.
    EXPECT_EQ(CPrjDistance::InMiles(*unknown).Between(a, b), 5.0);
    EXPECT_DOUBLE_EQ(CPrjDistance::InMiles(*MakeMap(kRobinson, {0, 0, 0})).Between(a, b).value(),
                     5.0 / 1609.34721869444);
}

TEST(Distance, KnowsHowNarrowTheWorldIs) {
    const auto radians = MakeGeographic(kDatumWgs84, 0.0, kRadian);
    // At 60 degrees north or south a degree of longitude is half as wide as at the equator, as cos
    // 60° is 0.5. The latitude is given in the system's own unit, hence pi / 3 below.
    EXPECT_NEAR(CPrjDistance::InMiles(*MakeGeographic()).GetXScale(-60), 0.5, 1e-12);
    EXPECT_NEAR(CPrjDistance::InMiles(*radians).GetXScale(std::numbers::pi / 3), 0.5, 1e-12);
    EXPECT_EQ(CPrjDistance::InMiles(*MakeMap(kAlbers, {0, 45, 45, 45, 0, 0, 0.5})).GetXScale(5e6), 1.0);
}

// A cylindrical map has its seam opposite its central meridian, here at 84 degrees east.
TEST(Distance, CrossesTheSeamOfACylindricalMap) {
    for (const uint32_t unit : {kMile, kMetre}) {
        const auto map = MakeMap(kEquidistantCylindrical, {-96, 37.5, 0, 0}, kDatumWgs84, unit);
        SGeoPoint a{83.999, 27.7};
        SGeoPoint b{84.001, 27.7};
        ASSERT_TRUE(map->ForwardPoint(a) && map->ForwardPoint(b));
        // The points lie at opposite ends of the map. Over the seam they are 0.002 degrees apart,
        // and 0.002 times cos 37.5° times 69.1706 is 0.109754 miles; straight across the map it
        // would be nearly 19,756.
        EXPECT_NEAR(map->GetDistance(a, b).value() * *GetMilesPerUnit(*map), 0.109754, 1e-5) << unit;
    }
}

TEST(Distance, OnTheMapOfANetworkEqualsConvertingBothPoints) {
    const auto map = MakeMap(kEquidistantCylindrical, {-96, 37.5, 0, 0}, kDatumNad83, kMile);
    // OnMap is told the standard parallel but not the central meridian of -96. Where the map is
    // cut makes no difference, because both ways measure over the seam when that is shorter.
    const CPrjDistance onMap = CPrjDistance::OnMap(*MakeGeographic(kDatumNad83), 37.5);
    const SGeoPoint places[] = {
        {-73.9857, 40.7484}, {-122.4194, 37.7749}, {83.9, 27.7}, {84.1, -27.7}, {179, 0}, {-179, 1}};
    for (const SGeoPoint& from : places)
        for (const SGeoPoint& to : places) {
            SGeoPoint a = from;
            SGeoPoint b = to;
            ASSERT_TRUE(map->ForwardPoint(a) && map->ForwardPoint(b));
            EXPECT_NEAR(onMap.Between(from, to).value(), map->GetDistance(a, b).value(), 1e-9);
        }
    // Planar coordinates are measured as they are.
    EXPECT_EQ(CPrjDistance::OnMap(*map, 37.5).Between(SGeoPoint{0, 0}, SGeoPoint{3, 4}), 5.0);
}

TEST(Distance, AlongALineAddsItsSegments) {
    const CPrjDistance miles = CPrjDistance::InMiles(*MakeGeographic());
    // The repeated point makes a segment of length 0, which must neither add anything nor spoil
    // the sum.
    const SGeoPoint line[] = {{10, 50}, {10.1, 50}, {10.1, 50}, {10.2, 50.1}};
    EXPECT_DOUBLE_EQ(miles.Along(line).value(),
                     *miles.Between(line[0], line[1]) + *miles.Between(line[2], line[3]));
    EXPECT_EQ(miles.Along({}), 0.0);
    // One unusable point leaves the whole line without a length, not just a shorter one.
    const SGeoPoint broken[] = {{10, 50}, {std::nan(""), 50}};
    EXPECT_FALSE(miles.Along(broken));
}

TEST(Distance, HasARectangleAroundAllThatIsNear) {
    // The fixed seed makes the engine give the same sequence in each run, so a failure can be
    // repeated.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> turn(-1.0, 1.0);
    const auto geographic = MakeGeographic();
    for (const CPrjDistance& miles :
         {CPrjDistance::InMiles(*geographic), CPrjDistance::OnMap(*geographic, 37.5)})
        for (const SGeoPoint& centre : {SGeoPoint{10, 0}, {10, 47}, {10, -80}, {10, 89.9}})
            for (const double distance : {0.1, 500.0}) {
                const SGeoExtent around = miles.Around(centre, distance);
                // Must start out empty, or the bounds gathered below would include more than the
                // points found.
                SGeoExtent near;
                for (int i = 0; i < 20000; ++i) {
                    // The points spread up to 1.2 times as far as the rectangle's sides. A
                    // rectangle that is too small would therefore leave near points outside and be
                    // noticed.
                    const SGeoPoint point{centre.x + turn(random) * 1.2 * (around.right - centre.x),
                                          centre.y + turn(random) * 1.2 * (around.top - centre.y)};
                    if (std::abs(point.x - 10) <= 180 && std::abs(point.y) <= 90 &&
                        miles.Between(centre, point).value() <= distance)
                        ExtendBounds(near, {&point, 1});
                }
                EXPECT_TRUE(near.left >= around.left && near.right <= around.right) << centre.y;
                EXPECT_TRUE(near.bottom >= around.bottom && near.top <= around.top) << centre.y;
                // The rectangle may not be much too wide either: the near points have to fill
                // about 95 percent of its width. The height has no such check.
                EXPECT_NEAR(near.right - near.left, around.right - around.left,
                            0.05 * (around.right - around.left))
                    << centre.y << ", " << distance;
            }
}

TEST(Distance, KnowsWhereAMapBeginsAgain) {
    constexpr double kSeam = 180;
    const auto geographic = MakeGeographic();
    for (const CPrjDistance& miles :
         {CPrjDistance::InMiles(*geographic), CPrjDistance::OnMap(*geographic, 37.5)}) {
        const struct {
            // A whole turn is added or taken off where that brings x closer to its neighbour: -179
            // is 357 away from 178, but 181 is only 3 away.
            double x, neighbour, beside;
        } cases[] = {{179, 178, 179}, {-179, 178, 181}, {179, -178, -181}, {179, 181, 179}, {-179, 0, -179}};
        for (const auto& [x, neighbour, beside] : cases)
            EXPECT_DOUBLE_EQ(miles.Beside({x, 5}, {neighbour, 7}).x, beside) << x << ", " << neighbour;

        // The extent itself comes first, then its copy one turn to the right, 179 + 360 = 539,
        // then the one to the left, 179 - 360 = -181.
        const std::vector<SGeoExtent> extents = miles.Repeat({179, 1, 181, 0});
        ASSERT_EQ(extents.size(), 3U);
        for (const auto& [i, left] : {std::pair(0, 179.0), {1, 539.0}, {2, -181.0}}) {
            EXPECT_DOUBLE_EQ(extents[i].left, left);
            EXPECT_DOUBLE_EQ(extents[i].right, left + 2);
        }
    }
    // A default object knows no turn, so nothing is shifted, however far apart the points are.
    EXPECT_EQ(CPrjDistance().Beside({1e9, 0}, {-1e9, 0}).x, 1e9);
    // The second argument is the next double above 1, a single rounding step. The seam must still
    // come out as exactly 180, since the points are compared without tolerance.
    const CPrjDistance rounded = CPrjDistance::OnSphere(1, std::nextafter(1, 2));
    EXPECT_EQ(rounded.Beside({-kSeam, 1}, {kSeam, 1}), (SGeoPoint{kSeam, 1}));
    EXPECT_EQ(CPrjDistance().Repeat({-1e9, 0, 1e9, 0}).size(), 1U);
}

TEST(Distance, IsHardlyLongerThanTheStraightWay) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> turn(-1.0, 1.0);
    const CPrjDistance miles = CPrjDistance::InMiles(*MakeGeographic());
    for (const double size : {0.001, 1.0, 100.0})
        for (int i = 0; i < 1000; ++i) {
            const SGeoPoint a{180 * turn(random), 90 * turn(random)};
            const SGeoPoint b{a.x + size * turn(random), a.y + size * turn(random)};
            const double distance = miles.Between(a, b).value();
            const double chord = miles.GetSpot(a).GetChord(miles.GetSpot(b));
            ASSERT_LE(chord, distance + 1e-8);
            // A chord is never shorter than 2 / pi = 0.637 of its arc, so 0.6 suits all distances.
            // Offsets of up to one degree each way make arcs of at most about 1.42 degrees, where
            // the ratio stays above 0.9999.
            ASSERT_GE(chord, (size <= 1 ? 0.9999 : 0.6) * distance - 1e-8);
        }
}

TEST(Distance, MilesPerUnit) {
    EXPECT_NEAR(GetMilesPerUnit(*MakeGeographic()).value(), 69.1705863720198, 1e-12);
    // Unit 2 is the US survey foot. It gives exactly 1 / 5280 because the mile used here is the
    // survey mile of 1609.3472 metres.
    EXPECT_EQ(GetMilesPerUnit(*MakeMap(kRobinson, {0, 0, 0}, kDatumWgs84, 2)), 0.00018939393939393896);
    EXPECT_EQ(GetMilesPerUnit(*MakeMap(kRobinson, {0, 0, 0}, kDatumWgs84, kMile)), 1.0);
    EXPECT_FALSE(GetMilesPerUnit(*MakeCounted<CUnknownCS>()));
}

}  // namespace
