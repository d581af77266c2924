#pragma once

#include "directions/network/directions_network.h"

/// The streets that meet the route where it comes from one element of its path to the next, as
/// GetAdjacentElements tells them. None where it turns or stops within a street.
inline std::span<const CDirectionsNetworkI::SAdjacent> GetJunctionRoads(CDirectionsNetworkI& network,
                                                                        uint32_t before, uint32_t after) {
    if (network.GetElement(before).to == 1.0) return network.GetAdjacentElements(before, true, false);
    if (network.GetElement(after).from == 0.0) return network.GetAdjacentElements(after, false, false);
    return {};
}
