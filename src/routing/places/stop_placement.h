#pragma once

#include <vector>

#include "network/level/network_level.h"
#include "routing/places/stop.h"

/// Where on the edges of the lowest level a route may come to a stop and leave it: in both directions of the
/// street, the one along it first, or only on the side that the stop keeps to. Whether both are open does not
/// matter then, but the one side must be.
///
/// Empty for a stop that cannot be placed.
std::vector<SEdgePosition> PlaceStop(const CRtStop& stop, CNetworkLevelI& level);
