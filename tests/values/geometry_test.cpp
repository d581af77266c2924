/*
 * Compares geometry functions, shapes and search regions with answers from figures small enough to
 * work out by hand, or from a slower count. PointInRing is first held against SlowInside on random
 * rings and then serves as the yardstick for label points. Shape builds the stored shapes for the
 * label and region tests. Boundaries are the recurring edge case: PointInRing leaves them out
 * unless withBoundary is set, while a polygon region counts a line along its edge as touched and
 * contained.
 */
#include "values/shapes/geometry.h"

#include <random>
#include <vector>

#include <gtest/gtest.h>

#include "support/print_point.h"
#include "values/shapes/search_region.h"
#include "values/shapes/stored_shape.h"

namespace {

using Points = std::vector<SGeoPoint>;

const Points kSquare{{0, 0}, {4, 0}, {4, 4}, {0, 4}};
const Points kU{{0, 0}, {6, 0}, {6, 6}, {4, 6}, {4, 2}, {2, 2}, {2, 6}, {0, 6}};

/// Counts how often a ring of whole coordinates winds around a point, by the sum of the angles' quadrants.
bool SlowInside(const Points& ring, SGeoPoint point) {
    double sum = 0.0;
    for (size_t i = 0; i < ring.size(); ++i) {
        const SGeoPoint a = ring[i];
        const SGeoPoint b = ring[(i + 1) % ring.size()];
        // Cross and dot product give the signed angle under which the edge is seen from the point.
        // Around (1, 1) the four angles of kSquare add up to about 6.28, around an outside point
        // they cancel to 0, so the limit of 1 leaves ample room for rounding.
        sum += std::atan2((a.x - point.x) * (b.y - point.y) - (a.y - point.y) * (b.x - point.x),
                          (a.x - point.x) * (b.x - point.x) + (a.y - point.y) * (b.y - point.y));
    }
    return std::abs(sum) > 1.0;
}

TEST(Geometry, PointInRingAgreesWithASlowCount) {
    std::mt19937 random(7);
    std::uniform_int_distribution<int> coordinate(0, 8);
    for (int round = 0; round < 20'000; ++round) {
        Points ring(3 + round % 6);
        for (SGeoPoint& point : ring)
            point = {static_cast<double>(coordinate(random)), static_cast<double>(coordinate(random))};
        const SGeoPoint point{static_cast<double>(coordinate(random)),
                              static_cast<double>(coordinate(random))};
        const bool inside = PointInRing({}, ring, point);
        // The two answers differ just when the point is on the boundary. There an angle can jump
        // between half a turn left and right, so SlowInside has no meaningful answer and isn't
        // asked.
        if (PointInRing({.withBoundary = true}, ring, point) == inside)
            ASSERT_EQ(inside, SlowInside(ring, point)) << "seed 7, round " << round;
        else
            ASSERT_FALSE(inside);  // on the boundary
        Points closed = ring;
        closed.push_back(ring[0]);
        ASSERT_EQ(PointInRing({}, closed, point), inside) << "seed 7, round " << round;
    }
}

TEST(Geometry, EvenOddLeavesOutWhatIsWoundTwice) {
    Points twice = kSquare;
    // A second lap makes the winding number of (1, 1) two: not zero, hence inside, but even, hence
    // outside under evenOdd.
    twice.insert(twice.end(), kSquare.begin(), kSquare.end());
    EXPECT_TRUE(PointInRing({}, twice, {1, 1}));
    EXPECT_FALSE(PointInRing({.evenOdd = true}, twice, {1, 1}));
}

TEST(Geometry, ParallelSegmentsMeetOnlyAsPolylines) {
    // The line shares the stretch from x = 1 to x = 2 with the first segment below. SegmentsCross
    // still says no, so callers that care about such overlaps have to ask SegmentCrossesPolyline.
    const Points line{{1, 0}, {5, 0}};
    EXPECT_FALSE(SegmentsCross({0, 0}, {2, 0}, line[0], line[1]));
    EXPECT_TRUE(SegmentCrossesPolyline({0, 0}, {2, 0}, line, false));
    EXPECT_FALSE(SegmentCrossesPolyline({0, 1}, {2, 1}, line, false));
    EXPECT_FALSE(SegmentCrossesPolyline({6, 0}, {7, 0}, line, false));
    EXPECT_TRUE(SegmentsCross({0, 0}, {2, 2}, {2, 2}, {3, 0}));
}

TEST(Geometry, NearestPointStaysOnTheSegment) {
    EXPECT_DOUBLE_EQ(PointSegmentDistance({0, 0}, {100, 1e-9}, {141, 0}), 41.0);
    EXPECT_EQ(NearestPointOnSegment({0, 0}, {100, 1e-9}, {141, 0}).x, 100.0);
    // The factor 0.5 halves differences in x: the segment becomes (0, 0) to (4, 4), the point (2,
    // 0), and its foot lies 8 / 32 of the way along, at (2, 1). Unscaled it would be 32 / 80 of
    // the way, at (3.2, 1.6).
    EXPECT_EQ(NearestPointOnSegment({0, 0}, {8, 4}, {4, 0}, 0.5), (SGeoPoint{2, 1}));

    const Points corner{{0, 0}, {10, 0}, {10, 10}};
    const auto found = NearestPointOnPolyline({12, 5}, corner);
    ASSERT_TRUE(found);
    EXPECT_EQ(found->point, (SGeoPoint{10, 5}));
    EXPECT_EQ(NearestPointOnPolyline({9, 1}, corner)->point, (SGeoPoint{9, 0}))
        << "the first of two equal ones";
}

CMyUnkPtr<CStShpF64Im> Shape(ShapeKind kind, const std::vector<Points>& parts) {
    const auto shape = MakeCounted<CStShpF64Im>();
    shape->SetKind(kind);
    for (const Points& part : parts)
        shape->AddPart(part);
    return shape;
}

TEST(Geometry, AzimuthsTurnClockwiseFromNorth) {
    // A direction a hair west of north is a tiny negative angle, and adding 360 to it rounds to
    // exactly 360; the result has to be 0 instead. Two equal points have no direction and give 0,
    // too.
    const struct {
        SGeoPoint to;
        double azimuth;
    } cases[] = {{{0, 1}, 0},    {{1, 1}, 45},   {{1, 0}, 90},      {{0, -1}, 180},
                 {{-1, 0}, 270}, {{-1, 1}, 315}, {{-1e-300, 1}, 0}, {{0, 0}, 0}};
    for (const auto& [to, azimuth] : cases)
        EXPECT_EQ(Azimuth({0, 0}, to), azimuth) << to.x << ", " << to.y;
}

TEST(Shapes, LabelPointsLieOnOrInTheShape) {
    const Points hole{{1, 1}, {1, 3}, {3, 3}, {3, 1}};
    Points stairs{{100, 0}, {100, 100}};  // with a step on every line of the search
    for (double step = 99; step >= 0; --step)
        stairs.insert(stairs.end(), {{step, step + 1}, {step, step}});
    using Rings = std::vector<Points>;
    for (const Rings& rings : {Rings{kSquare}, Rings{kU}, Rings{kSquare, hole}, Rings{stairs}}) {
        SGeoPoint label;
        ASSERT_TRUE(Shape(ShapeKind::area, rings)->GetLabelPoint(label));
        // The middle of the bounding box would fail for kU, where it lies in the bay, and for the
        // square with the hole, where (2, 2) is in the hole.
        EXPECT_TRUE(PointInRing({}, rings[0], label));
        EXPECT_FALSE(rings.size() > 1 && PointInRing({.withBoundary = true}, rings[1], label));
    }
    SGeoPoint label;
    const Points two{{0, 0}, {1, 1}};
    const Points four{{0, 0}, {2, 0}, {4, 2}, {9, 9}};
    ASSERT_TRUE(Shape(ShapeKind::line, {two, four, two})->GetLabelPoint(label));
    // The part with four points supplies the label, at the middle of its middle segment from (2,
    // 0) to (4, 2). Half of its length would be reached on the last segment.
    EXPECT_EQ(label, (SGeoPoint{3, 1}));
    const Points flat{{0, 0}, {4, 0}, {8, 0}, {0, 0}};
    EXPECT_TRUE(Shape(ShapeKind::area, {flat})->GetLabelPoint(label)) << "an area without inside";
}

TEST(Shapes, AViewScalesPointsAcrossParts) {
    const std::vector<SPoint32> points{{10, 0}, {19, 5}, {12, 7}, {2'147'483'647, -2'147'483'647}};
    const std::vector<uint32_t> sizes{1, 0, 3};
    const auto view = MakeCounted<CShape32I2ShapeF64I>(SShapeGrid{2.0, {100, 0}});
    view->SetSource(MakeCounted<CShape32Im1>(ShapeKind::line, sizes, points));
    Points read(3);
    EXPECT_EQ(view->GetPointCount(), 4u);
    // Three slots take the one point of the first part, pass the empty part and take two of the
    // third: 10 * 2 + 100 = 120, 19 * 2 + 100 = 138.
    EXPECT_EQ(view->ReadPoints(0, read), 3u);
    EXPECT_EQ(read, (Points{{120, 0}, {138, 10}, {124, 14}}));
    EXPECT_EQ(view->ReadPoints(3, read), 1u);
    EXPECT_EQ(view->ReadPoints(4, read), 0u);
    SGeoExtent extent;
    ASSERT_TRUE(view->GetExtent(extent));
    // Twice the largest int32_t no longer fits 32 bits, so the scaling has to happen in double.
    EXPECT_EQ(extent.right, 2'147'483'647 * 2.0 + 100);
    EXPECT_EQ(extent.left, 120);
}

TEST(SearchRegion, FindsWhatItTouches) {
    const Points around{{-9, -9}, {9, -9}, {9, 9}, {-9, 9}, {-9, -9}};
    // Runs the same way round as the outer ring, so the hole can't be told by its direction here.
    const Points hole{{-5, -5}, {5, -5}, {5, 5}, {-5, 5}, {-5, -5}};
    // Both ends are outside the rectangle; just the stretch in between enters it.
    const Points through{{-3, 1}, {8, 1}};
    const Points beside{{5, 5}, {8, 1}};
    const Points inU{{3, 3}, {3, 5}};
    const CRectangleSearchRegion rectangle({0, 4, 4, 0});
    const CPolygonSearchRegion square(kSquare);
    const CPolygonSearchRegion bay(kU);
    const CLineSearchRegion line(Points{{0, 0}, {4, 4}});
    struct Case {
        const char* what;
        const CSearchRegionI& region;
        ShapeKind kind;
        std::vector<Points> parts;
        bool touches;
        bool contained;
    };
    const Case cases[] = {
        {"a line through the rectangle", rectangle, ShapeKind::line, {through}, true, false},
        {"a line beside it", rectangle, ShapeKind::line, {beside}, false, false},
        {"an area around the polygon", square, ShapeKind::area, {around}, true, false},
        {"an area with the polygon in its hole", square, ShapeKind::area, {around, hole}, false, false},
        {"a line in the bay of the polygon", bay, ShapeKind::line, {inU}, false, false},
        {"a line along the boundary", square, ShapeKind::line, {{{0, 1}, {0, 3}}}, true, true},
        {"a line inside", square, ShapeKind::line, {{{1, 1}, {3, 3}}}, true, true},
        {"a point on the line", line, ShapeKind::point, {{{2, 2}}}, true, true},
        {"a point beside the line", line, ShapeKind::point, {{{2, 2.1}}}, false, false},
        {"a line across the line", line, ShapeKind::line, {{{0, 4}, {4, 0}}}, true, false},
    };
    for (const Case& c : cases) {
        const auto shape = Shape(c.kind, c.parts);
        EXPECT_EQ(c.region.IntersectsShape(*shape), c.touches) << c.what;
        EXPECT_EQ(c.region.ContainsShape(*shape), c.contained) << c.what;
    }
}

}  // namespace
