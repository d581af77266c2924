/*
 * Checks coordinate systems by themselves: how points and extents go from degrees to a system's
 * coordinates (forward) and back (inverse), and how parameters, datum and unit steer this. A
 * parameter fetched from a system's transform acts on that system at once, while a clone must not
 * feel changes to its original. A new datum has to reach the map's projection whether it is set on
 * the map or on the geographic system below it. The last tests cover equality, units and systems
 * made to suit an area.
 */
#include "projections/coordinate_system.h"

#include <cmath>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "projections/systems.h"

namespace {

// Takes the point by value, so callers can pass literals and keep their original. A failed
// conversion marks the test as failed but does not end it, and the point is returned all the same.
SGeoPoint Forward(const CProjectionI& system, SGeoPoint point) {
    EXPECT_TRUE(system.ForwardPoint(point));
    return point;
}

TEST(Geographic, CountsFromItsPrimeMeridianInItsUnit) {
    const struct {
        // In degrees, whatever the system's unit: in the second case (2.3522 - 2.33722916666666) /
        // 0.9 gives 0.0166342593.
        double primeMeridian;
        uint32_t unit;
        // The point is in degrees from Greenwich, the expected one in the system's coordinates. In
        // the first case -175 - 10 is -185, which has to wrap to 175.
        SGeoPoint point, expected;
        // Zero demands an exact result, which whole degrees allow. The other tolerances follow the
        // digits of the expected values.
        double tolerance;
    } cases[] = {
        {10, kDegree, {-175, 0}, {175, 0}, 0},
        {2.33722916666666, 32004, {2.3522, 48.8566}, {0.0166342593, 54.2851111111}, 1e-10},
        {-17.6666666666667, kDegree, {5, 50}, {22.6666666667, 50}, 1e-10},
        {0, kRadian, {180, 90}, {3.14159265359, 1.57079632679}, 1e-11},
        {0, 32003, {-96.5, 37.25}, {-347400, 134100}, 1e-8},
    };
    for (const auto& [primeMeridian, unit, point, expected, tolerance] : cases) {
        const auto system = MakeGeographic(kDatumWgs84, primeMeridian, unit);
        SGeoPoint converted = Forward(*system, point);
        EXPECT_NEAR(converted.x, expected.x, tolerance);
        EXPECT_NEAR(converted.y, expected.y, tolerance);
        ASSERT_TRUE(system->InversePoint(converted));
        EXPECT_NEAR(converted.x, point.x, 1e-10);
        EXPECT_NEAR(converted.y, point.y, 1e-10);
    }
}

TEST(Geographic, RefusesWhatIsNotOnEarth) {
    const auto system = MakeGeographic(kDatumWgs84, 10.0);
    // The middle point fails on its latitude. By then the first has become 0 + 10 = 10, while the
    // third keeps its 10 instead of becoming 20. After a failure the array is thus partly
    // converted.
    SGeoPoint points[] = {{0, 0}, {0, 95}, {10, 0}};
    EXPECT_FALSE(system->InversePoints(points));
    EXPECT_EQ(points[0].x, 10);
    EXPECT_EQ(points[1].y, 95);
    EXPECT_EQ(points[2].x, 10);  // after a failure nothing is shifted any more

    SGeoExtent tooHigh{0, 95, 10, 0};
    EXPECT_FALSE(system->InverseExtent(tooHigh));
    // Counted from 10 degrees east, the world would run from -190 to 170. That crosses the edge of
    // the range, so the whole range must come back.
    SGeoExtent world{-180, 90, 180, -90};
    EXPECT_TRUE(system->ForwardExtent(world));
    EXPECT_EQ(world.left, -180);
    EXPECT_EQ(world.right, 180);
}

TEST(Parameters, ChangeTheirTransformAtOnce) {
    const auto map = MakeMap(kEquidistantCylindrical, {0, 0, 0, 0}, kDatumWgs84, kMile);
    const CMyUnkPtr<CPrjParamI> parallel = map->GetTransform().FindParam(kStandardParallel1);
    const double atEquator = Forward(*map, {1, 0}).x;
    ASSERT_TRUE(parallel->SetValue(60));
    // The cylindrical projection scales x by the cosine of its standard parallel, and cos 60° is
    // 0.5.
    EXPECT_NEAR(Forward(*map, {1, 0}).x, atEquator / 2, 1e-12);

    // A refused value must leave the old one standing. NaN deserves its own case because every
    // ordering comparison with it is false, so a test for too small or too large would let it
    // pass.
    EXPECT_FALSE(parallel->SetValue(90.000001));
    EXPECT_FALSE(parallel->SetValue(std::nan("")));
    EXPECT_EQ(parallel->GetValue(), 60);

    // The false easting is in metres although this map counts in miles, so the centre moves by
    // exactly one unit.
    ASSERT_TRUE(map->GetTransform().FindParam(kFalseEasting)->SetValue(kMetresPerMile));
    EXPECT_NEAR(Forward(*map, {0, 0}).x, 1.0, 1e-12);

    // Even the 0 that this central meridian already has is refused.
    EXPECT_FALSE(MakeMap(kRobinson, {0, 0, 0})->GetTransform().FindParam(kCentralMeridian)->SetValue(0));
    // A scale factor of 0 would draw the whole map into one point, with no way back to the ground.
    EXPECT_FALSE(
        MakeMap(kAlbers, {0, 45, 45, 45, 0, 0, 1})->GetTransform().FindParam(kScaleFactor)->SetValue(0));
}

TEST(Parameters, OutliveTheirTransform) {
    CMyUnkPtr<CPrjParamI> parameter;
    {
        const auto system = MakeGeographic();
        // Once the block ends, the test holds nothing but this parameter. Setting, reading and
        // describing it must still work, so callers need not keep the system alive for its sake.
        parameter = system->GetTransform().FindParam(kPrimeMeridian);
    }
    EXPECT_TRUE(parameter->SetValue(20));
    EXPECT_EQ(parameter->GetValue(), 20);
    EXPECT_EQ(parameter->GetAttr().wktName, u"Prime_Meridian");
}

TEST(Systems, PassANewDatumOnToTheirMap) {
    const auto map = MakeMap(kAlbers, {-96, 23, 29.5, 45.5, 0, 0, 1}, kDatumNad83);
    const SDatumRow& clarke = *GetDatumRow(0);
    // This map has datum 0 from the start. The exact comparison below demands that a later change
    // of datum gives the same numbers as building the map with it.
    const double expected = Forward(*MakeMap(kAlbers, {-96, 23, 29.5, 45.5, 0, 0, 1}, 0), {-75, 35}).x;

    // The clone has to be taken before the datum changes, as it must keep the old one.
    const auto copy = map->Clone();
    ASSERT_TRUE(map->SetDatum(clarke));
    EXPECT_EQ(Forward(*map, {-75, 35}).x, expected);
    EXPECT_NE(Forward(*copy, {-75, 35}).x, expected);

    // The system below the map is alive too.
    ASSERT_TRUE(copy->GetGeographicCS()->SetDatum(clarke));
    EXPECT_EQ(Forward(*copy, {-75, 35}).x, expected);
    // Compares addresses: the system hands out the very row it was given, not a copy.
    EXPECT_EQ(copy->GetDatum(), &clarke);

    EXPECT_FALSE(MakeCounted<CUnknownCS>()->SetDatum(clarke));
}

TEST(Systems, AreEqualByWhatTheyMean) {
    const auto geographic = MakeGeographic();
    const auto map = MakeMap(kRobinson, {0, 0, 0});
    const CMyUnkPtr<CProjectionI> unknown = MakeCounted<CUnknownCS>();
    for (const auto& system : {geographic, map, unknown})
        EXPECT_TRUE(system->IsEqual(*system->Clone()));
    EXPECT_TRUE(unknown->IsEqual(*MakeCounted<CUnknownCS>()));

    // Next to the unknown system and the map itself, each entry differs from geographic or map in
    // one respect: datum, prime meridian, unit, false easting or projection. An IsEqual that
    // overlooked one of them would fail here.
    const CMyUnkPtr<CProjectionI> others[] = {unknown,
                                              MakeGeographic(kDatumNad83),
                                              MakeGeographic(kDatumWgs84, 1.0),
                                              MakeGeographic(kDatumWgs84, 0.0, kRadian),
                                              map,
                                              MakeMap(kRobinson, {0, 1, 0}),
                                              MakeMap(kRobinson, {0, 0, 0}, kDatumNad83),
                                              MakeMap(kRobinson, {0, 0, 0}, kDatumWgs84, kMile),
                                              MakeMap(kEquidistantCylindrical, {0, 0, 0, 0})};
    for (const auto& other : others) {
        EXPECT_FALSE(geographic->IsEqual(*other));
        // The right side compares pointers, so only the entry that is this very object may equal
        // the map.
        EXPECT_EQ(map->IsEqual(*other), other == map);
    }
}

TEST(Systems, TakeUnitsOfTheirSort) {
    const auto geographic = MakeGeographic();
    EXPECT_FALSE(geographic->SetUnitCode(kMetre));
    EXPECT_FALSE(geographic->SetUnitCode(32010));
    EXPECT_TRUE(geographic->SetUnitCode(kRadian));
    EXPECT_NEAR(Forward(*geographic, {180, 0}).x, 3.14159265359, 1e-11);

    const auto map = MakeMap(kRobinson, {0, 0, 0});
    EXPECT_FALSE(map->SetUnitCode(kDegree));
    EXPECT_TRUE(map->SetUnitCode(kMile));
    EXPECT_NEAR(Forward(*map, {0, 90}).y, 5359.411918639306, 1e-9);
    EXPECT_FALSE(MakeCounted<CUnknownCS>()->SetUnitCode(kMetre));
}

TEST(Systems, SuitAnArea) {
    const SDatumRow& datum = *GetDatumRow(kDatumWgs84);
    const SGeoExtent area{-120, 50, -70, 25};
    const ParamValues albers = CreateCSForArea(kAlbers, area, datum)->GetTransform().GetValues();
    // The centre of the area gives the origin, and the standard parallels lie a sixth of its
    // height inside the top and bottom: 25 / 6 is 4.1667, hence 45.8333 and 29.1667.
    EXPECT_EQ(albers, (ParamValues{-95, 37.5, 50 - 25.0 / 6, 25 + 25.0 / 6, 0, 0, 1}));
    const ParamValues cylindrical =
        CreateCSForArea(kEquidistantCylindrical, area, datum)->GetTransform().GetValues();
    EXPECT_EQ(cylindrical, (ParamValues{-95, 37.5, 0, 0}));
    EXPECT_TRUE(CreateCSForArea(kGeographic, area, datum)->IsEqual(*MakeGeographic()));
    // The left side lies beyond 180 degrees west, which is an error even though the projection
    // kind is a supported one.
    EXPECT_THROW(CreateCSForArea(kAlbers, {-190, 50, -70, 25}, datum), CXJExceptionEx);
    constexpr auto kTransverseMercator = ProjectionKind{8};
    for (const ProjectionKind kind : {kUnknownProjection, kTransverseMercator})
        EXPECT_THROW(CreateCSForArea(kind, area, datum), CNotSupportedException) << kind;
}

}  // namespace
