/*
 * Checks the converters made for a pair of coordinate systems. One place in degrees is taken
 * through each system by itself, and the converter must lead from the first result to the second
 * and back. The other tests cover the short ways that skip unprojecting, the pairs that are
 * refused, the checked calls for several points, and the converter's independence from later
 * changes to its systems.
 */
#include "projections/converter.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "projections/systems.h"

namespace {

// In order: central meridian, latitude of origin, the two standard parallels, false easting, false
// northing and scale factor.
const ParamValues kStates = {-96, 23, 29.5, 45.5, 0, 0, 1};

TEST(Converter, LeadsThereAndBack) {
    const CMyUnkPtr<CProjectionI> systems[] = {
        MakeGeographic(),
        MakeGeographic(kDatumNad83, 2.33722916666666),
        MakeGeographic(kDatumWgs84, 0.0, kRadian),
        MakeMap(kAlbers, kStates, kDatumNad83),
        MakeMap(kAlbers, kStates, kDatumNad83, kMile),
        MakeMap(kEquidistantCylindrical, {-96, 37.5, 0, 0}),
        MakeMap(kRobinson, {0, 1000, 0}),
    };
    const SGeoPoint place{-100.25, 40.5};
    for (const auto& source : systems)
        for (const auto& target : systems) {
            const auto converter = CreateCoordConverter(*source, *target);
            // Both systems start from the same degrees, even when one has the datum NAD83 and the
            // other WGS84. The comparison therefore holds only while the converter applies no
            // noticeable shift between these two.
            SGeoPoint inSource = place;
            SGeoPoint inTarget = place;
            ASSERT_TRUE(source->ForwardPoint(inSource) && target->ForwardPoint(inTarget));
            SGeoPoint point = inSource;
            ASSERT_TRUE(converter->ConvertPoint(point));
            // The tolerance is in the target's own unit: a millimetre on a map in metres, but
            // about 1.6 metres on one in miles.
            EXPECT_NEAR(point.x, inTarget.x, 1e-3);
            EXPECT_NEAR(point.y, inTarget.y, 1e-3);
            ASSERT_TRUE(converter->InversePoint(point));
            EXPECT_NEAR(point.x, inSource.x, 1e-3);
            EXPECT_NEAR(point.y, inSource.y, 1e-3);
        }
}

// The shortest way: coordinates off the earth pass where nothing has to be unprojected.
TEST(Converter, DoesNoMoreThanItMust) {
    SGeoPoint far{500, 500};
    EXPECT_TRUE(CreateCoordConverter(*MakeGeographic(kDatumNad83), *MakeGeographic())->ConvertPoint(far));
    EXPECT_EQ(far.x, 500);

    // The two maps differ only in their unit, so converting comes down to the factor 0.3048, and
    // even a point far off the map passes the checked call.
    const auto feet = MakeMap(kRobinson, {0, 0, 0}, kDatumWgs84, 1);
    const auto metres = MakeMap(kRobinson, {0, 0, 0});
    SGeoPoint point{1e12, 2e12};
    const auto toMetres = CreateCoordConverter(*feet, *metres);
    EXPECT_TRUE(toMetres->ConvertPointsChecked({&point, 1}));
    EXPECT_EQ(point.x, 0.3048 * 1e12);
    // Left 10 is greater than right 0, which makes the extent empty. It succeeds and stays
    // unscaled, with 10 and not 3.048.
    SGeoExtent empty{10, 0, 0, 0};
    EXPECT_TRUE(toMetres->ConvertExtent(empty));
    EXPECT_EQ(empty.left, 10);
}

TEST(Converter, RefusesWhatItCannotDo) {
    const auto nad27 = MakeGeographic(0);
    EXPECT_THROW(CreateCoordConverter(*nad27, *MakeGeographic()), CNotSupportedException);
    EXPECT_NO_THROW(CreateCoordConverter(*nad27, *MakeGeographic(4)));
    EXPECT_THROW(CreateCoordConverter(*MakeCounted<CUnknownCS>(), *nad27), CNotSupportedException);
}

TEST(Converter, ChecksPointsForCarefulCallers) {
    const auto converter = CreateCoordConverter(*MakeGeographic(), *MakeMap(kRobinson, {0, 0, 0}));
    SGeoPoint points[] = {{10, 10}, {10, 90.5}};
    EXPECT_FALSE(converter->ConvertPointsChecked(points));
    // The second point lies beyond the pole. The first is good but still unconverted, so this
    // check comes before any change to the points.
    EXPECT_EQ(points[0].x, 10);

    // Back in degrees these points lie 100 degrees of longitude apart and the checked call answers
    // false; the pair further down, 99 degrees apart, passes.
    SGeoPoint wide[] = {{-50, 0}, {50, 0}};
    ASSERT_TRUE(converter->ConvertPointsChecked(wide));
    EXPECT_FALSE(converter->InversePointsChecked(wide));
    EXPECT_NEAR(wide[1].x, 50, 1e-9);  // converted all the same
    SGeoPoint near[] = {{-49, 0}, {50, 0}};
    ASSERT_TRUE(converter->ConvertPointsChecked(near));
    EXPECT_TRUE(converter->InversePointsChecked(near));
}

TEST(Converter, KeepsTheSystemsAsTheyWere) {
    const auto map = MakeMap(kEquidistantCylindrical, {0, 0, 0, 0});
    const auto converter = CreateCoordConverter(*MakeGeographic(), *map);
    SGeoPoint before{10, 10};
    ASSERT_TRUE(converter->ConvertPoint(before));
    // On the map itself this would halve x, as cos 60° is 0.5. The converter must go on with the
    // state it took before.
    map->GetTransform().FindParam(kStandardParallel1)->SetValue(60);
    SGeoPoint after{10, 10};
    ASSERT_TRUE(converter->ConvertPoint(after));
    EXPECT_EQ(before.x, after.x);
}

}  // namespace
