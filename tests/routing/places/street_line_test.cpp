/*
 * Checks the geometry under placing things on a street. AppendLine turns the parts of a shape into
 * straight segments, and the other functions find a point at a fraction of their length, the place
 * nearest to a point, and the heading of somebody driving on a segment. Most cases use plain plane
 * coordinates, so results can be worked out by hand; seam and compass cases use degrees.
 */
#include "routing/places/street_line.h"

#include <limits>

#include <gtest/gtest.h>

#include "values/shapes/geometry.h"
#include "values/shapes/stored_shape.h"

namespace {

// AppendLine takes the width of the world here. With an infinite one, no step is long enough to be
// shorter the other way round.
constexpr double kNoSeam = std::numeric_limits<double>::infinity();

/// In the plane: two to the east, four to the north, a gap, four to the east.
std::vector<SStreetSegment> Line() {
    // The segments are 2, 4 and 4 long, 10 in all, so a fraction of 0.1 is one unit. The gap adds
    // nothing to that.
    const auto shape = MakeCounted<CStShpF64Im>();
    shape->AddPart(std::array<SGeoPoint, 4>{{{0, 0}, {2, 0}, {2, 0}, {2, 4}}});
    shape->AddPart(std::array<SGeoPoint, 2>{{{10, 4}, {14, 4}}});
    std::vector<SStreetSegment> line;
    AppendLine(*shape, kNoSeam, line);
    return line;
}

TEST(StreetLine, LeavesOutGapsAndRepeatedPoints) {
    EXPECT_EQ(Line(), (std::vector<SStreetSegment>{{{0, 0}, {2, 0}}, {{2, 0}, {2, 4}}, {{10, 4}, {14, 4}}}));
}

TEST(StreetLine, GoesTheShortWayOverTheSeamOfTheMap) {
    const auto shape = MakeCounted<CStShpF64Im>();
    // From 179 to -178 the short way is 3 degrees east. The seam comes after the first of them, so
    // the latitude there is 1 + 3 / 3 = 2, and the step is split into two segments.
    shape->AddPart(std::array<SGeoPoint, 3>{{{179, 1}, {-178, 4}, {179.5, 4}}});
    // 180 and -180 are the same meridian, so the step between them leaves no segment. Each
    // neighbour takes the sign of the side it lies on.
    shape->AddPart(std::array<SGeoPoint, 4>{{{-179, 5}, {180, 5}, {-180, 5}, {179, 5}}});
    std::vector<SStreetSegment> line;
    AppendLine(*shape, 360, line);
    EXPECT_EQ(line, (std::vector<SStreetSegment>{{{179, 1}, {180, 2}},
                                                 {{-180, 2}, {-178, 4}},
                                                 {{-178, 4}, {-180, 4}},
                                                 {{180, 4}, {179.5, 4}},
                                                 {{-179, 5}, {-180, 5}},
                                                 {{180, 5}, {179, 5}}}));
}

// A repeated point is normally dropped, but here it is the whole shape and has to stay, or the
// street would have no place at all.
TEST(StreetLine, HasAPlaceWithoutLength) {
    const auto shape = MakeCounted<CStShpF64Im>();
    shape->AddPart(std::array<SGeoPoint, 2>{{{3, 1}, {3, 1}}});
    std::vector<SStreetSegment> line;
    AppendLine(*shape, kNoSeam, line);
    EXPECT_EQ(PointAtFraction(line, {}, 0.5)->point, (SGeoPoint{3, 1}));
}

TEST(StreetLine, FindsThePlaceAtAFraction) {
    // A fraction of 0.4 is 4 units: 2 on the first segment and 2 up the second, at (2, 2). A place
    // on a joint belongs to the earlier segment, as at 0.2. A hair above 1 is taken as rounding,
    // but 2e-14 is already too much.
    const struct {
        double fraction;
        std::optional<SGeoPoint> point;
        SStreetSegment segment;
    } cases[] = {
        {0, {{0, 0}}, {{0, 0}, {2, 0}}},    {0.2, {{2, 0}}, {{0, 0}, {2, 0}}},
        {0.4, {{2, 2}}, {{2, 0}, {2, 4}}},  {0.8, {{12, 4}}, {{10, 4}, {14, 4}}},
        {1, {{14, 4}}, {{10, 4}, {14, 4}}}, {1 + 1e-14, {{14, 4}}, {{10, 4}, {14, 4}}},
        {1 + 2e-14, std::nullopt, {}},      {-1e-9, std::nullopt, {}},
        {std::nan(""), std::nullopt, {}},
    };
    for (const auto& [fraction, point, segment] : cases) {
        const std::optional<SLinePlace> place = PointAtFraction(Line(), {}, fraction);
        ASSERT_EQ(place.has_value(), point.has_value()) << fraction;
        if (!place) continue;
        EXPECT_NEAR(place->point.x, point->x, 1e-12) << fraction;
        EXPECT_NEAR(place->point.y, point->y, 1e-12) << fraction;
        EXPECT_EQ(place->segment, segment) << fraction;
    }
    EXPECT_FALSE(PointAtFraction({}, {}, 0));
}

TEST(StreetLine, FindsTheNearestPlace) {
    // From (5, -4) the nearest point is the corner (2, 0), 3 and 4 away, so 5. The limit itself is
    // excluded: a place at distance 1 is not found with limit 1.
    const struct {
        SGeoPoint point;
        double limit;
        std::optional<double> fraction;
        double distance;
    } cases[] = {
        {{1, -1}, 5, 0.1, 1},
        {{5, -4}, 6, 0.2, 5},
        {{4, 3}, 5, 0.5, 2},
        {{7, 4}, 5, 0.6, 3},
        {{99, 4}, 99, 1, 85},
        {{1, -1}, 1, std::nullopt, 0},
        {{1, -1}, std::nan(""), std::nullopt, 0},
    };
    for (const auto& [point, limit, fraction, distance] : cases) {
        const std::optional<SNearestPlace> place = ProjectPointOnShape(point, Line(), {}, {}, limit);
        ASSERT_EQ(place.has_value(), fraction.has_value()) << point.x;
        if (!place) continue;
        EXPECT_NEAR(place->fraction, *fraction, 1e-12) << point.x;
        EXPECT_NEAR(place->distance, distance, 1e-12) << point.x;
    }
}

TEST(StreetLine, TellsHowSomebodyWithABearingDrives) {
    // A bearing is a heading and a tolerance, which is inclusive and wraps at north: 350 with 10
    // still matches 0, while 169 misses 180 by 11. If both directions fit equally well, as for 0
    // with 90, the drawn one wins.
    const struct {
        SGeoPoint to;
        SBearing bearing;
        std::optional<double> heading;
        bool isAlong;
    } cases[] = {
        {{-1, 0}, {95, 10}, 90, false},  {{-1, 0}, {280, 10}, 270, true},       {{0, 1}, {350, 10}, 0, true},
        {{0, 1}, {170, 10}, 180, false}, {{0, 1}, {169, 10}, std::nullopt, {}}, {{1, 0}, {0, 90}, 90, true},
    };
    for (const auto& [to, bearing, heading, isAlong] : cases) {
        const std::optional<SDriving> driving = MatchBearing({{0, 0}, to}, {}, bearing);
        ASSERT_EQ(driving.has_value(), heading.has_value()) << bearing.heading;
        if (!driving) continue;
        EXPECT_EQ(driving->heading, *heading) << bearing.heading;
        EXPECT_EQ(driving->isAlong, isAlong) << bearing.heading;
    }
}

TEST(StreetLine, TellsHeadingsAsACompassShowsThem) {
    constexpr SCSUnitInfo kDegrees{SCSUnitInfo::angular, kRadiansPerDegree};
    // At 60 degrees north, a degree of longitude is half as long as one of latitude.
    const struct {
        SGeoPoint to;
        double heading;
    } cases[] = {
        {{10, 60.001}, 0},      {{10.001, 60}, 90},         {{10, 59.999}, 180},    {{9.999, 60}, 270},
        {{10.002, 60.001}, 45}, {{10.001, 60.001}, 26.565}, {{9.998, 60.001}, 315}, {{9.998, 59.999}, 225},
    };
    for (const auto& [to, heading] : cases) {
        EXPECT_NEAR(GetHeading({{10, 60}, to}, kDegrees), heading, 0.01) << to.x << " " << to.y;
        // The segment is drawn back towards the start, so the same heading must now match against
        // its direction.
        const std::optional<SDriving> back = MatchBearing({to, {10, 60}}, kDegrees, {heading, 1});
        ASSERT_TRUE(back && !back->isAlong) << to.x << " " << to.y;
        // North may come back as just under 360, so a plain subtraction would not do.
        EXPECT_NEAR(AngleDifference(back->heading, heading), 0, 0.01) << to.x << " " << to.y;
    }
}

}  // namespace
