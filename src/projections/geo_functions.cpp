/*
 * Brings longitudes and latitudes back into their ranges. Points are folded over the poles, while
 * extents only have their two sides turned, by the function that TurnSides is given. Empty extents
 * pass unchanged.
 */
#include "projections/geo_functions.h"

#include <cmath>

namespace {

/// An extent this wide is the whole world; less would make it depend on the last bit of its sides.
constexpr double kWholeWorld = 360.0 - 1e-9;

void TurnSides(SGeoExtent& extent, double (*turn)(double)) {
    if (extent.IsEmpty()) return;
    const double width = extent.right - extent.left;
    extent.left = turn(extent.left);
    extent.right = turn(extent.right);
    // The width has to be taken before turning, which hides it. Sides of 170 and 190 become 170
    // and -170, out of order, so the whole world is returned.
    if (width >= kWholeWorld || extent.left > extent.right || (extent.left == extent.right && width > 0.0)) {
        extent.left = -180.0;
        extent.right = 180.0;
    }
}

}  // namespace

double NormalizeLongitude(double longitude) {
    // fmod leaves less than a full turn, so one wrap is enough: 550 gives 190, then -170.
    return std::abs(longitude) > 180.0 ? WrapLongitude(std::fmod(longitude, 360.0)) : longitude;
}

void NormalizeGeoPoint(SGeoPoint& point) {
    point.x = NormalizeLongitude(point.x);
    point.y = NormalizeLongitude(point.y);
    if (std::abs(point.y) <= 90.0) return;
    // A latitude of 100 becomes 80, on the meridian half a turn away.
    point.y = std::copysign(180.0, point.y) - point.y;
    point.x = WrapLongitude(point.x + 180.0);
}

bool IsGeoExtentInRange(const SGeoExtent& extent) {
    return extent.IsEmpty() ||
           (extent.left >= -180.0 && extent.right <= 180.0 && extent.bottom >= -90.0 && extent.top <= 90.0);
}

void WrapExtentLongitudes(SGeoExtent& extent) {
    TurnSides(extent, WrapLongitude);
}

void NormalizeExtentLongitudes(SGeoExtent& extent) {
    TurnSides(extent, NormalizeLongitude);
}
