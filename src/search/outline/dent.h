#pragma once

#include <cstdint>
#include <vector>

#include "search/outline/line_finder.h"

/// An edge of an outline, which runs clockwise around its zone.
struct SRingEdge {
    SGeoPoint from;
    SGeoPoint to;
};

/// Draws an edge in towards the streets that can be seen from its middle. Answers the points to insert into
/// it; none where a street leads along the edge.
std::vector<SGeoPoint> BuildDent(const CDTLineFinder& streets, const SRingEdge& edge, double radius,
                                 uint32_t sectorCount);
