/*
 * Checks the map projections against a table of known points and at the edges of what they can
 * convert. ReferenceSystems holds the table, MakeMap turns an entry into a projection, and
 * ExpectNear compares the result. ForwardPoint goes from degrees to map units and InversePoint
 * back, both changing the point in place, so a round trip needs just one variable. Impossible
 * input is expected to make a call return false or an empty value.
 */
#include <cmath>

#include <gtest/gtest.h>

#include "projections/coordinate_system.h"
#include "projections/systems.h"

// Expected coordinates come from the published formulas, computed with 40 digits.

namespace {

struct ReferencePoint {
    double longitude, latitude;
    double x, y;  ///< metres
};

struct ReferenceSystem {
    const char* name;
    ProjectionKind kind;
    uint32_t datum;
    // In the parameter order of the projection's class, with false origins of 0; the main test
    // puts in its own.
    ParamValues values;
    double tolerance;  ///< of the way back, in degrees
    std::vector<ReferencePoint> points;
};

constexpr double kMillimetre = 0.001;

// Some points lie across the 180th meridian to check the wrapping of longitudes. In the first
// system 178 is 274 degrees east of -96, which must be taken as 86 degrees west, so its x is
// negative.
const std::vector<ReferenceSystem>& ReferenceSystems() {
    static const std::vector<ReferenceSystem> systems = {
        {"equidistant cylindrical",
         kEquidistantCylindrical,
         kDatumWgs84,
         {-96, 37.5, 0, 0},
         1e-8,
         {{-96, 37.5, 0.0, 4174480.9047},
          {-122.4194, 37.7749, -2333247.5367, 4205082.6328},
          {-73.9857, 40.7484, 1944208.0913, 4536091.1386},
          {-80.1918, 25.7617, 1396112.0885, 2867779.3260},
          {-149.9003, 61.2181, -4760242.1782, 6814767.7193},
          {178, 52, -7595149.3280, 5788613.5213},
          {0, 0, 8478306.2266, 0.0}}},
        {"Albers, lower 48 states",
         kAlbers,
         kDatumNad83,
         {-96, 23, 29.5, 45.5, 0, 0, 1},
         1e-8,
         {{-96, 37.5, 0.0, 1606786.2606},
          {-122.4194, 37.7749, -2275431.9147, 1955935.4171},
          {-73.9857, 40.7484, 1827043.9964, 2183382.9203},
          {-80.1918, 25.7617, 1594077.4304, 434469.9688},
          {-100, 40, -338390.5876, 1894100.1400},
          {-124.7, 48.4, -2113745.4841, 3143861.9595}}},
        {"Albers, Clarke 1866",
         kAlbers,
         0,
         {-96, 23, 29.5, 45.5, 0, 0, 1},
         1e-8,
         {{-75, 35, 1885472.7258, 1535925.0050}}},
        {"Albers, sphere",
         kAlbers,
         32002,
         {-96, 23, 29.5, 45.5, 0, 0, 1},
         1e-8,
         {{-75, 35, 1883285.3129, 1541451.8809}}},
        {"Albers, Alaska",
         kAlbers,
         kDatumNad83,
         {-154, 50, 55, 65, 0, 0, 1},
         1e-8,
         {{-149.9003, 61.2181, 219349.5792, 1255301.5397}, {178, 52, -1875547.3848, 622329.0239}}},
        {"Albers, Australia",
         kAlbers,
         kDatumNad83,
         {132, 0, -18, -36, 0, 0, 1},
         1e-8,
         {{151.2093, -33.8688, 1760981.5286, -3828749.3898},
          {115.8605, -31.9505, -1508207.7715, -3577187.3367}}},
        {"Robinson",
         kRobinson,
         kDatumWgs84,
         {0, 0, 0},
         1e-5,
         {{-100, 40, -8706986.6652, 4276351.6830},
          {30, 60, 2263476.4163, 6336038.6170},
          {151.2, -35, 13466375.2278, -3743317.1247},
          {-122.4194, 37.7749, -10773070.1176, 4039353.6655},
          {-73.9857, 40.7484, -6417262.9395, 4355765.2326},
          {151.2093, -33.8688, 13528494.0963, -3622333.1152},
          {-149.9003, 61.2181, -11178910.1229, 6454668.1602},
          {0, 90, 0.0, 8625154.6651}}},
    };
    return systems;
}

// The tolerance has the unit of the point: metres for a map, degrees for the way back.
void ExpectNear(const SGeoPoint& point, double x, double y, double tolerance) {
    EXPECT_NEAR(point.x, x, tolerance);
    EXPECT_NEAR(point.y, y, tolerance);
}

// The unit and the false origin lie around every projection alike, so each system is tried in several frames.
TEST(Projections, MeetTheReferencePointsThereAndBack) {
    for (const ReferenceSystem& system : ReferenceSystems())
        for (const uint32_t unit : {kMetre, uint32_t{1}, kMile})
            for (const double falseEasting : {0.0, 500000.0}) {
                // Differs from the easting in sign and size, so that exchanging the two would
                // show.
                const double falseNorthing = -3.0 * falseEasting;
                ParamValues values = system.values;
                const CProjectionClass& projectionClass = *FindProjectionClass(system.kind);
                for (size_t i = 0; i < values.size(); ++i) {
                    // The false origin is found by its code because its position depends on the
                    // class: values 4 and 5 for Albers, but 1 and 2 for Robinson.
                    if (projectionClass.parameters[i].code == kFalseEasting) values[i] = falseEasting;
                    if (projectionClass.parameters[i].code == kFalseNorthing) values[i] = falseNorthing;
                }
                const auto projected = MakeMap(system.kind, values, system.datum, unit);
                const double metres = SUnitInfo(unit).factor;
                for (const ReferencePoint& point : system.points) {
                    SCOPED_TRACE(testing::Message()
                                 << system.name << ", unit " << unit << ", easting " << falseEasting << ": "
                                 << point.longitude << ", " << point.latitude);
                    SGeoPoint converted{point.longitude, point.latitude};
                    ASSERT_TRUE(projected->ForwardPoint(converted));
                    // Results are in the map's unit, while the table and the false origin are in
                    // metres. In miles, a point on the central meridian with an easting of 500000
                    // has x near 310.685, and the factor brings it back to 500000.
                    ExpectNear({converted.x * metres, converted.y * metres}, point.x + falseEasting,
                               point.y + falseNorthing, kMillimetre);
                    // Starts from the result of ForwardPoint and not from the rounded table
                    // values, so only the error of the round trip counts.
                    ASSERT_TRUE(projected->InversePoint(converted));
                    ExpectNear(converted, point.longitude, point.latitude, system.tolerance);
                }
            }
}

TEST(Projections, ReachTheEdgesOfTheRobinsonMap) {
    const auto robinson = MakeMap(kRobinson, {0, 0, 0});
    // The pole is a line on this map: at 180 degrees it still reaches 9050504 metres, about 0.532
    // of the 17005833 at the equator.
    SGeoPoint corner{180, 90};
    ASSERT_TRUE(robinson->ForwardPoint(corner));
    ExpectNear(corner, 9050504.4985, 8625154.6651, kMillimetre);
    SGeoPoint side{180, 0};
    ASSERT_TRUE(robinson->ForwardPoint(side));
    ExpectNear(side, 17005833.3305, 0.0, kMillimetre);

    // About 145 metres above the pole line, so there is no latitude for it.
    SGeoPoint above{0, 8625300.0};
    EXPECT_FALSE(robinson->InversePoint(above));
    // Beyond the 17005833 metres where the equator ends.
    SGeoPoint beside{20037600.0, 0};
    EXPECT_FALSE(robinson->InversePoint(beside));
}

TEST(Projections, RefuseWhatIsNoPlace) {
    const double nan = std::nan("");
    const double infinity = std::numeric_limits<double>::infinity();
    for (const ReferenceSystem& system : ReferenceSystems()) {
        const auto projected = MakeMap(system.kind, system.values, system.datum);
        for (const SGeoPoint bad : {SGeoPoint{nan, 0}, SGeoPoint{0, nan}, SGeoPoint{infinity, 0}}) {
            SGeoPoint point = bad;
            EXPECT_FALSE(projected->ForwardPoint(point)) << system.name;
            // The point is set again because the call before may have changed it.
            point = bad;
            EXPECT_FALSE(projected->InversePoint(point)) << system.name;
            // One coordinate of the extent is bad at a time, and that must be enough to refuse all
            // of it.
            SGeoExtent extent{-10.0, bad.y, bad.x, -10.0};
            EXPECT_FALSE(projected->ForwardExtent(extent)) << system.name;
            EXPECT_FALSE(projected->GetDistance(bad, {1, 1})) << system.name;
        }
    }
}

TEST(Albers, HasNoWayBackFromACylinder) {
    // Parallels at 30 and -30 cancel out, so the cone constant is 0 and the cone becomes a
    // cylinder. The forward way still works, but the inverse is refused for points and extents
    // alike.
    const auto flat = MakeMap(kAlbers, {0, 0, 30, -30, 0, 0, 1});
    SGeoPoint point{10, 20};
    EXPECT_TRUE(flat->ForwardPoint(point));
    EXPECT_FALSE(flat->InversePoint(point));
    SGeoExtent extent{point.x, point.y, point.x, point.y};
    EXPECT_FALSE(flat->InverseExtent(extent));
}

TEST(Albers, StandsOnAPole) {
    for (const double pole : {90.0, -90.0}) {
        // Origin and both parallels coincide at the pole, which must land on the map's origin
        // whatever its longitude.
        const auto polar = MakeMap(kAlbers, {0, pole, pole, pole, 0, 0, 1});
        SGeoPoint point{30, pole};
        ASSERT_TRUE(polar->ForwardPoint(point)) << pole;
        ExpectNear(point, 0, 0, kMillimetre);
        // At 81 degrees, north or south, far enough from the pole for the longitude to be
        // recovered.
        SGeoPoint near{30, pole * 0.9};
        ASSERT_TRUE(polar->ForwardPoint(near)) << pole;
        ASSERT_TRUE(polar->InversePoint(near)) << pole;
        ExpectNear(near, 30, pole * 0.9, 1e-7);
    }
}

// A pole that is the cone's apex, with the map's origin on it: beside it only x tells east from west.
TEST(Albers, KnowsEastFromWestBesideTheApex) {
    for (const double pole : {90.0, -90.0}) {
        // The second parallel is at 60 degrees, so the cone constant is about (1 + 0.866) / 2 =
        // 0.933.
        const auto map = MakeMap(kAlbers, {0, pole, pole, pole * 2 / 3, 0, 0, 1}, kDatumWgs84, kMile);
        for (const double x : {-1000.0, 1000.0}) {
            SGeoPoint point{x, 0};
            ASSERT_TRUE(map->InversePoint(point));
            // A point straight beside the apex is a quarter turn away on the map, which is 90 /
            // 0.933, about 96.5 degrees of longitude. Its sign must follow x.
            EXPECT_NEAR(point.x, std::copysign(96.5, x), 0.1) << pole;
            ASSERT_TRUE(map->ForwardPoint(point));
            ExpectNear(point, x, 0, 1e-6);
        }
    }
}

TEST(Projections, ConvertPointsUpToTheFirstThatFails) {
    // The false easting is one mile in metres, so it is exactly 1 in the map's unit and x = 1 is
    // the central meridian.
    const auto robinson = MakeMap(kRobinson, {0, kMetresPerMile, 0}, kDatumWgs84, kMile);
    // The middle point is 9999 miles up, far outside the map, and makes the call fail after the
    // first point is done.
    SGeoPoint points[] = {{1.0, 0.0}, {1.0, 9999.0}, {1.0, 0.0}};
    EXPECT_FALSE(robinson->InversePoints(points));
    ExpectNear(points[0], 0, 0, 1e-12);
    ExpectNear(points[2], 0, 0, 1e-12);
    // In the first array the last point would be 0 with or without conversion. These values tell
    // the difference: 58.705 miles from the centre is one degree on the equator, so a converted
    // point reads 1 and one that was not reached keeps 58.705.
    SGeoPoint more[] = {{59.70507665393319, 0.0}, {1.0, 9999.0}, {59.70507665393319, 0.0}};
    EXPECT_FALSE(robinson->InversePoints(more));
    ExpectNear(more[0], 1, 0, 1e-12);
    ExpectNear(more[2], 58.70507665393319, 0, 1e-12);  // only the false origin is gone
}

}  // namespace
