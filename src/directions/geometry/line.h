#pragma once

#include <span>

#include "directions/network/attribute.h"
#include "projections/distance.h"

// Lines of streets and parts of them. Lengths are those of `distance`; fractions are of the line's length,
// from 0 to 1. kXJUnspecified for a length that cannot be measured.

/// The part of a line between two fractions. It has at least two points, also when these are one place.
CDirShapeI CutLine(std::span<const SGeoPoint> line, double from, double to, const CPrjDistance& distance);
/// The line must have points.
SGeoPoint GetPointAt(std::span<const SGeoPoint> line, double fraction, const CPrjDistance& distance);
