#pragma once

#include <optional>

#include "directions/network/directions_network.h"
#include "directions/path/path_position.h"

// Angles at places of a route. Streets are drawn in more detail than anybody drives, so a point some metres
// before the place and one some metres behind it tell the directions. All angles are in degrees and
// clockwise, measured in the plane of the coordinates.

/// Distances that decide about angles count 1609 metres to the mile.
inline constexpr double kMilesPerMetre = 1.0 / 1609;
/// Points closer than this to a junction do not tell how the route turns there.
inline constexpr double kCloseMiles = 10 * kMilesPerMetre;
/// No way up to this length is worth telling.
inline constexpr double kMillimetreMiles = kMilesPerMetre / 1000;

/// An angle as the one from 0 up to 360 that is equal to it. One that is no number counts as 0.
double NormalizeAngle(double degrees);
/// From north, below 360. None between equal points.
std::optional<double> ComputeAzimuth(SGeoPoint from, SGeoPoint to);
/// How far a way turns at its middle point: 0 straight on, 90 to the right, 270 to the left. None when two
/// points that follow each other are the same.
std::optional<double> ComputeTurnAngle(SGeoPoint before, SGeoPoint at, SGeoPoint after);
/// The same by directions: from the one that leads back to where the way comes from, to the one in which it
/// goes on.
double ComputeTurnAngle(double back, double ahead);

/// The point of a place on a route. `shape` is the attribute with the lines of the elements. None on an
/// element without a line.
std::optional<SGeoPoint> ReadPointAtPosition(const CDirectionsNetworkI& network, uint32_t shape,
                                             SPathPosition position);

/// The direction from one place on a route to another. None where no way lies between them.
std::optional<double> ReadBearing(const CDirectionsNetworkI& network, uint32_t shape, SPathPosition from,
                                  SPathPosition to);

struct SRoutePoints {
    SGeoPoint before;
    SGeoPoint at;
    SGeoPoint after;
};
/// The points of a route at a distance in miles before and behind a place, or the farthest ones that there
/// are. None where one of them is the place itself.
///
/// They are looked for in a part of the route, from the start of its first element on. The piece of line on
/// which the place itself lies always counts.
std::optional<SRoutePoints> GetShapePointAtPosition(const CDirectionsNetworkI& network, uint32_t shape,
                                                    const SPathSpan& range, SPathPosition position,
                                                    double miles);

struct SPointsAhead {
    SGeoPoint at;
    SGeoPoint ahead;
};
/// The same for 5 metres ahead only.
std::optional<SPointsAhead> GetPointAhead(const CDirectionsNetworkI& network, uint32_t shape,
                                          const SPathSpan& range, SPathPosition position);
