/*
 * Checks how extents are carried between degrees and map coordinates, where the image of a
 * rectangle is often not a rectangle. A common list of maps and areas feeds two tests that lay a
 * grid over an extent, convert each point and ask whether it falls inside the converted box, first
 * towards the map and then back to the ground. Since a box that is far too large would pass both,
 * another test pins one down to known sides. The last covers empty extents and single points.
 */
#include <gtest/gtest.h>

#include "projections/systems.h"

namespace {

// 24 steps make 25 points a side, 625 for each extent. The even number puts points on the middle
// lines too, where a curved side of a symmetrical area reaches furthest.
constexpr int kSamples = 24;

/// Calls `visit` with a grid of points that covers the extent, sides included.
template <class Visit>
void ForEachSample(const SGeoExtent& extent, Visit visit) {
    for (int i = 0; i <= kSamples; ++i)
        for (int j = 0; j <= kSamples; ++j)
            visit(SGeoPoint{extent.left + (extent.right - extent.left) * i / kSamples,
                            extent.bottom + (extent.top - extent.bottom) * j / kSamples});
}

// The tolerance is in the extent's own unit, so callers pass different values for map units and
// for degrees.
bool IsWithin(const SGeoExtent& extent, const SGeoPoint& point, double tolerance) {
    return extent.left - tolerance <= point.x && point.x <= extent.right + tolerance &&
           extent.bottom - tolerance <= point.y && point.y <= extent.top + tolerance;
}

// The area is in degrees whatever the map's unit, and the name serves only the failure messages.
struct MapOfArea {
    const char* name;
    CMyUnkPtr<CProjectionI> map;
    SGeoExtent area;
};

// In many of these cases the four corners alone would give a wrong box. Parallels are curved on a
// cone and bulge past the corners, the cylinder centred on -96 has its seam at 84 within the area
// from 80 to 90, and 170 to 180 lies west of Alaska's centre at -154, as -190 to -180.
std::vector<MapOfArea> MapsOfAreas() {
    const auto albers = MakeMap(kAlbers, {-96, 23, 29.5, 45.5, 0, 0, 1}, kDatumNad83);
    const auto alaska = MakeMap(kAlbers, {-154, 50, 55, 65, 0, 0, 1}, kDatumNad83, kMile);
    const auto australia = MakeMap(kAlbers, {132, 0, -18, -36, 1e6, 2e6, 1}, kDatumNad83);
    const auto cylindrical = MakeMap(kEquidistantCylindrical, {-96, 37.5, 0, 0});
    const auto robinson = MakeMap(kRobinson, {0, 5e5, -5e5});
    const SGeoExtent world{-180, 90, 180, -90};
    return {
        {"lower 48 states", albers, {-125, 50, -66, 24}},
        {"the world on an American cone", albers, world},
        {"Alaska", alaska, {-180, 72, -130, 51}},
        {"around the 180th meridian", alaska, {170, 72, 180, 51}},
        {"Australia", australia, {112, -10, 154, -44}},
        {"the world, cylindrical", cylindrical, world},
        {"both sides of the cylinder's seam", cylindrical, {80, 30, 90, -20}},
        {"the world, Robinson", robinson, world},
        {"north-east, Robinson", robinson, {20, 60, 40, -70}},
        {"west, Robinson", robinson, {-120, 70, 150, -40}},
        {"south-west, Robinson", robinson, {-170, -20, -100, -80}},
    };
}

TEST(Extents, HoldEveryPointOfTheArea) {
    for (const auto& [name, map, area] : MapsOfAreas()) {
        SGeoExtent box = area;
        ASSERT_TRUE(map->ForwardExtent(box)) << name;
        // The structured bindings are captured through named references, because before C++20 the
        // language does not let a lambda capture them directly.
        ForEachSample(area, [&, &name = name, &map = map](SGeoPoint point) {
            const SGeoPoint place = point;
            ASSERT_TRUE(map->ForwardPoint(point));
            EXPECT_TRUE(IsWithin(box, point, 1e-3)) << name << ": " << place.x << ", " << place.y;
        });
    }
}

TEST(Extents, HoldEveryPlaceOfTheMap) {
    for (const auto& [name, map, area] : MapsOfAreas()) {
        SGeoExtent box = area;
        ASSERT_TRUE(map->ForwardExtent(box)) << name;
        // Starts from the box on the map and not from the area: the box usually covers more
        // ground, and all of that must be inside the result.
        SGeoExtent places = box;
        ASSERT_TRUE(map->InverseExtent(places)) << name;
        ForEachSample(box, [&, &name = name, &map = map](const SGeoPoint& onMap) {
            SGeoPoint place = onMap;
            // A box can reach past the map's outline, where some points have no place on earth.
            // Others may yield a place that belongs elsewhere on the map, which the way forward
            // again reveals.
            if (!map->InversePoint(place)) return;
            SGeoPoint again = place;
            map->ForwardPoint(again);
            // Beside the map's outline there is no ground.
            if (std::abs(again.x - onMap.x) > 1.0 || std::abs(again.y - onMap.y) > 1.0) return;
            EXPECT_TRUE(IsWithin(places, place, 1e-4))
                << name << ": " << place.x << ", " << place.y << " outside " << places.left << ", "
                << places.top << ", " << places.right << ", " << places.bottom;
        });
    }
}

TEST(Extents, FitTheGroundClosely) {
    const auto albers = MakeMap(kAlbers, {-96, 23, 29.5, 45.5, 0, 0, 1}, kDatumNad83, kMile);
    // The box is symmetrical about the central meridian, so both sides must end up equally far
    // from -96, here 38.949 degrees.
    SGeoExtent box{-1812.873, 1996.775, 1812.873, 135.533};
    ASSERT_TRUE(albers->InverseExtent(box));
    EXPECT_NEAR(box.left, -134.949, 1e-3);
    EXPECT_NEAR(box.top, 51.983, 1e-3);
    EXPECT_NEAR(box.right, -57.051, 1e-3);
    EXPECT_NEAR(box.bottom, 21.054, 1e-3);
}

TEST(Extents, OfNothingStayAndOfAPointFollowThePoint) {
    const auto robinson = MakeMap(kRobinson, {0, 0, 0}, kDatumWgs84, kMile);
    // Left lies beyond right, and bottom above top. Both directions succeed without touching it.
    SGeoExtent empty{10, 1, 0, 5};
    EXPECT_TRUE(robinson->ForwardExtent(empty));
    EXPECT_TRUE(robinson->InverseExtent(empty));
    EXPECT_EQ(empty.left, 10);

    // Without width or height an extent is still not empty. It must be converted, and its sides
    // must stay exactly equal.
    SGeoExtent point{-100, 40, -100, 40};
    ASSERT_TRUE(robinson->ForwardExtent(point));
    EXPECT_EQ(point.left, point.right);
    ASSERT_TRUE(robinson->InverseExtent(point));
    EXPECT_NEAR(point.right, -100, 1e-5);

    // On this map the pole lies at about 5359.412 miles, so 5359.5 is just above it and has no
    // ground.
    SGeoExtent abovePole{0, 5359.5, 0, 5359.5};
    EXPECT_FALSE(robinson->InverseExtent(abovePole));
}

}  // namespace
