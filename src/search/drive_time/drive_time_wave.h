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

/// Moves from its starts over one level, cheapest way first, as far as the largest of some limits. Closed
/// directions and banned turns count; barriers and preferences do not.
class CDTWave {
public:
    /// The limits rise. The level must outlive this.
    CDTWave(CSearchLevel& level, Travel travel, std::vector<float> limits);

    void AddStart(const SWavePoint& start);
    /// Goes on from one edge. False when there is nothing left within the limits.
    bool Step();

    /// How many of the limits the wave still goes for, the smallest ones.
    size_t GetOpenCount() const { return openCount_; }
    /// Leaves it to another wave to go on to the largest of them, and looks for no more exits.
    void LeaveToUpperLevel();

    /// What lies within a limit, in the order of the edges. When it was left to another wave, this has what
    /// the wave had reached until then, and what it reached later for smaller ones.
    std::vector<SDTEdgePortion> GetPortions(size_t limit) const;
    /// The places in the next higher level where another wave can go on.
    const std::vector<SWavePoint>& GetExits() const { return exits_; }
    uint32_t GetJunctionCount() const { return junctionCount_; }
    /// The cost of the farthest junction so far.
    float GetCost() const { return cost_; }

private:
    /// The cheapest way over an edge.
    struct SArrival {
        float cost = kNoWay;  ///< at the end of the edge
        float entryCost = kNoWay;
        float start = 0;  ///< where the wave entered the edge, in percent of the way over it
    };
    struct SJunction {
        float limit = kNoWay;  ///< who arrives at this cost finds nothing new
        bool isExpanded = false;
    };

    void Enter(uint32_t edge, uint32_t junction, const SArrival& arrival);
    void ExpandJunction(const SWaveEntry& arrival);
    void AddExit(uint32_t edge, float cost);

    CSearchLevel& level_;
    Travel travel_;
    bool countsBans_;
    std::vector<float> limits_;
    size_t openCount_;
    float reach_;                     ///< all is known that costs less, or will be when the wave has ended
    CBlockArray<SArrival> arrivals_;  ///< by edge
    CBlockArray<SJunction> junctions_;
    CWaveHeap queue_{};
    bool looksForExits_ = true;
    std::vector<SWavePoint> exits_{};
    uint32_t edgeCount_ = 0;  ///< those with an arrival
    uint32_t junctionCount_ = 0;
    float cost_ = 0;
};
