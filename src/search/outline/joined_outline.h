#pragma once

#include <vector>

#include "framework/util/geo_extent.h"

/// Draws a ring around all that lies within one outline or the other. Both run clockwise around the same
/// start, and so does the ring.
std::vector<SGeoPoint> JoinOutlines(const std::vector<SGeoPoint>& outline,
                                    const std::vector<SGeoPoint>& other, SGeoPoint start);
