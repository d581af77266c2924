#pragma once

#include <optional>

#include "directions/network/directions_network.h"
#include "directions/path/path_position.h"

// Angles at places of a route. Streets are drawn in more detail than anybody drives, so a point some metres
// before the place and one some metres behind it tell the directions. All angles are in degrees and
// clockwise, as they are on the ground: `ground` is the distance of the network.

/// Distances that decide about angles count 1609 metres to the mile.
inline constexpr double kMilesPerMetre = 1.0 / 1609;
/// Points closer than this to a junction do not tell how the route turns there.
inline constexpr double kCloseMiles = 10 * kMilesPerMetre;
/// Places up to this far apart count as one.
inline constexpr double kMillimetreMiles = kMilesPerMetre / 1000;

/// Whether a way is longer than a style allows. Stored lengths and their sums are rounded.
inline bool IsLonger(double miles, double mostMiles) {
    return miles > mostMiles + kMillimetreMiles;
}

/// The same angle between 0 and 360, where 360 becomes 0. What is no number becomes 0, too.
double NormalizeAngle(double degrees);
/// The direction from one point to another, clockwise from north. None between equal points.
std::optional<double> ComputeAzimuth(SGeoPoint from, SGeoPoint to, const CPrjDistance& ground);
/// The direction on the ground of an azimuth that was measured in the plane of the coordinates, at `y`.
double TurnToGround(double azimuth, double y, const CPrjDistance& ground);

struct SRoutePoints {
    SGeoPoint before;
    SGeoPoint at;
    SGeoPoint after;
};
/// How far a way turns at its middle point: 0 straight on, 90 to the right, 270 to the left. None when two
/// points that follow each other are the same.
std::optional<double> ComputeTurnAngle(const SRoutePoints& way, const CPrjDistance& ground);
/// The same by two directions at the middle point: `back` leads to where the way comes from, `ahead` is the
/// one in which it goes on.
double ComputeTurnAngle(double back, double ahead);

/// The point of a place on a route. `shape` is the attribute with the lines of the elements. None on an
/// element without a line.
std::optional<SGeoPoint> ReadPointAtPosition(const CDirectionsNetworkI& network, uint32_t shape,
                                             SPathPosition position);

/// The direction from one place on a route to another. None where no way lies between them.
std::optional<double> ReadBearing(const CDirectionsNetworkI& network, uint32_t shape, SPathPosition from,
                                  SPathPosition to);

/// The points of a route `miles` before and behind a place, or the farthest ones within `range`. None where
/// one of them is the place itself.
///
/// The whole first element of the range counts, and always the segment on which the place itself lies.
std::optional<SRoutePoints> GetShapePointAtPosition(const CDirectionsNetworkI& network, uint32_t shape,
                                                    const SPathSpan& range, SPathPosition position,
                                                    double miles);

struct SPointsAhead {
    SGeoPoint at;
    SGeoPoint ahead;
};
/// The place itself and the point 5 metres ahead, found in the same way.
std::optional<SPointsAhead> GetPointAhead(const CDirectionsNetworkI& network, uint32_t shape,
                                          const SPathSpan& range, SPathPosition position);
