#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "directions/path/path.h"
#include "directions/rules/side_roads.h"

/// What counts for a pedestrian who keeps to one side of a street of the route.
struct SStreetSideRecord {
    enum class Turn : uint8_t { none, right, left, back };

    // At the end of the street.
    SSideRoads roads{};
    Turn turn = Turn::none;
    CDirStopI::Side wanted = CDirStopI::Side::none;  ///< by a stop on it
};

/// Chooses a side for each street, so that as few roads as possible have to be crossed along the whole route.
/// On the last street it is the right side, unless a stop wants the left one.
std::vector<CDirStopI::Side> ChooseStreetSides(std::span<const SStreetSideRecord> streets);

/// Knows on which sides of the streets a route runs, and which roads it passes, by the elements of its path.
class CStreetSideCalcIm {
public:
    /// CNotSupportedException for a network without shapes, which must outlive this.
    explicit CStreetSideCalcIm(CDirectionsNetworkI& network) : azimuths_(network), roads_(network) {}

    void Compute(const CPathI& path);
    /// The side on which the route runs.
    CDirStopI::Side GetSide(uint32_t street) const { return sides_[street]; }
    /// At the end of a street.
    const SSideRoads& GetRoads(uint32_t street) const { return records_[street].roads; }

private:
    CElementAzimuths azimuths_;
    CSideValencyCalcIm roads_;
    std::vector<SStreetSideRecord> records_{};
    std::vector<CDirStopI::Side> sides_{};
};
