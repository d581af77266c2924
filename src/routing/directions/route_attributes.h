#pragma once

#include "directions/network/attribute.h"
#include "routing/costs/road_groups.h"
#include "routing/directions/route_elements.h"

/// The attributes that a street network has by itself, whatever directions ask for. What is handed in must
/// outlive them.
CNetworkAttributeColl CreateSourceAttributes(const CRouteDSSourceConvertor& elements,
                                             CNetworkRoadGroupCalcI& roadGroups);
