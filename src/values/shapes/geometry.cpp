#include "values/shapes/geometry.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "values/shapes/stored_shape.h"

namespace {

using Points = std::span<const SGeoPoint>;

SGeoPoint operator-(SGeoPoint a, SGeoPoint b) {
    return {a.x - b.x, a.y - b.y};
}

double Length(SGeoPoint vector) {
    return std::hypot(vector.x, vector.y);
}

/// Whether two ranges, given by any of their ends first, have a value in common.
bool RangesMeet(double a1, double a2, double b1, double b2) {
    return std::min(a1, a2) <= std::max(b1, b2) && std::min(b1, b2) <= std::max(a1, a2);
}

bool Between(double value, double end1, double end2) {
    return RangesMeet(value, value, end1, end2);
}

/// Whether a point of a segment's line lies on the segment.
bool IsWithin(SGeoPoint point, SGeoPoint a, SGeoPoint b) {
    if (a == b) return point == a;
    return a.x == b.x ? Between(point.y, a.y, b.y) : Between(point.x, a.x, b.x);
}

bool CollinearSegmentsMeet(SGeoPoint p1, SGeoPoint p2, SGeoPoint q1, SGeoPoint q2) {
    const bool isVertical = p1.x == p2.x && q1.x == q2.x;
    return isVertical ? p1.x == q1.x && RangesMeet(p1.y, p2.y, q1.y, q2.y)
                      : RangesMeet(p1.x, p2.x, q1.x, q2.x);
}

/// Whether `point` lies on the line through a and b, or is the point that both are.
bool IsOnLine(SGeoPoint point, SGeoPoint a, SGeoPoint b) {
    if (a == b) return point == a;
    return (point.x - a.x) * (b.y - a.y) == (point.y - a.y) * (b.x - a.x);
}

bool SegmentsMeet(SGeoPoint p1, SGeoPoint p2, SGeoPoint q1, SGeoPoint q2) {
    const SGeoPoint p = p2 - p1;
    const SGeoPoint q = q2 - q1;
    if (q.x * p.y - p.x * q.y != 0.0) return SegmentsCross(p1, p2, q1, q2);
    const bool onOneLine = p1 == p2 ? IsOnLine(p1, q1, q2) : IsOnLine(q1, p1, p2);
    return onOneLine && CollinearSegmentsMeet(p1, p2, q1, q2);
}

/// Calls `visit` with the ends of each edge of a ring, until it answers true.
template <class Visit>
bool AnyEdge(Points ring, Visit visit) {
    for (size_t i = 0; i < ring.size(); ++i)
        if (visit(ring[i], ring[i + 1 < ring.size() ? i + 1 : 0])) return true;
    return false;
}

/// Where an edge passes a horizontal line; a vertex on the line exactly at itself.
double CrossingX(SGeoPoint a, SGeoPoint b, double y) {
    if (a.y == y) return a.x;
    if (b.y == y) return b.x;
    return a.x + (y - a.y) / (b.y - a.y) * (b.x - a.x);
}

/// +1 when an edge passes a horizontal line upwards, -1 downwards, else 0. Vertices on the line count as if
/// it ran just above them, or just below. So each counts once where the ring passes through and not at all,
/// or twice with opposite signs, where it only touches.
int PassingDirection(SGeoPoint a, SGeoPoint b, double y, bool lineAbove = true) {
    const auto isBelow = [=](double end) { return lineAbove ? end <= y : end < y; };
    return isBelow(a.y) - isBelow(b.y);
}

bool IsOnEdge(SGeoPoint point, SGeoPoint a, SGeoPoint b) {
    if (!Between(point.y, a.y, b.y)) return false;
    return a.y == b.y ? Between(point.x, a.x, b.x) : CrossingX(a, b, point.y) == point.x;
}

// The search for a place inside an area

struct Interval {
    double from;
    double to;
};

/// The stretches inside an area of the line just above or below a horizontal one, from left to right.
std::vector<Interval> IntervalsBeside(const SShapePoints& area, double y, bool lineAbove) {
    constexpr uint32_t kMinRing = 4;
    struct Crossing {
        double x;
        int direction;
    };
    std::vector<Crossing> crossings;
    for (const Points ring : area.GetParts()) {
        if (ring.size() < kMinRing) continue;
        AnyEdge(ring, [&](SGeoPoint a, SGeoPoint b) {
            if (const int direction = PassingDirection(a, b, y, lineAbove))
                crossings.push_back({CrossingX(a, b, y), direction});
            return false;
        });
    }
    std::ranges::sort(crossings, {}, &Crossing::x);

    std::vector<Interval> intervals;
    int winding = 0;
    for (size_t i = 0; i < crossings.size();) {
        const double x = crossings[i].x;
        const int before = winding;
        for (; i < crossings.size() && crossings[i].x == x; ++i)
            winding += crossings[i].direction;
        if (before == 0 && winding != 0) intervals.push_back({x, x});
        if (before != 0 && winding == 0) intervals.back().to = x;
    }
    return intervals;
}

/// The stretches of a horizontal line that lie inside an area, from left to right. Where the line runs along
/// an edge, only one of its sides is inside.
std::vector<Interval> InsideIntervals(const SShapePoints& area, double y) {
    const std::vector<Interval> above = IntervalsBeside(area, y, true);
    const std::vector<Interval> below = IntervalsBeside(area, y, false);
    std::vector<Interval> inside;
    for (size_t i = 0, j = 0; i < above.size() && j < below.size();) {
        const Interval common{std::max(above[i].from, below[j].from), std::min(above[i].to, below[j].to)};
        if (common.from < common.to) inside.push_back(common);
        above[i].to < below[j].to ? ++i : ++j;
    }
    return inside;
}

struct Candidate {
    SGeoPoint point{};
    double clearance = 0.0;
};

}  // namespace

bool SegmentsCross(SGeoPoint p1, SGeoPoint p2, SGeoPoint q1, SGeoPoint q2) {
    if (!RangesMeet(p1.x, p2.x, q1.x, q2.x) || !RangesMeet(p1.y, p2.y, q1.y, q2.y)) return false;
    const SGeoPoint p = p2 - p1;
    const SGeoPoint q = q2 - q1;
    const double denominator = q.x * p.y - p.x * q.y;
    if (denominator == 0.0) return false;
    if (p1 == q1 || p1 == q2 || p2 == q1 || p2 == q2) return true;
    const double c1 = p1.x * p2.y - p1.y * p2.x;
    const double c2 = q1.x * q2.y - q1.y * q2.x;
    const SGeoPoint crossing{(c1 * q.x - c2 * p.x) / denominator, (c1 * q.y - c2 * p.y) / denominator};
    return IsWithin(crossing, p1, p2) && IsWithin(crossing, q1, q2);
}

bool SegmentCrossesPolyline(SGeoPoint p1, SGeoPoint p2, Points points, bool closed) {
    for (size_t i = 0; i + 1 < points.size(); ++i)
        if (SegmentsMeet(p1, p2, points[i], points[i + 1])) return true;
    return closed && !points.empty() && SegmentsMeet(p1, p2, points.back(), points.front());
}

bool PolylinesIntersect(Points a, Points b) {
    return AnyEdge(a, [b](SGeoPoint p1, SGeoPoint p2) { return SegmentCrossesPolyline(p1, p2, b, true); });
}

double Azimuth(SGeoPoint from, SGeoPoint to) {
    const double degrees = std::atan2(to.x - from.x, to.y - from.y) * (180.0 / std::numbers::pi);
    if (degrees >= 0.0) return degrees;
    // Just west of north, rounding gives a full 360.
    return degrees + 360.0 < 360.0 ? degrees + 360.0 : 0.0;
}

double AngleDifference(double a, double b) {
    return std::abs(std::remainder(a - b, 360.0));
}

double PointSegmentDistance(SGeoPoint a, SGeoPoint b, SGeoPoint point) {
    return Length(point - NearestPointOnSegment(a, b, point));
}

std::optional<SNearestPoint> NearestPointOnPolyline(SGeoPoint point, Points polyline) {
    if (polyline.size() < 2) return std::nullopt;
    std::optional<SNearestPoint> best;
    for (size_t i = 0; i + 1 < polyline.size(); ++i) {
        const SGeoPoint foot = NearestPointOnSegment(polyline[i], polyline[i + 1], point);
        const double distance = Length(point - foot);
        if (!best || distance < best->distance) best = {foot, distance};
    }
    return best;
}

bool PointInRing(RingMode mode, Points ring, SGeoPoint point) {
    if (ring.size() < 2) return !ring.empty() && ring[0] == point;
    int winding = 0;
    const bool onBoundary = AnyEdge(ring, [&](SGeoPoint a, SGeoPoint b) {
        if (IsOnEdge(point, a, b)) return true;
        const int direction = PassingDirection(a, b, point.y);
        if (direction != 0 && CrossingX(a, b, point.y) < point.x) winding += direction;
        return false;
    });
    if (onBoundary) return mode.withBoundary;
    return mode.evenOdd ? winding % 2 != 0 : winding != 0;
}

SGeoExtent ExtentOf(Points points) {
    SGeoExtent extent;
    ExtendBounds(extent, points);
    return extent;
}

bool ExtentsOverlap(const SGeoExtent& a, const SGeoExtent& b) {
    return std::max(a.left, b.left) <= std::min(a.right, b.right) &&
           std::max(a.bottom, b.bottom) <= std::min(a.top, b.top);
}

bool ExtentContains(const SGeoExtent& extent, SGeoPoint point) {
    return extent.left <= point.x && point.x <= extent.right && extent.bottom <= point.y &&
           point.y <= extent.top;
}

bool PointListExtentsOverlap(Points a, Points b) {
    return ExtentsOverlap(ExtentOf(a), ExtentOf(b));
}

bool RingContainsPoints(RingMode mode, Points ring, Points points) {
    const auto isFirst = [&](SGeoPoint point) { return point == ring[0]; };
    if (ring.size() < 2) return !ring.empty() && std::ranges::all_of(points, isFirst);
    if (!PointListExtentsOverlap(ring, points)) return false;
    if (!PolylinesIntersect(ring, points)) return PointInRing(mode, ring, points[0]);
    mode.withBoundary = true;
    return std::ranges::all_of(points, [&](SGeoPoint point) { return PointInRing(mode, ring, point); });
}

bool RingsOverlap(RingMode mode, Points a, Points b) {
    if (!PointListExtentsOverlap(a, b)) return false;
    if (a.size() == 1) return PointInRing({true, mode.evenOdd}, b, a[0]);
    return PolylinesIntersect(a, b) || PointInRing(mode, a, b[0]) || PointInRing(mode, b, a[0]);
}

// Lays 50 lines across the area in each direction and takes the crossing, inside the area on both of its
// lines, that is farthest from the area's edge along them.
std::optional<SGeoPoint> FindInteriorPoint(const CShapeF64I& shape) {
    constexpr int kLines = 50;
    SGeoExtent extent;
    const std::optional<SShapePoints> area = ReadShape(shape);
    if (!area || !shape.GetExtent(extent)) return std::nullopt;
    SShapePoints turned = *area;
    for (SGeoPoint& point : turned.points)
        std::swap(point.x, point.y);

    struct Row {
        double y;
        std::vector<Interval> inside;
    };
    std::vector<Row> rows;
    Candidate best;
    Candidate longest{area->points[0], 0.0};  // for areas too thin for a crossing
    const double rowHeight = (extent.top - extent.bottom) / kLines;
    const double columnWidth = (extent.right - extent.left) / kLines;
    for (int row = 0; row < kLines; ++row) {
        const double y = extent.bottom + rowHeight / 2 + row * rowHeight;
        rows.push_back({y, InsideIntervals(*area, y)});
        for (const Interval x : rows.back().inside)
            if (x.to - x.from > longest.clearance) longest = {{(x.from + x.to) / 2, y}, x.to - x.from};
    }
    for (int column = 0; column < kLines; ++column) {
        const double x = extent.left + columnWidth / 2 + column * columnWidth;
        for (const Interval y : InsideIntervals(turned, x)) {
            if (y.to - y.from > longest.clearance) longest = {{x, (y.from + y.to) / 2}, y.to - y.from};
            for (const Row& line : rows) {
                const auto after = std::ranges::upper_bound(line.inside, x, {}, &Interval::from);
                if (after == line.inside.begin()) continue;
                const Interval around = *std::prev(after);
                const double clearance =
                    std::min({x - around.from, around.to - x, line.y - y.from, y.to - line.y});
                if (clearance > best.clearance) best = {{x, line.y}, clearance};
            }
        }
    }
    return best.clearance > 0.0 ? best.point : longest.point;
}
