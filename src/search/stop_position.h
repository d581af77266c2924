#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/util/geo_extent.h"
#include "network/maps/edge_stretch.h"

/// A stop as it lies on the lowest level of a network.
struct SStopPosition {
    std::u16string name{};
    std::vector<SEdgePosition> places{};  ///< where a route may come to it and leave it; any of them will do
    SGeoPoint point{};
    /// The edges on which a driver comes to the place where a search goes on, the last one first.
    std::vector<uint32_t> drivenBefore{};
};
