#pragma once

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

#include "network/topology/star.h"
#include "search/waves/block_array.h"

/// A way by which a wave comes to an edge, see CTurnWays.
enum class WayNumber : uint32_t { none = CStar::kNoEdge };

/// The cheapest way onto an edge. It has the edge's own number.
constexpr WayNumber CheapestWayOnto(uint32_t edge) {
    return WayNumber{edge};
}

/// Numbers for the ways by which a wave comes to edges. Mostly the cheapest way onto an edge is all that
/// counts. But one that is in the midst of a banned turn does not lead on everywhere, as a dearer one may. So
/// for each turn on which the wave may be, the edge has a further number.
class CTurnWays {
public:
    /// Edges in the order in which the wave came to them, from the one with which the turn begins. What was
    /// driven before a start stands there as one edge, with a number beyond those of the level.
    using Way = std::vector<uint32_t>;

    /// Of the numbers beyond those of the edges, each of the two waves uses every other one.
    CTurnWays(uint32_t edges, Travel travel)
        : edges_(edges), first_(edges + static_cast<uint32_t>(travel)), newestOnto_(edges, WayNumber::none) {}

    bool IsEdge(uint32_t number) const { return number < edges_; }
    uint32_t GetLastEdge(WayNumber way) const {
        const auto number = static_cast<uint32_t>(way);
        return IsEdge(number) ? number : Get(way).edges->back();
    }
    Way GetEdges(WayNumber way) const {
        const auto number = static_cast<uint32_t>(way);
        return IsEdge(number) ? Way{number} : *Get(way).edges;
    }
    WayNumber GetNumber(Way edges) {
        const WayNumber next{first_ + 2 * static_cast<uint32_t>(ways_.size())};
        const auto [known, isNew] = numbers_.try_emplace(std::move(edges), next);
        if (isNew) {
            WayNumber& newest = newestOnto_.At(known->first.back());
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
        visit(CheapestWayOnto(edge));
        if (ways_.empty()) return;
        for (WayNumber way = newestOnto_[edge]; way != WayNumber::none; way = Get(way).older)
            visit(way);
    }

private:
    struct SWay {
        const Way* edges;
        WayNumber older;  ///< way onto the same edge; none after the last one
    };

    const SWay& Get(WayNumber way) const { return ways_[(static_cast<uint32_t>(way) - first_) / 2]; }

    uint32_t edges_;
    uint32_t first_;
    std::vector<SWay> ways_{};
    std::map<Way, WayNumber> numbers_{};
    CBlockArray<WayNumber> newestOnto_;  ///< by edge
};
