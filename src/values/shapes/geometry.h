#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>

#include "framework/util/geo_extent.h"

class CShapeF64I;

// Predicates and measures of points in one plane, all exact: nothing is rounded to be equal. A ring is a run
// of points whose last one is joined to the first, whether or not it repeats it.

/// Which side of a ring counts as inside.
struct RingMode {
    bool withBoundary = false;
    bool evenOdd = false;  ///< else every place that the ring winds around is inside
};

/// Whether two segments have one point in common. Parallel ones never do.
bool SegmentsCross(SGeoPoint p1, SGeoPoint p2, SGeoPoint q1, SGeoPoint q2);
/// Whether a segment meets a polyline, or a ring when it is closed. Here overlapping parallels count.
bool SegmentCrossesPolyline(SGeoPoint p1, SGeoPoint p2, std::span<const SGeoPoint> points, bool closed);
/// Whether two rings meet.
bool PolylinesIntersect(std::span<const SGeoPoint> a, std::span<const SGeoPoint> b);

/// The direction from one point to another in degrees, clockwise from north, which is where y grows. Always
/// below 360; 0 between equal points.
double Azimuth(SGeoPoint from, SGeoPoint to);
/// The angle between two directions in degrees, from 0 to 180.
double AngleDifference(double a, double b);

/// Above 0 when `point` lies to the right of the way from one point to another, below 0 on the left.
inline double RightOfWay(SGeoPoint from, SGeoPoint to, SGeoPoint point) {
    return (point.x - from.x) * (to.y - from.y) - (point.y - from.y) * (to.x - from.x);
}

/// The place of a segment that is nearest to a point. `xScale` tells how long a step along x is, next to the
/// same step along y. Points are put on streets by it, so it has to be inline.
inline SGeoPoint NearestPointOnSegment(SGeoPoint a, SGeoPoint b, SGeoPoint point, double xScale = 1.0) {
    const SGeoPoint segment{b.x - a.x, b.y - a.y};
    const double xWeight = xScale * xScale;
    const double squaredLength = segment.x * segment.x * xWeight + segment.y * segment.y;
    if (!(squaredLength > 0.0)) return a;
    const double along =
        ((point.x - a.x) * segment.x * xWeight + (point.y - a.y) * segment.y) / squaredLength;
    if (along >= 1.0) return b;
    const double share = std::max(along, 0.0);
    return {a.x + share * segment.x, a.y + share * segment.y};
}
double PointSegmentDistance(SGeoPoint a, SGeoPoint b, SGeoPoint point);

struct SNearestPoint {
    SGeoPoint point;
    double distance;
};
/// None for fewer than two points.
std::optional<SNearestPoint> NearestPointOnPolyline(SGeoPoint point, std::span<const SGeoPoint> polyline);

bool PointInRing(RingMode mode, std::span<const SGeoPoint> ring, SGeoPoint point);
SGeoExtent ExtentOf(std::span<const SGeoPoint> points);
/// Touching extents overlap.
bool ExtentsOverlap(const SGeoExtent& a, const SGeoExtent& b);
bool ExtentContains(const SGeoExtent& extent, SGeoPoint point);
bool PointListExtentsOverlap(std::span<const SGeoPoint> a, std::span<const SGeoPoint> b);
/// Whether all points lie in a ring. Their connections are not tested.
bool RingContainsPoints(RingMode mode, std::span<const SGeoPoint> ring, std::span<const SGeoPoint> points);
bool RingsOverlap(RingMode mode, std::span<const SGeoPoint> a, std::span<const SGeoPoint> b);

/// A place well inside an area. None when the shape cannot be read.
std::optional<SGeoPoint> FindInteriorPoint(const CShapeF64I& shape);
