#pragma once

#include "directions/network/directions_network.h"

/// The streets that the route passes at the junction between two successive elements of its path, as
/// GetAdjacentElements tells them. None where the route turns or stops within a street.
inline std::span<const CDirectionsNetworkI::SAdjacent> GetJunctionRoads(CDirectionsNetworkI& network,
                                                                        uint32_t before, uint32_t after) {
    if (network.GetElement(before).to == 1.0) return network.GetAdjacentElements(before, true, false);
    if (network.GetElement(after).from == 0.0) return network.GetAdjacentElements(after, false, false);
    return {};
}
