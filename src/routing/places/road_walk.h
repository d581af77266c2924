#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "routing/places/street_map.h"

/// The way along a road, edge by edge.
using RoadWay = std::vector<SEdgeStretch<float>>;

/// Goes along a road for some miles. `findNext` answers on which edge a way goes on; where there is none, it
/// ends. Nobody drives round and round: where the road comes back to a street of the way, the way ends behind
/// that street. The plain exception unless `miles` is finite and above 0.
RoadWay FollowRoad(SEdgePosition start, double miles, CStreetMap& map,
                   const std::function<std::optional<uint32_t>(const RoadWay& way)>& findNext);
