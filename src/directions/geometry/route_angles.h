#pragma once

#include <optional>

#include "directions/network/directions_network.h"
#include "directions/path/path_position.h"

// Angles at places of a route. Streets are drawn in more detail than anybody drives, so a point some metres
// before the place and one some metres behind it tell the directions. All angles are in degrees and
// clockwise, measured in the plane of the coordinates.

inline constexpr double kMilesPerMeter = 1.0 / 1609;

/// An angle as the one from 0 up to 360 that is equal to it. One that is no number counts as 0.
double NormalizeAngle(double degrees);
/// From north, below 360. None between equal points.
std::optional<double> ComputeAzimuth(SGeoPoint from, SGeoPoint to);
/// How far a way turns at its middle point: 0 straight on, 90 to the right, 270 to the left. None when two
/// points that follow each other are the same.
std::optional<double> ComputeTurnAngle(SGeoPoint before, SGeoPoint at, SGeoPoint after);

/// The point of a place on a route. `shape` is the attribute with the lines of the elements. None on an
/// element without a line.
std::optional<SGeoPoint> ReadPointAtPosition(const CDirectionsNetworkI& network, uint32_t shape,
                                             SPathPosition position);

/// The part of a route in which points are looked for, from the start of an element on. The piece of line on
/// which the place itself lies always counts.
struct SRouteRange {
    SPathPosition from;
    SPathPosition to;
};

struct SRoutePoints {
    SGeoPoint before;
    SGeoPoint at;
    SGeoPoint after;
};
/// The points of a route at a distance in miles before and behind a place, or the farthest ones that there
/// are. None where one of them is the place itself.
std::optional<SRoutePoints> GetShapePointAtPosition(const CDirectionsNetworkI& network, uint32_t shape,
                                                    const SRouteRange& range, SPathPosition position,
                                                    double miles);

struct SPointsAhead {
    SGeoPoint at;
    SGeoPoint ahead;
};
/// The same for 5 metres ahead only.
std::optional<SPointsAhead> GetPointAhead(const CDirectionsNetworkI& network, uint32_t shape,
                                          const SRouteRange& range, SPathPosition position);
