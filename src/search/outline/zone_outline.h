#pragma once

#include <cstdint>
#include <vector>

#include "framework/object/ui_context.h"
#include "search/outline/shape_store.h"

inline constexpr uint32_t kUsualSectorCount = 72;

/// Draws a ring, clockwise, around the streets that were reached from a point. The ring has a corner in each
/// of `sectorCount` sectors around that point (3 to 1000, or else the usual number), goes around everything
/// that lies farther out, and is drawn in where no streets are near it. Empty when there are no streets.
std::vector<SGeoPoint> ComputeZoneOutline(const SDTLines& streets, SGeoPoint start, uint32_t sectorCount,
                                          XJ::CProgressIndI& progress, CGenericBrkI& breaker);

/// Leaves out points of a ring that repeat the one before or lie on the straight way between their
/// neighbours.
void RemoveDegeneratePoints(std::vector<SGeoPoint>& ring);
