#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "directions/network/directions_network.h"
#include "directions/network/road_group.h"

/// Finds the roads of some classes that cross a route.
class CCrossRoads {
public:
    /// The network must outlive this.
    CCrossRoads(CDirectionsNetworkI& network, std::vector<RoadClass> classes)
        : network_(network),
          groups_(network),
          names_(network.GetAttributes().FindBaseNames()),
          classes_(std::move(classes)) {}

    /// The name of the first road that crosses at the start of an element of the path; empty without one.
    std::u16string_view FindName(uint32_t element) const;

private:
    bool IsCrossing(uint32_t road, uint32_t before, uint32_t after) const;

    CDirectionsNetworkI& network_;
    CRoadGroupHlp groups_;
    std::vector<uint32_t> names_;  ///< the attributes with the names of a street
    std::vector<RoadClass> classes_;
};
