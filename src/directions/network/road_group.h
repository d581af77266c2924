#pragma once

#include "directions/network/directions_network.h"

/// Tells what kinds of roads the elements of a network are.
class CRoadGroupHlp {
public:
    explicit CRoadGroupHlp(const CDirectionsNetworkI& network)
        : network_(network), attribute_(network.FindAttribute(u"ROADGROUP")) {}

    bool HasRoadGroups() const { return attribute_.has_value(); }
    /// RoadClass::unknown on a network without ROADGROUP.
    RoadClass GetGroup(uint32_t element) const {
        return attribute_ ? static_cast<RoadClass>(network_.GetLong(element, *attribute_))
                          : RoadClass::unknown;
    }

private:
    const CDirectionsNetworkI& network_;
    std::optional<uint32_t> attribute_;
};
