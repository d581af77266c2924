#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <memory>
#include <vector>

#include "search/level/search_star.h"
#include "search/level/way_up.h"
#include "search/level/weight_evaluator.h"

/// A level of the network as searches with the same settings see it. What one of them reads stays for the
/// next, so it must be made anew when values of edges change.
class CSearchLevel {
public:
    /// The level must outlive this.
    CSearchLevel(CNetworkLevelI& level, const SSearchSettings& settings);
    CSearchLevel(const CSearchLevel&) = delete;
    CSearchLevel& operator=(const CSearchLevel&) = delete;

    CNetworkLevelI& GetLevel() { return level_; }
    const CWeightEvaluator& GetWeights() const { return weights_; }
    /// Drops what is too much to be kept for the next search, first what the last one did not use.
    void EndSearch();
    /// Where the junction lies to which a search moves along an edge.
    SGeoPoint GetFarEnd(uint32_t edge, Travel travel);
    /// The star of a junction for a search that came there by an edge. The junction must exist.
    CSearchStar GetStar(uint32_t junction, Travel travel, uint32_t entryEdge = CStar::kNoEdge) {
        SBlock& block = GetBlockOf(junction, travel);
        const SSlots slots = CStar(*block.stars, junction, travel).GetSlots();
        const auto edges = std::span(block.edges).subspan(slots.first, slots.last - slots.first);
        if (block.isReadByJunction) [[unlikely]]
            ReadValues(edges, travel);
        std::optional<AngleClass> entryAngle;
        if (weights_.HasTurnAngles()) {
            const auto wayBack = std::ranges::find(edges, entryEdge ^ 1, &SStarEdge::edge);
            entryAngle = wayBack == edges.end() ? kNoAngle : wayBack->angle;
        }
        return {*block.stars, edges, travel, entryEdge, entryAngle};
    }
    /// Whether it depends on the time what one of the edges at a junction costs.
    bool DependsOnTime(uint32_t junction, Travel travel, const SStarEdge& next) {
        return std::isnan(GetLastingSeconds(junction, travel, next));
    }
    /// What it costs to drive the edge; without a time, what it usually does, and no seconds.
    STimedCost GetEdgeCost(uint32_t junction, Travel travel, const SStarEdge& next,
                           std::optional<double> time) {
        if (!time) return {next.cost, 0};
        const float seconds = GetLastingSeconds(junction, travel, next);
        if (std::isnan(seconds)) return weights_.GetWholeEdgeCost(next.edge, *time, next.cost < kNoWay);
        const bool isOpen = next.cost < kNoWay && seconds < kNoWay;
        return isOpen ? STimedCost{next.cost, seconds} : STimedCost{kNoWay, kNoWay};
    }
    bool IsAvoided(const SStarEdge& next, std::optional<double> time) const {
        return time ? weights_.IsAvoided(next.edge, time) : next.isAvoided;
    }
    /// Whether searches may go on in the next higher level, by the clock or without one.
    bool MayGoUp(bool byClock = false) { return byClock ? wayUp_.IsOpenByClock() : wayUp_.IsOpen(); }
    /// Whether they may do so at a junction with one of its edges, which is part of one there.
    bool LeadsUp(uint32_t junction, const SStarEdge& next) {
        if (!MayGoUp()) return false;
        if (next.leadsUp == kUnread) [[unlikely]]
            next.leadsUp = level_.HasUpperExit(junction) && level_.MapToUpperLevel(next.edge);
        return next.leadsUp != 0;
    }
    /// Lets the processor load what a search reads at a junction before it comes there. A block that is still
    /// to be read from its file can wait: the search may end before.
    [[gnu::always_inline]] void Prefetch(uint32_t junction, Travel travel) const {
        const SBlock& block = blocks_[static_cast<size_t>(travel)][junction / junctionsPerBlock_];
        if (!block.stars) return;
        __builtin_prefetch(block.edges.data() + CStar(*block.stars, junction, travel).GetSlots().first);
    }

private:
    static constexpr uint8_t kUnread = 0xFF;

    /// The stars of a block for one kind of searches.
    struct SBlock {
        std::shared_ptr<const CBlockReader> stars{};  ///< null while it is not read
        std::vector<SStarEdge> edges{};               ///< in the order of its slots
        /// It takes to drive them; NaN where costs depend on the time or cannot be read. Empty until a search
        /// asks for that.
        std::vector<float> seconds{};
        uint32_t lastSearch = 0;  ///< that came there
        /// Whether some edge has values that cannot be read. Only a search that comes to its junction fails.
        bool isReadByJunction = false;
    };

    SBlock& GetBlockOf(uint32_t junction, Travel travel) {
        SBlock& block = blocks_[static_cast<size_t>(travel)][junction / junctionsPerBlock_];
        if (block.lastSearch != search_) [[unlikely]]
            ComeTo(block, junction / junctionsPerBlock_, travel);
        return block;
    }
    /// See CWeightEvaluator.
    float GetLastingSeconds(uint32_t junction, Travel travel, const SStarEdge& next) {
        SBlock& block = GetBlockOf(junction, travel);
        if (block.seconds.empty()) [[unlikely]]
            ReadSeconds(block);
        return block.seconds[static_cast<size_t>(&next - block.edges.data())];
    }
    void ComeTo(SBlock& block, uint32_t number, Travel travel);
    SBlock ReadBlock(uint32_t number, Travel travel);
    void ReadValues(std::span<SStarEdge> edges, Travel travel);
    void ReadSeconds(SBlock& block) const;

    CNetworkLevelI& level_;
    CWeightEvaluator weights_;
    CWayUp wayUp_;
    size_t mostEdgesKept_;
    size_t edgesKept_ = 0;
    uint32_t search_ = 1;  ///< counts them
    uint32_t junctionsPerBlock_;
    /// By Travel: most blocks are far from one end of a route, and only the search from the other comes
    /// there.
    std::array<std::vector<SBlock>, 2> blocks_;
};
