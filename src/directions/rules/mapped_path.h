#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "directions/network/directions_network.h"
#include "directions/network/road_group.h"

/// A route in more detail: ramps and roundabouts of upper levels, or all streets of them, are taken apart
/// into the streets of the lowest level that the route drives there.
class CMappedPathBrowser {
public:
    struct Street {
        bool IsPart() const { return number != element; }

        uint32_t element;    ///< of the path
        uint32_t number;     ///< in the network: that of the element, or of a part of it
        double start = 0.0;  ///< where it begins, as a fraction of the element
        // Whether the route comes through the junctions at its ends.
        bool passesStart = true;
        bool passesEnd = true;
    };

    /// The network must outlive this, and tell road groups.
    CMappedPathBrowser(CDirectionsNetworkI& network, bool ofAllStreets);

    void SetPath(const CPathI& path);
    const std::vector<Street>& GetStreets() const { return streets_; }

private:
    void AddParts(uint32_t element);

    CDirectionsNetworkI& network_;
    CRoadGroupHlp groups_;
    std::optional<uint32_t> length_;
    bool ofAllStreets_;
    std::vector<Street> streets_{};
};
