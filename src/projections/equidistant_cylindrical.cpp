/*
 * Converts between degrees and miles on a map by two constant factors, one for each axis, which
 * the constructor derives from the spheroid and the standard parallel. Forward calls multiply by
 * them. Inverse calls divide, then pull a latitude that rounding has pushed past a pole back onto
 * it.
 */
#include <cmath>
#include <numbers>

#include "projections/catalogue.h"
#include "projections/map_projections.h"
#include "projections/unit.h"

namespace {

/// Rounding must not carry a pole beyond itself, to the other side of the earth.
double HoldAtPole(double latitude) {
    constexpr double kRounding = 1e-12;
    const double beyond = std::abs(latitude) - 90.0;
    // Only an excess below 9e-11 degrees counts as rounding; 90.001 is returned unchanged.
    return beyond > 0.0 && beyond < kRounding * 90.0 ? std::copysign(90.0, latitude) : latitude;
}

}  // namespace

EquidistantCylindrical::EquidistantCylindrical(const SSpheroidRow& spheroid, double standardParallel) {
    const double circumference = spheroid.semiMajorAxis / kMetresPerMile * 2.0 * std::numbers::pi;
    // At a standard parallel of 60 degrees, a degree of longitude gets half the miles of a degree
    // of latitude.
    milesPerLongitude_ = std::cos(standardParallel * kRadiansPerDegree) * circumference / 360.0;
    milesPerLatitude_ = circumference / 360.0;
}

bool EquidistantCylindrical::Inverse(SGeoPoint& point) const {
    point.x /= milesPerLongitude_;
    point.y = HoldAtPole(point.y / milesPerLatitude_);
    return true;
}

void EquidistantCylindrical::ForwardBox(SGeoExtent& extent) const {
    extent.left *= milesPerLongitude_;
    extent.right *= milesPerLongitude_;
    extent.top *= milesPerLatitude_;
    extent.bottom *= milesPerLatitude_;
}

bool EquidistantCylindrical::InverseBox(SGeoExtent& extent) const {
    extent.left /= milesPerLongitude_;
    extent.right /= milesPerLongitude_;
    extent.top = HoldAtPole(extent.top / milesPerLatitude_);
    extent.bottom = HoldAtPole(extent.bottom / milesPerLatitude_);
    return true;
}
