/*
 * Checks the functions that bring longitudes and latitudes back into range. A point is normalized
 * by itself, over the pole if need be, while an extent is treated as a whole, because wrapping its
 * sides separately could put the left one beyond the right. A final sweep tries the whole world
 * around many middle meridians.
 */
#include "projections/geo_functions.h"

#include <gtest/gtest.h>

namespace {

TEST(GeoFunctions, NormalizePoints) {
    const struct {
        // Past a pole the latitude is mirrored and the longitude makes half a turn: {10, 100}
        // becomes 180 - 100 = 80 at 10 - 180 = -170. Both 180 and -180 are in range and stay as
        // they are.
        SGeoPoint point, expected;
    } cases[] = {
        {{190, 0}, {-170, 0}},    {{-540, 0}, {-180, 0}}, {{725, 0}, {5, 0}},     {{10, 100}, {-170, 80}},
        {{10, -95}, {-170, -85}}, {{0, 270}, {0, -90}},   {{180, 90}, {180, 90}}, {{-180, -90}, {-180, -90}},
    };
    for (const auto& [point, expected] : cases) {
        SGeoPoint normal = point;
        NormalizeGeoPoint(normal);
        EXPECT_EQ(normal.x, expected.x) << point.x << ", " << point.y;
        EXPECT_EQ(normal.y, expected.y) << point.x << ", " << point.y;
    }
}

TEST(GeoFunctions, BringExtentsBackIntoRange) {
    const struct {
        double left, right;
        // Wrapped side by side, 170 to 190 would become 170 to -170, so an extent across the edge
        // widens to the full range.
        double expectedLeft, expectedRight;
    } cases[] = {
        {-180, 180, -180, 180},
        {0, 360, -180, 180},
        {170, 190, -180, 180},  // across the 180th meridian
        {185, 190, -175, -170},
        {-190, -185, 170, 175},
        {30, 30, 30, 30},
        {-200, 170, -180, 180},  // more than the world
        {-180 + 84.1666666, 180 + 84.1666666, -180, 180},
    };
    for (const auto& [left, right, expectedLeft, expectedRight] : cases)
        for (const auto bringBack : {WrapExtentLongitudes, NormalizeExtentLongitudes}) {
            SGeoExtent extent{left, 1, right, -1};
            bringBack(extent);
            EXPECT_EQ(extent.left, expectedLeft) << left << " to " << right;
            EXPECT_EQ(extent.right, expectedRight) << left << " to " << right;
        }
}

// Rounding may leave the two sides of the world a bit apart, whatever the meridian in the middle.
TEST(GeoFunctions, KeepTheWholeWorldWhole) {
    // The step has no exact binary form, so the sums pick up rounding errors on the way.
    for (double meridian = -180.0; meridian <= 180.0; meridian += 0.083333333333333) {
        SGeoExtent world{-180.0 - meridian, 90, 180.0 - meridian, -90};
        WrapExtentLongitudes(world);
        ASSERT_EQ(world.left, -180.0) << meridian;
        ASSERT_EQ(world.right, 180.0) << meridian;
    }
}

}  // namespace
