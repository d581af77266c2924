/*
 * Decides whether shapes meet a search region or lie in it. The base class compares extents first
 * and reads the points of a shape only when these leave the answer open; it then asks the
 * rectangle, polygon or line about single points and segments. A shape whose points are needed but
 * cannot be read counts as neither met nor contained.
 */
#include "values/shapes/search_region.h"

#include <algorithm>
#include <array>

#include "values/shapes/geometry.h"
#include "values/shapes/stored_shape.h"

namespace {

using Points = std::span<const SGeoPoint>;

// Repeating the start only adds an edge without length for the ring functions, which join the last
// point to the first themselves.
std::array<SGeoPoint, 5> RingOf(const SGeoExtent& extent) {
    const SGeoPoint start{extent.left, extent.top};
    return {start,
            {extent.right, extent.top},
            {extent.right, extent.bottom},
            {extent.left, extent.bottom},
            start};
}

bool IsInside(const SGeoExtent& inner, const SGeoExtent& outer) {
    // An empty extent is inside every other one, and shared borders count as inside.
    return inner.IsEmpty() || (outer.left <= inner.left && inner.right <= outer.right &&
                               inner.top <= outer.top && outer.bottom <= inner.bottom);
}

/// Calls `visit` with the points of each part until it answers true. None when the shape cannot be read.
template <class Visit>
std::optional<bool> AnyPart(const CShapeF64I& shape, Visit visit) {
    const std::optional<SShapePoints> read = ReadShape(shape);
    if (!read) return std::nullopt;
    // Stops at the first true, so `visit` may not see all parts. The spans point into `read` and
    // must not be kept after the visit.
    return std::ranges::any_of(read->GetParts(), visit);
}

template <class Visit>
bool AnySegment(Points points, Visit visit) {
    // The last point is not joined to the first. Writing i + 1 on the left keeps an empty list
    // from wrapping size() - 1 around.
    for (size_t i = 0; i + 1 < points.size(); ++i)
        if (visit(points[i], points[i + 1])) return true;
    return false;
}

}  // namespace

bool CSearchRegionI::IntersectsShape(const CShapeF64I& shape) const {
    SGeoExtent extent;
    if (!shape.GetExtent(extent)) return false;
    // The extent encloses the whole shape, so nothing needs to be read when the region holds it.
    if (ContainsExtent(extent)) return true;
    if (!IntersectsExtent(extent)) return false;
    const auto touches = [this](SGeoPoint a, SGeoPoint b) { return IntersectsSegment(a, b); };
    switch (shape.GetKind()) {
        case ShapeKind::point:
        case ShapeKind::points:
            return AnyPart(shape, [this](Points points) { return ContainsAny(points); }).value_or(false);
        case ShapeKind::line:
            return AnyPart(shape, [&](Points points) { return AnySegment(points, touches); }).value_or(false);
        case ShapeKind::area: return IntersectsArea(shape);
        default: return false;
    }
}

// Either the region holds or meets a part of the area's boundary, or it lies wholly inside or wholly outside:
// inside when an odd number of the rings go around it.
bool CSearchRegionI::IntersectsArea(const CShapeF64I& shape) const {
    bool isAround = false;
    const std::optional<bool> meetsRing = AnyPart(shape, [&](Points ring) {
        // Each ring around the region's first point flips the answer: an outer ring alone gives
        // true, an outer ring and a hole both around it give false. One point is enough, because a
        // region that meets no ring has all its points on the same side of each.
        if (PointInRing({.withBoundary = true}, ring, GetFirstPoint())) isAround = !isAround;
        return IntersectsRing(ring);
    });
    // When a ring was met the visit ended early and `isAround` may be incomplete, but then it is
    // not needed.
    return meetsRing && (*meetsRing || isAround);
}

bool CSearchRegionI::ContainsAny(Points points) const {
    return std::ranges::any_of(points, [this](SGeoPoint point) { return ContainsPoint(point); });
}

bool CSearchRegionI::IntersectsRing(Points ring) const {
    return ContainsAny(ring) ||
           AnySegment(ring, [this](SGeoPoint a, SGeoPoint b) { return IntersectsSegment(a, b); });
}

bool CSearchRegionI::ContainsShape(const CShapeF64I& shape) const {
    SGeoExtent extent;
    if (!shape.GetExtent(extent)) return false;
    if (ContainsExtent(extent)) return true;
    if (!IntersectsExtent(extent)) return false;
    // Neighbours in a shape of points are not connected, so only lines and areas have segments to
    // test.
    const bool hasSegments = shape.GetKind() == ShapeKind::line || shape.GetKind() == ShapeKind::area;
    const std::optional<bool> leaves = AnyPart(shape, [&](Points points) {
        const auto isOutside = [this](SGeoPoint point) { return !IsPointInside(point); };
        const auto staysNot = [this](SGeoPoint a, SGeoPoint b) { return !ContainsSegment(a, b); };
        // Searches for one point or segment that disproves containment. The points come first, so
        // that segments are tested only when no point of the part is outside.
        return std::ranges::any_of(points, isOutside) || (hasSegments && AnySegment(points, staysNot));
    });
    return leaves && !*leaves;
}

bool CRectangleSearchRegion::IntersectsExtent(const SGeoExtent& extent) const {
    return ExtentsOverlap(extent_, extent);
}

bool CRectangleSearchRegion::ContainsExtent(const SGeoExtent& extent) const {
    return IsInside(extent, extent_);
}

bool CRectangleSearchRegion::ContainsPoint(SGeoPoint point) const {
    return ExtentContains(extent_, point);
}

bool CRectangleSearchRegion::IntersectsSegment(SGeoPoint a, SGeoPoint b) const {
    const std::array<SGeoPoint, 2> segment{a, b};
    // A segment can pass through with both ends outside: from (-5, 5) to (15, 5) across a
    // rectangle from 0 to 10 in both directions. RingsOverlap finds this by the sides that are
    // crossed.
    return ContainsPoint(a) || ContainsPoint(b) || RingsOverlap({}, RingOf(extent_), segment);
}

CPolygonSearchRegion::CPolygonSearchRegion(Points ring)
    : CSearchRegionI(ExtentOf(ring)), ring_(ring.begin(), ring.end()) {
    // Three corners are stored as four points, and a ring that is already closed stays as it is.
    // The test for empty has to come first, as front() and back() need an element.
    if (!ring_.empty() && ring_.front() != ring_.back()) ring_.push_back(ring_.front());
}

bool CPolygonSearchRegion::IntersectsExtent(const SGeoExtent& extent) const {
    // Also true when no edges meet but one of the two lies within the other.
    return RingsOverlap({}, ring_, RingOf(extent));
}

bool CPolygonSearchRegion::ContainsExtent(const SGeoExtent& extent) const {
    return IsInside(extent, extent_) && RingContainsPoints({}, ring_, RingOf(extent));
}

bool CPolygonSearchRegion::ContainsPoint(SGeoPoint point) const {
    // Points on the boundary count here but not in IsPointInside: for a square from 0 to 10, (10,
    // 5) is contained but not inside. So a shape with a vertex on the edge meets the region, yet
    // ContainsShape accepts it only by its extent.
    return ExtentContains(extent_, point) && PointInRing({.withBoundary = true}, ring_, point);
}

bool CPolygonSearchRegion::IsPointInside(SGeoPoint point) const {
    return ExtentContains(extent_, point) && PointInRing({}, ring_, point);
}

bool CPolygonSearchRegion::IntersectsSegment(SGeoPoint a, SGeoPoint b) const {
    const std::array segment{a, b};
    // The stored extent rejects distant segments before RingsOverlap computes the extent of the
    // ring anew from all its points.
    return ExtentsOverlap(extent_, ExtentOf(segment)) && RingsOverlap({}, ring_, segment);
}

bool CPolygonSearchRegion::ContainsSegment(SGeoPoint a, SGeoPoint b) const {
    return RingContainsPoints({}, ring_, std::array{a, b});
}

CLineSearchRegion::CLineSearchRegion(Points line)
    : CSearchRegionI(ExtentOf(line)), line_(line.begin(), line.end()) {}

bool CLineSearchRegion::IntersectsExtent(const SGeoExtent& extent) const {
    const auto ring = RingOf(extent);
    // A segment wholly within the extent crosses no side; RingsOverlap still finds it, because its
    // start lies in the ring.
    return AnySegment(line_, [&](SGeoPoint a, SGeoPoint b) {
        return RingsOverlap({}, ring, std::array{a, b});
    });
}

bool CLineSearchRegion::ContainsPoint(SGeoPoint point) const {
    // In units of the coordinates. A line has no width, and rounding would make an exact
    // comparison miss points on it. With a line from (0, 0) to (10, 0), (5, 0.0000001) counts and
    // (5, 0.00001) does not.
    constexpr double kTolerance = 1e-6;
    const std::optional<SNearestPoint> nearest = NearestPointOnPolyline(point, line_);
    // A line of fewer than two points has no nearest point and so contains nothing.
    return nearest && nearest->distance < kTolerance;
}

bool CLineSearchRegion::IntersectsSegment(SGeoPoint a, SGeoPoint b) const {
    // Passing false keeps the line open: its end is not joined to its start.
    return SegmentCrossesPolyline(a, b, line_, false);
}
