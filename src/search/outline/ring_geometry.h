#pragma once

#include <cmath>
#include <numbers>
#include <utility>
#include <vector>

#include "values/shapes/geometry.h"

// Bearings are azimuths in degrees, at least 0 and below 360.

inline double TurnBy(double bearing, double degrees) {
    const double turned = bearing + degrees;
    return turned < 0.0 ? turned + 360.0 : turned >= 360.0 ? turned - 360.0 : turned;
}

/// How far one turns clockwise from a bearing to another.
inline double ClockwiseTurn(double from, double to) {
    return to < from ? to - from + 360.0 : to - from;
}

inline double Distance(SGeoPoint a, SGeoPoint b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}

inline SGeoPoint Middle(SGeoPoint a, SGeoPoint b) {
    return {(a.x + b.x) / 2.0, (a.y + b.y) / 2.0};
}

/// The place in a direction from a centre.
inline SGeoPoint PointAt(SGeoPoint centre, double bearing, double distance) {
    const double radians = bearing * (std::numbers::pi / 180.0);
    return {centre.x + std::sin(radians) * distance, centre.y + std::cos(radians) * distance};
}

/// Whether points differ by no more than the last digits of their coordinates.
inline bool IsSamePlace(SGeoPoint a, SGeoPoint b) {
    constexpr double kRounding = 2.220446049250313e-15;
    return std::abs(a.x - b.x) + std::abs(a.y - b.y) <= (std::abs(a.x) + std::abs(a.y)) * kRounding;
}

/// Drops the points of a ring that `isNeeded` (before, point, after) refuses.
template <class IsNeeded>
void KeepPoints(std::vector<SGeoPoint>& ring, IsNeeded isNeeded) {
    std::vector<SGeoPoint> kept;
    for (size_t i = 0; i < ring.size(); ++i)
        if (isNeeded(ring[(i + ring.size() - 1) % ring.size()], ring[i], ring[(i + 1) % ring.size()]))
            kept.push_back(ring[i]);
    ring = std::move(kept);
}
