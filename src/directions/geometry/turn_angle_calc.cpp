/*
 * Combines the angles that a network stores for its elements into turns along a route. Azimuths
 * and curve angles are optional and give none or 0 where the network lacks them. Only the
 * direction at the start of an element is measured from the lines themselves.
 */
#include "directions/geometry/turn_angle_calc.h"

#include <cmath>

#include "directions/geometry/route_angles.h"

CElementAzimuths::CElementAzimuths(const CDirectionsNetworkI& network)
    : network_(network),
      fromAzimuth_(network.FindAttribute(u"FROMAZIMUTH")),
      toAzimuth_(network.FindAttribute(u"TOAZIMUTH")) {}

std::optional<double> CElementAzimuths::GetAzimuth(uint32_t element,
                                                   std::optional<uint32_t> attribute) const {
    if (!attribute) return std::nullopt;
    const double azimuth = network_.GetDouble(element, *attribute);
    // A stored -1 counts as no azimuth, just like a value that is not finite.
    if (!std::isfinite(azimuth) || azimuth == -1.0) return std::nullopt;
    return azimuth;
}

std::optional<double> CElementAzimuths::GetTurnBetween(uint32_t before, uint32_t after) const {
    const std::optional<double> back = GetToAzimuth(before);
    const std::optional<double> ahead = GetFromAzimuth(after);
    if (!back || !ahead) return std::nullopt;
    // For a way that comes from the south, `back` is 180; if it goes on to the east, `ahead` is 90
    // and the turn is 90, to the right.
    return ComputeTurnAngle(*back, *ahead);
}

CTurnAngleCalc::CTurnAngleCalc(const CDirectionsNetworkI& network)
    : CElementAzimuths(network),
      network_(network),
      turn_(network.GetAttribute(u"TURNANGLE")),
      shape_(network.GetAttribute(u"SHAPE")),
      curve_(network.FindAttribute(u"CURVE_ANGLE")) {}

double CTurnAngleCalc::GetCurveAngle(uint32_t element) const {
    return curve_ ? network_.GetDouble(element, *curve_) : 0.0;
}

int32_t CTurnAngleCalc::AccumulateTurn(int32_t turned, uint32_t element) const {
    // The curve loses its fraction towards zero: 350 turned, a turn of 20 and a curve of -3.7 add
    // up to 367, which becomes 7. Adding as doubles keeps the sum from overflowing before it is
    // normalized.
    const double turn =
        static_cast<double>(turned) + network_.GetLong(element, turn_) + std::trunc(GetCurveAngle(element));
    return static_cast<int32_t>(NormalizeAngle(turn));
}

std::optional<double> CTurnAngleCalc::GetShapeAzimuth(uint32_t element, const CPathI& path,
                                                      double miles) const {
    const std::optional<SRoutePoints> points = GetShapePointAtPosition(
        network_, shape_, SPathSpan::OfRoute(path.GetElementCount()), {element, 0.0}, miles);
    return points ? ComputeAzimuth(points->at, points->after, network_.GetDistance()) : std::nullopt;
}
