#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "network/topology/star.h"
#include "search/level/weight_evaluator.h"
#include "search/waves/block_array.h"
#include "search/waves/turn_ways.h"
#include "search/waves/wave_queue.h"

/// Where a wave begins, and what was spent to come there.
struct SWavePoint {
    uint32_t edge;
    float percent;
    float cost = 0;
    uint32_t id = 0;    ///< whatever the caller knows it by
    float seconds = 0;  ///< driven to come there; counted only when costs depend on the time
    /// The edges of the lowest level on which a driver came there before the search, the last one first.
    std::span<const uint32_t> drivenBefore{};
};

/// Where a wave may go on in the next higher level.
struct SLevelExit {
    SWavePoint place;                 ///< its cost counts from the end of the lower way
    WayNumber lowerWay;               ///< by which the wave came there
    std::optional<uint32_t> start{};  ///< the id of the start that lies there itself; nothing was driven then
};

/// The cheapest way found from a start of a wave over a whole edge, or from the start on it.
struct SWaveLabel {
    float cost = kNoWay;
    WayNumber predecessor = WayNumber::none;  ///< the way before; itself when the start lies on its edge
};

/// How a wave comes to a junction.
using SWaveArrival = SWaveEntry<WayNumber>;

/// How a wave goes on over one more edge.
struct SWaveStep {
    WayNumber from;  ///< the way by which it came
    uint32_t edge;
    uint32_t junction;  ///< to which the edge leads
    float entryCost;    ///< from the start of the wave as far as to the edge; kNoWay where one may not turn
    float edgeCost;
    float seconds = 0;  ///< from the start of the wave over the whole edge, see SWavePoint
};

/// What a wave knows of a junction.
struct SWaveJunction {
    /// Whether an arrival at some cost could as well stay away. Where the partner set out from an edge that
    /// leads to the junction, the waves may meet on it.
    bool FindsNothingNew(float cost) const { return isExpanded && cost > limit && !isBehindPartner; }

    /// An arrival at a higher cost waits until the junction is expanded, and finds nothing new from then on:
    /// each way on was entered at less, or leads to a junction where it would find nothing new.
    float limit = kNoWay;
    bool isExpanded = false;  ///< whether the wave went on from there
    bool isBehindPartner = false;
};

/// How far a wave has come.
struct SWaveProgress {
    uint32_t exitCount = 0;   ///< junctions at which exits were found
    uint32_t edgeCount = 0;   ///< edges that have a label
    float radius = 0;         ///< the highest cost at a junction that was expanded
    SWaveArrival farthest{};  ///< by which it came there
};

/// What a wave keeps of each way.
struct SWayArrays {
    explicit SWayArrays(uint32_t levelEdges)
        : labels(levelEdges, {}), areKept(levelEdges, false), seconds(levelEdges, 0) {}

    void MakeRoomFor(WayNumber way) {
        VisitAll([way](auto& array) { array.MakeRoomFor(way); });
    }
    void Clear() {
        VisitAll([](auto& array) { array.Clear(); });
    }

    CBlockArray<SWaveLabel, WayNumber> labels;
    /// Whether the label was final before the wave used edges to be avoided, and stays.
    CBlockArray<bool, WayNumber> areKept;
    CBlockArray<float, WayNumber> seconds;  ///< of driving, when costs depend on the time

private:
    template <class Visit>
    void VisitAll(Visit visit) {
        auto& [first, second, third] = *this;  // does not compile when one is missing
        visit(first), visit(second), visit(third);
    }
};

/// One of two searches that look for each other. It moves along the edges from the departure, or back along
/// them from the arrival.
struct CSimpleWave : SWaveProgress, SWayArrays {
    CSimpleWave(Travel direction, uint32_t levelEdges, uint32_t levelJunctions)
        : SWayArrays(levelEdges),
          travel(direction),
          ways(levelEdges, direction),
          junctions(levelJunctions, {}) {}

    /// Whether a way is only that from a start over its edge.
    bool IsStart(WayNumber way) const { return labels[way].predecessor == way; }
    bool HasStartOn(uint32_t edge) const {
        bool hasStart = false;
        ways.VisitWaysOnto(edge, [&](WayNumber way) { hasStart |= IsStart(way); });
        return hasStart;
    }
    /// Forgets the last search, but keeps its memory.
    void Clear(WaveOrder order) {
        static_cast<SWaveProgress&>(*this) = {};
        SWayArrays::Clear();
        ways.Clear();
        junctions.Clear();
        queue.Clear(order);
        deferredStarts.clear();
        deferred.clear();
        starts.clear();
        exits.clear();
    }
    /// The ways that led from a start to one of them, the last one first.
    std::vector<WayNumber> TracePath(WayNumber way) const {
        std::vector<WayNumber> path{way};
        while (!IsStart(path.back()))
            path.push_back(labels[path.back()].predecessor);
        return path;
    }

    Travel travel;
    CTurnWays ways;
    const CSimpleWave* below = nullptr;  ///< the one that came up to this level, if any
    CBlockArray<SWaveJunction> junctions;
    CWaveQueue<WayNumber> queue{};
    // What would drive along an edge to be avoided waits until nothing else leads on.
    std::vector<SWavePoint> deferredStarts{};
    std::vector<SWaveStep> deferred{};
    std::unordered_map<WayNumber, SWavePoint> starts{};  ///< by the ways that begin there
    std::vector<SLevelExit> exits{};

    /// When it is after so many seconds of driving. None when costs do not depend on the time.
    std::optional<double> GetTimeAfter(float secondsDriven) const {
        return clock ? std::optional((*clock)(secondsDriven)) : std::nullopt;
    }
    /// Tells GetTimeAfter; null when costs do not depend on the time.
    const std::function<double(float seconds)>* clock = nullptr;
};
