#include <algorithm>
#include <cmath>
#include <numbers>

#include "projections/catalogue.h"
#include "projections/map_projections.h"
#include "projections/unit.h"

namespace {

constexpr double kHalfPi = std::numbers::pi / 2.0;

/// Below this a cone is too flat to be told from a cylinder.
constexpr double kSmallestCone = 1e-5;

/// Moves the first standard parallel a little when it lies opposite the second one, where there is no cone.
double KeepApart(double parallel1, double parallel2) {
    constexpr double kSmallestSum = 1e-5;
    return std::abs(parallel1 + parallel2) < kSmallestSum ? kSmallestSum - parallel2 : parallel1;
}

}  // namespace

AlbersEqualArea::AlbersEqualArea(const SSpheroidRow& spheroid, const Parameters& parameters)
    : scaleFactor_(parameters.scaleFactor) {
    const double a = spheroid.semiMajorAxis;
    const double f = spheroid.flattening;
    eccentricity_ = std::sqrt(((1.0 - f) * a + a) / a * f);
    halfInverseEccentricity_ = eccentricity_ > 0.0 ? 1.0 / (2.0 * eccentricity_) : 0.0;
    oneMinusE2_ = 1.0 - eccentricity_ * eccentricity_;
    poleQ_ = 1.0 - oneMinusE2_ * LogTerm(1.0);

    const double parallel2 = parameters.parallel2 * kRadiansPerDegree;
    const double parallel1 = KeepApart(parameters.parallel1 * kRadiansPerDegree, parallel2);
    const auto squaredRadius = [this](double latitude) {
        const double eSine = eccentricity_ * std::sin(latitude);
        const double m = std::cos(latitude) / std::sqrt(1.0 - eSine * eSine);
        return m * m;
    };
    const double m1 = squaredRadius(parallel1);
    const double q1 = AuthalicQ(parallel1);
    const double q2 = AuthalicQ(parallel2);
    coneConstant_ = std::abs(q2 - q1) < 1e-10 ? std::sin((parallel2 + parallel1) * 0.5)
                                              : (m1 - squaredRadius(parallel2)) / (q2 - q1);
    c_ = m1 + coneConstant_ * q1;
    radiusByCone_ = a / kMetresPerMile / coneConstant_;
    originRadius_ = RadiusAt(parameters.latitudeOfOrigin * kRadiansPerDegree);
}

/// ln((1 - e s) / (1 + e s)) / 2e, which becomes -s on a sphere.
double AlbersEqualArea::LogTerm(double sine) const {
    const double eSine = eccentricity_ * sine;
    return eccentricity_ > 0.0 ? halfInverseEccentricity_ * std::log((1.0 - eSine) / (1.0 + eSine)) : -sine;
}

/// Grows with the area between the equator and the latitude.
double AlbersEqualArea::AuthalicQ(double latitude) const {
    const double sine = std::sin(latitude);
    const double eSine = eccentricity_ * sine;
    return oneMinusE2_ * (sine / (1.0 - eSine * eSine) - LogTerm(sine));
}

/// Distance of a parallel from the apex; negative on a cone that opens to the north.
double AlbersEqualArea::RadiusAt(double latitude) const {
    // Rounding can leave a little less than nothing at a pole that is the apex.
    return radiusByCone_ * std::sqrt(std::max(0.0, c_ - coneConstant_ * AuthalicQ(latitude)));
}

void AlbersEqualArea::Forward(SGeoPoint& point) const {
    const double radius = RadiusAt(point.y * kRadiansPerDegree);
    const double angle = coneConstant_ * point.x * kRadiansPerDegree;
    point.x = radius * std::sin(angle) * scaleFactor_;
    point.y = (originRadius_ - radius * std::cos(angle)) * scaleFactor_;
}

std::optional<double> AlbersEqualArea::LatitudeAt(double squaredRadius) const {
    constexpr double kTolerance = 1e-5;
    constexpr int kMaxRounds = 50;

    const double q = (c_ - squaredRadius / (radiusByCone_ * radiusByCone_)) / coneConstant_;
    if (poleQ_ - std::abs(q) < kTolerance) return std::copysign(kHalfPi, q);
    double latitude = std::asin(q * 0.5);
    for (int round = 0; round < kMaxRounds; ++round) {
        const double sine = std::sin(latitude);
        const double eSine = eccentricity_ * sine;
        const double w = 1.0 - eSine * eSine;
        const double step = w * w / (2.0 * std::cos(latitude)) * (q / oneMinusE2_ - sine / w + LogTerm(sine));
        latitude += step;
        if (std::abs(step) <= kTolerance) return latitude;
    }
    return {};
}

/// The angle at the apex, 0 on the central meridian.
double AlbersEqualArea::AngleAt(double x, double toApex) const {
    return coneConstant_ < 0.0 ? std::atan2(-x, -toApex) : std::atan2(x, toApex);
}

bool AlbersEqualArea::Inverse(SGeoPoint& point) const {
    if (std::abs(coneConstant_) < kSmallestCone) return false;
    const double x = point.x / scaleFactor_;
    const double toApex = originRadius_ - point.y / scaleFactor_;
    const std::optional<double> latitude = LatitudeAt(x * x + toApex * toApex);
    if (!latitude) return false;
    point.x = AngleAt(x, toApex) / (coneConstant_ * kRadiansPerDegree);
    point.y = *latitude / kRadiansPerDegree;
    return true;
}

void AlbersEqualArea::ForwardBox(SGeoExtent& extent) const {
    SGeoExtent box;
    const auto addMeridian = [&](double longitude) {
        SGeoPoint ends[] = {{longitude, extent.top}, {longitude, extent.bottom}};
        for (SGeoPoint& end : ends)
            Forward(end);
        ExtendBounds(box, ends);
    };
    addMeridian(extent.left);
    addMeridian(extent.right);
    // Parallels reach farthest left, right, up and down where their angle is a multiple of 90 degrees.
    for (const double angle : {-180.0, -90.0, 0.0, 90.0}) {
        const double longitude = angle / coneConstant_;
        if (extent.left <= longitude && longitude <= extent.right) addMeridian(longitude);
    }
    extent = box;
}

bool AlbersEqualArea::InverseBox(SGeoExtent& extent) const {
    if (std::abs(coneConstant_) < kSmallestCone) return false;
    const double left = extent.left / scaleFactor_;
    const double right = extent.right / scaleFactor_;
    const double near = originRadius_ - extent.top / scaleFactor_;
    const double far = originRadius_ - extent.bottom / scaleFactor_;

    // Latitudes depend on the distance from the apex alone.
    const double nearestX = std::clamp(0.0, left, right);
    const double nearestY = std::clamp(0.0, near, far);
    const double farthestX = std::max(-left, right);
    const double farthestY = std::max(-near, far);
    const auto inner = LatitudeAt(nearestX * nearestX + nearestY * nearestY);
    const auto outer = LatitudeAt(farthestX * farthestX + farthestY * farthestY);
    if (!inner || !outer) return false;
    extent.top = std::max(*inner, *outer) / kRadiansPerDegree;
    extent.bottom = std::min(*inner, *outer) / kRadiansPerDegree;

    // Longitudes are the angles under which the apex sees the corners, unless the box lies across the cut
    // behind the apex. Between the cut and the map's edge there is no ground.
    extent.left = -180.0;
    extent.right = 180.0;
    const bool acrossCut = left <= 0.0 && right >= 0.0 && (coneConstant_ < 0.0 ? far >= 0.0 : near <= 0.0);
    if (acrossCut) return true;
    const double degrees = 1.0 / (coneConstant_ * kRadiansPerDegree);
    const auto [west, east] = std::minmax({AngleAt(left, near) * degrees, AngleAt(left, far) * degrees,
                                           AngleAt(right, near) * degrees, AngleAt(right, far) * degrees});
    extent.left = std::max(west, -180.0);
    extent.right = std::min(east, 180.0);
    return extent.left <= extent.right;
}
