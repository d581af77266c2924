#pragma once

#include <optional>

#include "routing/places/stop.h"
#include "routing/places/street_map.h"
#include "search/stop_position.h"

/// A flag's place on the edge along its street or on the one against it. kXJUnexpected when there is no such
/// street.
SEdgePosition GetEdgePosition(const CRtFlag& flag, bool isAlong, CNetworkLevelI& level);

/// Finds out where on the edges of the lowest level a route may come to a stop. That is on the side to which
/// the stop keeps, or in both directions of its street, the one along it first. Within a metre of a junction,
/// it is at the ends of all streets there. The search finds out whether it may drive there, and the router
/// says from which of these places it goes on. None for a stop that cannot be placed.
std::optional<SStopPosition> PlaceStop(const CRtStop& stop, CStreetMap& map);
