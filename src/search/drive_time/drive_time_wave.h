#pragma once

#include <cstdint>
#include <vector>

#include "search/level/search_level.h"
#include "search/waves/block_array.h"
#include "search/waves/simple_wave.h"

/// The part of an edge that was reached, in percent of its length from where it is entered.
struct SDTEdgePortion {
    uint32_t edge;
    float from;
    float to;
};

/// Moves from its starts over one level, cheapest way first, and keeps for each limit what it reaches at no
/// higher cost. Closed directions and banned turns count; barriers and preferences do not.
class CDTWave {
public:
    /// The limits rise. The level must outlive this.
    CDTWave(CSearchLevel& level, Travel travel, std::vector<float> limits);

    void AddStart(const SWavePoint& start);
    /// Goes on from one edge. False when there is nothing left within the limits.
    bool Step();
    /// Keeps nothing more for a limit, and looks for no more exits.
    void LeaveToUpperLevel(size_t limit);
    bool IsOpen(size_t limit) const { return zones_[limit].isOpen; }

    const std::vector<SDTEdgePortion>& GetPortions(size_t limit) const { return zones_[limit].portions; }
    /// The places in the next higher level where another wave can go on.
    const std::vector<SWavePoint>& GetExits() const { return exits_; }
    uint32_t GetJunctionCount() const { return junctionCount_; }
    /// The cost of the farthest junction so far.
    float GetCost() const { return cost_; }

private:
    struct SArrival {
        float cost = kNoWay;  ///< at the end of the edge
        float entryCost = kNoWay;
        float start = 0;  ///< where the wave entered the edge, in percent of the way over it
        uint32_t junction = 0;
    };
    struct SZone {
        float limit;
        bool isOpen = true;
        std::vector<SDTEdgePortion> portions{};
    };

    /// Keeps the cheaper one of two ways over an edge. Answers at which cost the edge is entered.
    float Enter(uint32_t edge, const SArrival& arrival);
    void Record(uint32_t edge, const SArrival& arrival);
    void LeaveJunction(uint32_t edge, const SArrival& arrival);
    void AddExit(uint32_t edge, float cost);

    CSearchLevel& level_;
    Travel travel_;
    bool countsBans_;
    std::vector<SZone> zones_;
    float horizon_;                   ///< the largest limit that is open
    CBlockArray<SArrival> arrivals_;  ///< by edge
    /// By junction: all ways on from there were entered at less. So an arrival at this cost finds nothing
    /// new.
    CBlockArray<float> closedFrom_;
    CWaveHeap queue_{};
    bool looksForExits_;
    std::vector<SWavePoint> exits_{};
    uint32_t junctionCount_ = 0;
    float cost_ = 0;
};
