#pragma once

#include "directions/items/route_item.h"
#include "directions/network/road_group.h"

/// What an item is to hosts that draw maneuvers, unless its text says it. The angles are those of its turn
/// and of a second one.
ManeuverType GetManeuverType(const CRouteItemI& item, double turnAngle, double secondAngle,
                             const CPathI& path, const CRoadGroupHlp& roads);
