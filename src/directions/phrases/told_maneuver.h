#pragma once

#include "directions/items/route_item.h"

/// Notes what a word of its phrase says of an item. Two turns that are told one after the other become one
/// maneuver of both.
void SetItemManeuverType(CRouteItemI& item, ManeuverType type);
