#pragma once

#include <algorithm>
#include <span>

/// A place: longitude and latitude in degrees, or x and y on a map.
struct SGeoPoint {
    double x = 0.0;
    double y = 0.0;

    friend bool operator==(const SGeoPoint&, const SGeoPoint&) = default;
};

/// A rectangle of places. A new one is empty.
struct SGeoExtent {
    double left = 1.0;
    double top = 0.0;
    double right = 0.0;
    double bottom = 1.0;

    bool IsEmpty() const { return left > right || bottom > top; }

    friend bool operator==(const SGeoExtent&, const SGeoExtent&) = default;
};

/// Grows an extent until it holds the points.
inline void ExtendBounds(SGeoExtent& extent, std::span<const SGeoPoint> points) {
    if (points.empty()) return;
    if (extent.IsEmpty()) extent = {points[0].x, points[0].y, points[0].x, points[0].y};
    for (const SGeoPoint& point : points) {
        extent.left = std::min(extent.left, point.x);
        extent.right = std::max(extent.right, point.x);
        extent.top = std::max(extent.top, point.y);
        extent.bottom = std::min(extent.bottom, point.y);
    }
}
