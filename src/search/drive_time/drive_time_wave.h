#pragma once

#include <cstdint>
#include <vector>

#include "network/maps/edge_stretch.h"
#include "search/level/search_level.h"
#include "search/waves/block_array.h"
#include "search/waves/simple_wave.h"

/// A search that moves from its starts over one level, the cheapest way first, up to the largest of some
/// limits. It obeys one-way streets and banned turns, but no barriers and no preferences.
class CDTWave {
public:
    /// The limits must ascend. The level must outlive this.
    CDTWave(CSearchLevel& level, Travel travel, std::vector<float> limits);

    void AddStart(const SWavePoint& start);
    /// Goes on from one edge. False when there is nothing left within the limits.
    bool Step();

    /// For how many of the limits this wave still searches. These are the smallest ones.
    size_t GetOpenCount() const { return openCount_; }
    /// Gives up the largest of these limits, for which another wave goes on, and looks for no more exits.
    void LeaveToUpperLevel();

    /// What was reached within a limit, in the order of the edges. For a limit that was given up, this is
    /// what the wave had reached by then, and what it reached later for smaller limits.
    std::vector<SEdgeStretch<float>> GetPortions(size_t limit) const;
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
        float limit = kNoWay;  ///< an arrival at this cost finds nothing new
        bool isExpanded = false;
    };

    void Enter(uint32_t edge, uint32_t junction, const SArrival& arrival);
    void ExpandJunction(const SWaveEntry<uint32_t>& arrival);
    void AddExit(uint32_t edge, float cost);

    CSearchLevel& level_;
    Travel travel_;
    bool countsBans_;
    std::vector<float> limits_;
    size_t openCount_;
    float reach_;                     ///< when the wave has ended, it knows all that costs less
    CBlockArray<SArrival> arrivals_;  ///< by edge
    CBlockArray<SJunction> junctions_;
    CWaveQueue<> queue_{WaveOrder::least};  ///< limits and exits rely on the order
    bool looksForExits_ = true;
    std::vector<SWavePoint> exits_{};
    uint32_t edgeCount_ = 0;  ///< edges that have an arrival
    uint32_t junctionCount_ = 0;
    float cost_ = 0;
};
