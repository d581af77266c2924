#pragma once

#include <cmath>
#include <limits>

#include "projections/distance.h"
#include "search/level/search_level.h"
#include "search/waves/block_array.h"

/// Leads the waves of a search for the shortest way towards each other: A* with averaged potentials. Both use
/// the same estimate, one with the other sign, so that on every path the estimates cancel out where they
/// meet.
class CLengthEstimate {
public:
    /// The level must outlive this. `distance` measures at most as much as streets do.
    CLengthEstimate(CSearchLevel& level, const CPrjDistance& distance)
        : level_(level), distance_(distance), junctions_(level.GetLevel().GetJunctionCount(), kUnread) {}

    void SetStops(const SGeoPoint& departure, const SGeoPoint& arrival) {
        departure_ = distance_.GetSpot(departure);
        arrival_ = distance_.GetSpot(arrival);
    }
    /// Half of the miles that a junction is farther from the arrival than from the departure. A wave has come
    /// there along an edge.
    float Get(uint32_t junction, uint32_t edge, Travel travel) {
        constexpr double kSafeShare = 0.99;  // the earth is no sphere
        CPrjDistance::SSpot& spot = junctions_.At(junction);
        if (spot.x == kUnread.x) [[unlikely]]
            spot = distance_.GetSpot(level_.GetFarEnd(edge, travel));
        const double lead = spot.GetChord(arrival_) - spot.GetChord(departure_);
        return std::isfinite(lead) ? static_cast<float>(kSafeShare / 2 * lead) : 0;
    }

private:
    static constexpr CPrjDistance::SSpot kUnread{std::numeric_limits<double>::infinity(), 0, 0};

    CSearchLevel& level_;
    CPrjDistance distance_;
    CPrjDistance::SSpot departure_{};
    CPrjDistance::SSpot arrival_{};
    CBlockArray<CPrjDistance::SSpot> junctions_;  ///< where they lie, which stays for the next search
};
