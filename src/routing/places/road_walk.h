#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "routing/places/street_map.h"

/// The way along a road for some miles, edge by edge. `findNext` answers on which edge the road goes on after
/// another one; where there is none, the way ends. The plain exception unless `miles` is more than 0 and a
/// number.
std::vector<SEdgeStretch<float>> FollowRoad(
    SEdgePosition start, double miles, CStreetMap& map,
    const std::function<std::optional<uint32_t>(uint32_t edge)>& findNext);
