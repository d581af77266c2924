#pragma once

#include <cstdint>
#include <vector>

#include "framework/object/ui_context.h"
#include "search/outline/shape_store.h"

inline constexpr uint32_t kUsualSectorCount = 72;

/// Draws a ring, clockwise, around streets that were reached from a point. It has a corner in each of so many
/// sectors around that point (3 to 1000, or else the usual number), goes around all that lies farther out,
/// and is drawn in where streets keep away from it. Empty when there is nothing to go around.
std::vector<SGeoPoint> ComputeZoneOutline(const CDTShapeStore& streets, SGeoPoint start, uint32_t sectorCount,
                                          XJ::CProgressIndI& progress, CGenericBrkI& breaker);

/// Leaves out points of a ring that repeat the one before or lie on the straight way between their
/// neighbours.
void RemoveDegeneratePoints(std::vector<SGeoPoint>& ring);
