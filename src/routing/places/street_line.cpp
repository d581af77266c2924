/*
 * Breaks the shapes of streets into straight segments and finds places and directions on them.
 * AppendLine builds the segments that the other functions take. ProjectPointOnShape goes from a
 * point to a fraction of the line and PointAtFraction from a fraction to a point; both measure
 * through Measure, so their fractions agree. GetHeading and MatchBearing then tell how a driver
 * faces on the segment found.
 */
#include "routing/places/street_line.h"

#include <algorithm>
#include <cmath>

#include "projections/line.h"
#include "values/shapes/geometry.h"
#include "values/shapes/stored_shape.h"

namespace {

/// Segment i ends at point 2 * i + 1.
CMeasuredLine Measure(StreetLine line, const CPrjDistance& lineMeasure) {
    // Each segment becomes a part of its own with two points, which keeps the gaps between
    // segments out of the length.
    CMeasuredLine measured(lineMeasure);
    for (const auto& [from, to] : line)
        measured.AddPart(std::array{from, to});
    return measured;
}

void AppendSegment(const SStreetSegment& segment, double worldWidth, std::vector<SStreetSegment>& segments) {
    const auto [from, to] = segment;
    // A step of more than half the world is taken to cross the seam. With an infinite width this
    // never happens.
    if (!(std::abs(to.x - from.x) > worldWidth / 2)) {
        if (segment.HasLength()) segments.push_back(segment);
        return;
    }
    // Its ends may lie on the seam itself, and on either side of it.
    const auto append = [&](SGeoPoint start, SGeoPoint end) {
        constexpr double kRounding = 1e-12;
        // Splitting can leave a sliver that is only rounding, so the limit grows with the size of
        // the coordinates.
        const bool hasLength = std::abs(end.x - start.x) + std::abs(end.y - start.y) > worldWidth * kRounding;
        if (hasLength) segments.push_back({start, end});
    };
    // In a world 360 wide, a line from (170, 10) to (-170, 20) has 10 before the seam and 10
    // behind it. The share is 0.5, so it is cut at y = 15 into (170, 10) to (180, 15) and (-180,
    // 15) to (-170, 20). Going west, both distances are negative and the share is the same.
    const double seam = std::copysign(worldWidth / 2, from.x);
    const double before = seam - from.x;
    const double behind = seam + to.x;
    // From seam to seam both distances are 0, and the division would give NaN. The clamp serves
    // lines that begin or end a little beyond the seam.
    const double share = behind == 0 ? 1 : std::clamp(before / (before + behind), 0.0, 1.0);
    const double y = std::lerp(from.y, to.y, share);
    append(from, {seam, y});
    append({-seam, y}, to);
}

/// The side of a line on which a point lies. `foot` is the place of the line nearest to it, on this segment.
StreetSide FindSide(SGeoPoint point, StreetLine line, size_t segment, SGeoPoint foot,
                    const CPrjDistance& distance) {
    // The number wraps around, so that on a loop the last segment comes before the first.
    const auto getBesideFoot = [&](size_t number) {
        const auto [from, to] = line[number % line.size()];
        return SStreetSegment{distance.Beside(from, foot), distance.Beside(to, foot)};
    };
    const auto isRightOf = [seen = distance.Beside(point, foot)](const SStreetSegment& way) {
        return RightOfWay(way.from, way.to, seen) >= 0;
    };
    bool isRight = isRightOf(line[segment]);
    // At a bend, either of the segments that meet there may have been found. Loops end where they begin.
    const size_t next = segment + (foot == line[segment].from ? 0 : 1);
    const SStreetSegment before = getBesideFoot(next + line.size() - 1);
    const SStreetSegment behind = getBesideFoot(next);
    // False for a foot inside a segment or at the open end of a line, as the neighbours do not
    // meet there. If the two sides differ at a bend, the turn decides: on a road from (-1, 0) over
    // (0, 0) to (-1, 1), the point (1, 0.2) is left of the first segment and right of the second.
    // The road turns left, so the point is outside the bend, on the right.
    const bool isBend = before.to == foot && behind.from == foot;
    // Outside a sharp one, a point may lie to the left of one segment and to the right of the other.
    if (isBend && isRightOf(before) != isRightOf(behind))
        isRight = RightOfWay(before.from, foot, behind.to) < 0;
    return isRight ? StreetSide::right : StreetSide::left;
}

}  // namespace

void AppendLine(const CShapeF64I& shape, double worldWidth, std::vector<SStreetSegment>& segments) {
    if (shape.GetKind() != ShapeKind::line) return;
    const std::optional<SShapePoints> read = ReadShape(shape);
    if (!read) return;
    // The vector may already hold other streets, so only what is added from here on tells whether
    // this one has a segment.
    const size_t start = segments.size();
    for (const std::span<const SGeoPoint> part : read->GetParts())
        for (size_t i = 1; i < part.size(); ++i)
            AppendSegment({part[i - 1], part[i]}, worldWidth, segments);
    // Without this, a street whose points all coincide would have an empty line, on which
    // PointAtFraction finds no place.
    if (segments.size() == start) segments.push_back({read->points.front(), read->points.front()});
}

std::optional<SNearestPlace> ProjectPointOnShape(SGeoPoint point, StreetLine line,
                                                 const CPrjDistance& lineMeasure,
                                                 const CPrjDistance& distance, double limit) {
    const CPrjDistance::Prepared from = distance.Prepare(point);
    const double xScale = distance.GetXScale(point.y);
    std::optional<SNearestPlace> nearest;
    size_t segment = 0;
    for (size_t i = 0; i < line.size(); ++i) {
        const auto [start, end] = line[i];
        const SGeoPoint foot = NearestPointOnSegment(start, end, distance.Beside(point, start), xScale);
        const double apart = distance.Between(from, distance.Prepare(foot)).value();
        // Strictly nearer, so the first of equals stays. Written as a negation, the test also
        // passes over a distance that is NaN.
        if (!(apart < (nearest ? nearest->distance : limit))) continue;
        nearest = {foot, line[i], 0, apart, {}};
        segment = i;
    }
    if (nearest) {
        // Fraction and side need the whole line, so they are worked out once, for the winner. The
        // index names the end point of its segment.
        nearest->fraction = Measure(line, lineMeasure).GetFraction({nearest->point, 2 * segment + 1});
        nearest->side = FindSide(point, line, segment, nearest->point, distance);
    }
    return nearest;
}

std::optional<SLinePlace> PointAtFraction(StreetLine line, const CPrjDistance& lineMeasure, double fraction) {
    // Sums of lengths may put the end of a line slightly above 1.
    constexpr double kRounding = 1e-14;
    if (line.empty() || !(fraction >= 0 && fraction <= 1 + kRounding)) return std::nullopt;
    const auto [point, next] = Measure(line, lineMeasure).GetPlace(fraction);
    // Points 2 * i and 2 * i + 1 both halve to segment i.
    return SLinePlace{point, line[next / 2]};
}

double GetHeading(const SStreetSegment& segment, const SCSUnitInfo& unit) {
    const auto [from, to] = segment;
    // At 60 degrees of latitude the cosine is 0.5: one degree east and one north give a heading of
    // about 27 degrees, not 45.
    const double narrowing =
        unit.kind == SCSUnitInfo::angular ? std::cos((from.y + to.y) / 2 * unit.factor) : 1;
    return Azimuth({0, 0}, {(to.x - from.x) * narrowing, to.y - from.y});
}

std::optional<SDriving> MatchBearing(const SStreetSegment& segment, const SCSUnitInfo& unit,
                                     const SBearing& bearing) {
    const double along = GetHeading(segment, unit);
    // Keeps the result below 360: 200 becomes 20. A bearing of 10 with a tolerance of 30 is then
    // 170 away from along and 10 from against, so the driver goes against the segment.
    const double against = along < 180 ? along + 180 : along - 180;
    for (const SDriving& driving : {SDriving{along, true}, SDriving{against, false}})
        if (AngleDifference(bearing.heading, driving.heading) <= bearing.tolerance) return driving;
    return std::nullopt;
}
