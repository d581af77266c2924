#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "directions/geometry/angle_attributes.h"
#include "directions/network/directions_network.h"
#include "directions/network/road_group.h"

/// Judges which branch a route takes where its road forks.
class CForkRecognize {
public:
    enum class Branches : uint8_t {
        all,
        /// Only branches of the same class as the road that leads there. Where other roads come in, or where
        /// a road only splits into its two carriageways, there is no fork.
        ofOneKind,
    };

    /// The network must outlive this.
    explicit CForkRecognize(CDirectionsNetworkI& network, Branches counted = Branches::all);

    /// None when the road does not fork between two elements of the network that follow each other.
    std::optional<ForkSide> Recognize(uint32_t before, uint32_t after);

private:
    struct SForkBranch {
        uint32_t element;
        int32_t deviation;  ///< from the direction of the route, in degrees to the right
    };

    std::optional<uint32_t> FindRoadToFork(uint32_t before, uint32_t after);
    bool DoOthersComeIn(uint32_t after);
    void CollectBranches(uint32_t road, uint32_t before, uint32_t after);
    bool PutTakenFirst(uint32_t after);
    bool IsOneNamedRoad(uint32_t after) const;
    std::optional<ForkSide> DecideSide(uint32_t before) const;

    /// In degrees to the right: 0 is straight on.
    double GetTurnAngle(uint32_t before, uint32_t after) const;
    std::optional<double> GetShapeAzimuth(uint32_t element, ElementEnd end) const;

    CDirectionsNetworkI& network_;
    CRoadGroupHlp roadGroups_;
    Branches counted_;
    std::optional<uint32_t> fromAzimuth_;
    std::optional<uint32_t> toAzimuth_;
    std::optional<uint32_t> shape_;
    std::optional<uint32_t> sign_;
    std::optional<uint32_t> roadSplit_;
    std::vector<uint32_t> names_;
    std::vector<SForkBranch> branches_{};
};
