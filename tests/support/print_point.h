#pragma once

#include <ostream>

#include "framework/util/geo_extent.h"

/// How a test that fails shows a point.
inline void PrintTo(const SGeoPoint& point, std::ostream* out) {
    constexpr int kDigits = 10;  // of a degree down to a centimetre
    out->precision(kDigits);
    *out << '(' << point.x << ", " << point.y << ')';
}
