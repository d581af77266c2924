#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "projections/geo_functions.h"
#include "projections/map_projections.h"

class CProjectionI;

/// Measures distances between points: along great circles or in a plane. A value that holds all constants,
/// free to copy and to share between threads.
///
/// A point that takes part in many measurements, such as the goal of a search, is prepared once:
///     const auto goal = distance.Prepare(goalPoint);
///     … distance.Between(distance.Prepare(point), goal) …
class CPrjDistance {
public:
    struct Prepared {
        double x;
        double y;
        double cosine;  ///< of the latitude
    };

    /// In the plane, coordinates as they are.
    CPrjDistance() = default;
    /// In the unit of the radius. Points are longitudes and latitudes.
    static CPrjDistance OnSphere(double radius, double degreesPerUnit = 1.0);
    /// The axes are multiplied by their scales first. Where a map begins again after the width of its world,
    /// the shorter way counts.
    static CPrjDistance InPlane(double xScale, double yScale,
                                double worldWidth = std::numeric_limits<double>::infinity());

    /// As the system itself measures, see CProjectionI::GetDistance.
    static CPrjDistance InUnits(const CProjectionI& system);
    /// In miles, for points in the system's coordinates; in its units when nobody knows what these are.
    static CPrjDistance InMiles(const CProjectionI& system);
    /// In miles as well, but geographic coordinates are laid out on an equidistant cylindrical map, where
    /// lengths are true along the meridians and one parallel. Planar coordinates are measured as they are, in
    /// their own unit.
    static CPrjDistance OnMap(const CProjectionI& system, double trueParallel);
    /// In miles as well, along great circles, but never more than along any line, be it measured on such a
    /// map or in truth. For geographic systems.
    static CPrjDistance BelowMap(const CProjectionI& system, double trueParallel);

    /// A place in space, on the globe or on a map.
    struct SSpot {
        double x;
        double y;
        double z;

        /// The way straight through. It is a little shorter than the distance, but takes no sines.
        double GetChord(const SSpot& other) const {
            const double dx = x - other.x;
            const double dy = y - other.y;
            const double dz = z - other.z;
            return std::sqrt(dx * dx + dy * dy + dz * dz);
        }
    };
    /// In the plane, the map lies flat.
    SSpot GetSpot(const SGeoPoint& point) const;

    Prepared Prepare(const SGeoPoint& point) const;
    /// None when a coordinate was no number.
    std::optional<double> Between(const Prepared& a, const Prepared& b) const;
    std::optional<double> Between(const SGeoPoint& a, const SGeoPoint& b) const {
        return Between(Prepare(a), Prepare(b));
    }
    /// The length of a line through the points.
    std::optional<double> Along(std::span<const SGeoPoint> line) const;
    /// How long a step along x is at a place, next to the same step along y: on a globe, less and less
    /// towards the poles. Angles are true only where steps along x are scaled by it.
    double GetXScale(double y) const {
        return radius_ == 0.0 ? xScale_ / yScale_ : Prepare({.x = 0.0, .y = y}).cosine;
    }
    /// The smallest rectangle that has all places within a distance of a point. Where it passes the seam of
    /// the map, it goes on beyond.
    SGeoExtent Around(const SGeoPoint& point, double distance) const;

    // Where a map begins again after the width of its world, all places lie on it again and again.

    /// A point where it lies next to another one, which may be beyond the seam.
    SGeoPoint Beside(const SGeoPoint& point, const SGeoPoint& neighbour) const;
    /// The same rectangle wherever a dataset may have places of it: it may go on beyond the seams, to have a
    /// country in one piece.
    std::vector<SGeoExtent> Repeat(const SGeoExtent& extent) const;

private:
    double radius_ = 0.0;  ///< 0 in the plane
    double xScale_ = 1.0;  ///< to degrees on a sphere
    double yScale_ = 1.0;
    double worldWidth_ = std::numeric_limits<double>::infinity();  ///< scaled as x
};

/// How many miles one unit of a system's distances has. None when the system has no known unit.
std::optional<double> GetMilesPerUnit(const CProjectionI& system);

inline CPrjDistance::Prepared CPrjDistance::Prepare(const SGeoPoint& point) const {
    SGeoPoint scaled{point.x * xScale_, point.y * yScale_};
    if (radius_ == 0.0) return {scaled.x, scaled.y, 0.0};
    NormalizeGeoPoint(scaled);
    const double latitude = scaled.y * kRadiansPerDegree;
    return {scaled.x * kRadiansPerDegree, latitude, std::cos(latitude)};
}

inline SGeoPoint CPrjDistance::Beside(const SGeoPoint& point, const SGeoPoint& neighbour) const {
    constexpr double kRounding = 1e-14;
    const double apart = (point.x - neighbour.x) * xScale_;
    if (!(std::abs(apart) > worldWidth_ * 0.5)) return point;
    // Both sides of the seam are one place.
    if (std::abs(std::abs(apart) - worldWidth_) <= worldWidth_ * kRounding) return {neighbour.x, point.y};
    return {point.x - std::copysign(worldWidth_ / xScale_, apart), point.y};
}

inline std::optional<double> CPrjDistance::Between(const Prepared& a, const Prepared& b) const {
    double distance;
    if (radius_ == 0.0) {
        double dx = std::abs(a.x - b.x);
        const double dy = a.y - b.y;
        if (dx > worldWidth_ * 0.5) dx = worldWidth_ - dx;
        distance = std::sqrt(dx * dx + dy * dy);
    } else {
        // By half angles: exact for close points, where the cosine of the angle would be all rounding.
        const double sineY = std::sin((a.y - b.y) * 0.5);
        const double sineX = std::sin((a.x - b.x) * 0.5);
        const double chord = std::sqrt(sineY * sineY + a.cosine * b.cosine * sineX * sineX);
        distance = 2.0 * radius_ * std::asin(std::min(chord, 1.0));
    }
    if (!std::isfinite(distance)) return {};
    return distance;
}
