#pragma once

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

#include "network/topology/star.h"
#include "search/waves/block_array.h"

/// Numbers for the ways by which a wave comes to edges. Mostly the cheapest way onto an edge is all that
/// counts, and has the edge's own number. But one that is in the midst of a banned turn does not lead on
/// everywhere, as a dearer one may. So for each turn on which the wave may be, the edge has a further number.
class CTurnWays {
public:
    /// Edges in the order in which the wave came to them, from the one with which the turn begins. What was
    /// driven before a start stands there as one edge, with a number beyond those of the level.
    using Way = std::vector<uint32_t>;

    /// Of the numbers beyond those of the edges, each of the two waves uses every other one.
    CTurnWays(uint32_t edges, Travel travel)
        : edges_(edges), first_(edges + static_cast<uint32_t>(travel)), newestOnto_(edges, CStar::kNoEdge) {}

    bool IsEdge(uint32_t way) const { return way < edges_; }
    uint32_t GetLastEdge(uint32_t way) const { return IsEdge(way) ? way : Get(way).edges->back(); }
    Way GetEdges(uint32_t way) const { return IsEdge(way) ? Way{way} : *Get(way).edges; }
    uint32_t GetNumber(Way edges) {
        const uint32_t next = first_ + 2 * static_cast<uint32_t>(ways_.size());
        const auto [known, isNew] = numbers_.try_emplace(std::move(edges), next);
        if (isNew) {
            uint32_t& newest = newestOnto_.At(known->first.back());
            ways_.push_back({&known->first, std::exchange(newest, next)});
        }
        return known->second;
    }
    void Clear() {
        ways_.clear();
        numbers_.clear();
        newestOnto_.Clear();
    }

    /// Calls `visit` with the number of every way onto an edge.
    template <class Visit>
    void VisitWaysOnto(uint32_t edge, Visit visit) const {
        visit(edge);
        if (ways_.empty()) return;
        for (uint32_t way = newestOnto_[edge]; way != CStar::kNoEdge; way = Get(way).older)
            visit(way);
    }

private:
    struct SWay {
        const Way* edges;
        uint32_t older;  ///< way onto the same edge; kNoEdge after the last one
    };

    const SWay& Get(uint32_t way) const { return ways_[(way - first_) / 2]; }

    uint32_t edges_;
    uint32_t first_;
    std::vector<SWay> ways_{};
    std::map<Way, uint32_t> numbers_{};
    CBlockArray<uint32_t> newestOnto_;  ///< by edge
};
