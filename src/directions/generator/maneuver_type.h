#pragma once

#include "directions/items/route_item.h"
#include "directions/network/road_group.h"

/// The type of an item for hosts that draw maneuvers, if its phrases do not name one. `secondAngle` is that
/// of the second of two turns in a row.
ManeuverType GetManeuverType(const CRouteItemI& item, double turnAngle, double secondAngle,
                             const CPathI& path, const CRoadGroupHlp& roads);
