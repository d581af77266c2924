#pragma once

#include "framework/util/geo_extent.h"

// Longitudes and latitudes in degrees.

/// One turn back into -180 to 180, when it takes no more than one.
constexpr double WrapLongitude(double longitude) {
    if (longitude < -180.0) return longitude + 360.0;
    if (longitude > 180.0) return longitude - 360.0;
    return longitude;
}

/// Any number of turns back into -180 to 180.
double NormalizeLongitude(double longitude);

/// Longitude into -180 to 180 and latitude into -90 to 90; a point beyond a pole comes down on the other
/// side.
void NormalizeGeoPoint(SGeoPoint& point);

/// True for an empty extent.
bool IsGeoExtentInRange(const SGeoExtent& extent);

// Both bring the sides back into -180 to 180, the first by one turn at most. An extent that then lies across
// the 180th meridian becomes one around the whole world.
void WrapExtentLongitudes(SGeoExtent& extent);
void NormalizeExtentLongitudes(SGeoExtent& extent);
