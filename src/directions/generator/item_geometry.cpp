/*
 * Measures the bearings and turn angles of a direction item and cuts its line out of the lines of
 * the path's elements. MeasureAngles prefers an angle stored with the item and otherwise measures
 * around its position; BuildShape joins the parts of the elements that the item covers. Both write
 * into the caller's CDirItemI and keep no state of their own. Positions are an element and a
 * fraction along it.
 */
#include "directions/generator/item_geometry.h"

#include "directions/geometry/route_angles.h"
#include "framework/object/error.h"
#include "projections/line.h"

std::optional<SGeoPoint> CItemGeometry::GetPoint(SPathPosition position) const {
    return ReadPointAtPosition(network_, shape_, position);
}

std::optional<double> CItemGeometry::GetBearing(SPathPosition from, SPathPosition to) const {
    return ReadBearing(network_, shape_, from, to);
}

double CItemGeometry::MeasureAngles(const CRouteItemI& item, const SPathSpan& span, SPathPosition lastPlace,
                                    CDirItemI& result) const {
    // Five metres, in miles, for the search of shape points around a turn.
    constexpr double kNear = 5 * kMilesPerMetre;
    const CPrjDistance& ground = network_.GetDistance();
    const std::optional<uint32_t> road = item.data.GetUInt32(DataKey::sequenceEnd);
    const bool hasRoad = road && SPathPosition{*road, 0.0} < span.to;
    result.azimuth = GetBearing(span.from, span.to).value_or(0.0);
    // The general bearing starts at the element stored as sequenceEnd, if that lies before the end
    // of the span; otherwise it equals the azimuth. An unreadable bearing becomes 0.
    result.generalBearing = hasRoad ? GetBearing({*road, 0.0}, span.to).value_or(0.0) : result.azimuth;
    if (item.maneuver == ManeuverCode::departure || item.maneuver == ManeuverCode::arrival) return 0.0;

    // A conflict may have moved the item to another turn.
    if (const auto angle = item.data.GetAngleAt(item.position.element)) {
        result.turnAngle = *angle;
        std::optional<double> bearing = item.data.GetDouble(DataKey::startBearing);
        if (!bearing)
            if (const auto points = GetShapePointAtPosition(
                    network_, shape_, SPathSpan::OfRoute(elementCount_), span.from, kNear))
                bearing = ComputeAzimuth(points->at, points->after, ground);
        // Without a bearing the code goes on below, where the stored angle may be replaced by a
        // measured one.
        if (bearing) {
            result.startBearing = *bearing;
            return 0.0;
        }
    }
    if (item.maneuver == ManeuverCode::uTurn) {
        result.turnAngle = 180.0;
        return 0.0;
    }
    const bool isComplex = item.maneuver == ManeuverCode::complex;
    SPathPosition end = span.GetEnd();
    // A complex item tells two turns. If it begins on element 4 and ends on 5, the first is
    // measured only up to the end of 4, so that the second does not distort it.
    if (isComplex && end.element > span.from.element) end = {end.element - 1, 1.0};
    const SPathSpan around{lastPlace, end};
    const auto points = GetShapePointAtPosition(network_, shape_, around, span.from, kNear);
    // Without points for a turn, the bearing can still come from the line ahead.
    if (!points) {
        if (const auto ahead = GetPointAhead(network_, shape_, around, span.from))
            result.startBearing = ComputeAzimuth(ahead->at, ahead->ahead, ground).value_or(0.0);
        return 0.0;
    }
    result.startBearing = ComputeAzimuth(points->at, points->after, ground).value_or(0.0);
    // An item that covers no part of the route gets a bearing but no turn angle.
    if (span.from != span.to) {
        const auto turn = ComputeTurnAngle(*points, ground);
        if (!turn) return 0.0;
        result.turnAngle = *turn;
    }
    if (!isComplex || span.from.element + 1 >= elementCount_) return 0.0;
    // The second turn lies one element further: with a start at {4, 0} it is measured at {5, 0},
    // looking back no further than {4, 0}.
    const auto second = GetShapePointAtPosition(network_, shape_, {span.from, span.GetEnd()},
                                                {span.from.element + 1, span.from.fraction}, kNear);
    return second ? ComputeTurnAngle(*second, ground).value_or(0.0) : 0.0;
}

void CItemGeometry::BuildShape(const SPathSpan& span, CDirItemI& result) const {
    const SPathPosition end = span.GetEnd();
    CDirShapeI& shape = result.shape.emplace();
    for (uint32_t element = span.from.element; element <= end.element; ++element) {
        const CDirShapeI* line = network_.GetShape(element, shape_);
        // Only the first element must have a line, as `point` is taken from the front of the
        // shape. Later ones without a line are skipped.
        Require(line || element > span.from.element, kXJNotSupported, {},
                u"The line of a street cannot be read");
        if (!line) continue;
        // From {3, 0.25} to {5, 0.5}, element 3 gives 0.25 to 1, element 4 its whole line and
        // element 5 gives 0 to 0.5.
        const double from = element == span.from.element ? span.from.fraction : 0.0;
        const double to = element == end.element ? end.fraction : 1.0;
        const CDirShapeI part = CutLine(*line, from, to, network_.GetLineMeasure());
        shape.insert(shape.end(), part.begin(), part.end());
    }
    ExtendBounds(result.extent, shape);
    result.point = shape.front();
}

CDirNetworkInfoI MakeNetworkInfo(const SPathSpan& span) {
    const SPathPosition end = span.GetEnd();
    // Fractions become percentages: 0.25 is told as 25.
    return {span.from.element, span.from.fraction * 100, end.element, end.fraction * 100};
}
