#include "routing/places/street_line.h"

#include <algorithm>
#include <cmath>

#include "projections/line.h"
#include "values/shapes/geometry.h"
#include "values/shapes/stored_shape.h"

namespace {

double GetLength(const SStreetSegment& segment, const CPrjDistance& distance) {
    return distance.Between(segment.from, segment.to).value();
}

double GetLength(StreetLine line, const CPrjDistance& distance) {
    double length = 0;
    for (const SStreetSegment& segment : line)
        length += GetLength(segment, distance);
    return length;
}

void AppendSegment(const SStreetSegment& segment, double worldWidth, std::vector<SStreetSegment>& segments) {
    const auto [from, to] = segment;
    if (std::abs(to.x - from.x) > worldWidth / 2) {
        const double seam = std::copysign(worldWidth / 2, from.x);
        const double share = std::clamp((seam - from.x) / (to.x + 2 * seam - from.x), 0.0, 1.0);
        const SGeoPoint end{seam, std::lerp(from.y, to.y, share)};
        segments.insert(segments.end(), {{from, end}, {{-end.x, end.y}, to}});
    } else if (segment.HasLength()) {
        segments.push_back(segment);
    }
}

}  // namespace

void AppendLine(const CShapeF64I& shape, double worldWidth, std::vector<SStreetSegment>& segments) {
    if (shape.GetKind() != ShapeKind::line) return;
    const std::optional<SShapePoints> read = ReadShape(shape);
    if (!read) return;
    const size_t start = segments.size();
    for (const std::span<const SGeoPoint> part : read->GetParts())
        for (size_t i = 1; i < part.size(); ++i)
            AppendSegment({part[i - 1], part[i]}, worldWidth, segments);
    if (segments.size() == start) segments.push_back({read->points.front(), read->points.front()});
}

std::optional<SNearestPlace> ProjectPointOnShape(SGeoPoint point, StreetLine line,
                                                 const CPrjDistance& distance, double limit) {
    const CPrjDistance::Prepared from = distance.Prepare(point);
    std::optional<SNearestPlace> nearest;
    size_t segmentsBefore = 0;
    for (size_t i = 0; i < line.size(); ++i) {
        SGeoPoint foot;
        PointSegmentDistance(line[i].from, line[i].to, point, &foot);
        const double apart = distance.Between(from, distance.Prepare(foot)).value();
        if (!(apart < (nearest ? nearest->distance : limit))) continue;
        nearest = {foot, line[i], 0, apart};
        segmentsBefore = i;
    }
    if (!nearest) return std::nullopt;
    const double length = GetLength(line, distance);
    const double before = GetLength(line.first(segmentsBefore), distance) +
                          GetLength({nearest->segment.from, nearest->point}, distance);
    if (length > 0) nearest->fraction = std::min(before / length, 1.0);
    return nearest;
}

std::optional<SLinePlace> PointAtFraction(StreetLine line, const CPrjDistance& distance, double fraction) {
    constexpr double kRounding = 1e-14;
    if (line.empty() || !(fraction >= 0 && fraction <= 1 + kRounding)) return std::nullopt;
    CMeasuredLine measured(distance);
    for (const auto& [from, to] : line)
        measured.AddPart(std::array{from, to});
    const auto [point, next] = measured.GetPlace(fraction);
    return SLinePlace{point, {measured.GetPoints()[next - 1], measured.GetPoints()[next]}};
}

double GetHeading(const SStreetSegment& segment, const SCSUnitInfo& unit) {
    const auto [from, to] = segment;
    const double narrowing =
        unit.kind == SCSUnitInfo::angular ? std::cos((from.y + to.y) / 2 * unit.factor) : 1;
    return Azimuth({0, 0}, {(to.x - from.x) * narrowing, to.y - from.y});
}

std::optional<SDriving> MatchBearing(const SStreetSegment& segment, const SCSUnitInfo& unit,
                                     const SBearing& bearing) {
    const double along = GetHeading(segment, unit);
    const double against = along < 180 ? along + 180 : along - 180;
    for (const SDriving& driving : {SDriving{along, true}, SDriving{against, false}})
        if (AngleDifference(bearing.heading, driving.heading) <= bearing.tolerance) return driving;
    return std::nullopt;
}
