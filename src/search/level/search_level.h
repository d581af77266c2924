#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "network/topology/star_view.h"
#include "search/level/weight_evaluator.h"

/// What the edges at the junctions of a block cost a search that moves along them forward or backward, in the
/// order of the block's slots.
struct SStarCosts {
    std::vector<float> costs{};  ///< infinite for edges that may not be driven
    /// Whether they are to be avoided. Empty when no edges are.
    std::vector<uint8_t> areAvoided{};
    // What follows is read when a search comes there.

    /// Whether a search may go up to the next level with them. Empty when none does.
    mutable std::vector<uint8_t> leadUp{};
    /// The angles at which they leave their junctions. Empty when turns do not cost by these.
    mutable std::vector<AngleClass> angles{};
};

/// A level of the network as searches with the same settings see it. What one of them reads stays for the
/// next, so it must be made anew when values of edges change.
class CSearchLevel {
public:
    using Block = CStarView<SStarCosts>::Block;

    /// The level must outlive this.
    CSearchLevel(CNetworkLevelI& level, const SSearchSettings& settings);
    CSearchLevel(const CSearchLevel&) = delete;
    CSearchLevel& operator=(const CSearchLevel&) = delete;

    CNetworkLevelI& GetLevel() { return level_; }
    const CWeightEvaluator& GetWeights() const { return weights_; }
    /// Whether it has read too much to be kept for the next search.
    bool IsTooLarge() const { return edgesRead_ > mostEdgesKept_; }
    /// Where the junction lies to which a search moves along an edge.
    SGeoPoint GetFarEnd(uint32_t edge, Travel travel);
    /// The junction must exist.
    const Block& GetBlockOf(uint32_t junction, Travel travel) {
        return stars_[static_cast<size_t>(travel)].GetBlockOf(junction);
    }
    /// Whether searches may go on in the next higher level.
    bool MayGoUp() const { return mayGoUp_; }
    /// Whether they may do so at a junction with the edge in one of its slots, which is part of one there.
    bool LeadsUp(const Block& block, uint32_t junction, uint32_t slot) {
        if (!mayGoUp_) return false;
        uint8_t& leadsUp = block.columns.leadUp[slot];
        if (leadsUp == kUnread) [[unlikely]]
            leadsUp = level_.HasUpperExit(junction) &&
                      level_.MapToUpperLevel(block.stars->GetSlots()[slot].leavingEdge);
        return leadsUp != 0;
    }
    /// The star of a junction in its block, for a search that came there by an edge. It knows all kinds of
    /// turns that cost.
    CStar GetStar(const Block& block, uint32_t junction, Travel travel, uint32_t entryEdge) {
        const CStar star(*block.stars, junction, travel, entryEdge);
        std::vector<AngleClass>& angles = block.columns.angles;
        if (angles.empty()) return star;
        AngleClass entryAngle = kNoAngle;
        for (const uint32_t slot : star.GetSlots()) {
            if (angles[slot] == kUnread) [[unlikely]]
                angles[slot] = level_.GetAngle(star.GetEdge(slot) ^ static_cast<uint32_t>(travel));
            if (star.IsUTurn(slot)) entryAngle = angles[slot];
        }
        return {*block.stars, junction, travel, entryEdge, angles.data(), entryAngle};
    }
    /// Lets the processor load what a search reads at a junction before it comes there.
    void Prefetch(uint32_t junction, Travel travel) {
        const auto& [stars, columns] = GetBlockOf(junction, travel);
        const uint32_t slot = CStar(*stars, junction, travel).GetSlots().first;
        __builtin_prefetch(stars->GetSlots().data() + slot);
        __builtin_prefetch(columns.costs.data() + slot);
        if (!columns.angles.empty()) __builtin_prefetch(columns.angles.data() + slot);
    }

private:
    static constexpr AngleClass kUnread = kAngleClasses;

    CStarView<SStarCosts> MakeView(Travel travel);
    SStarCosts ReadCosts(const CBlockReader& stars, Travel travel);

    CNetworkLevelI& level_;
    bool mayGoUp_;
    CWeightEvaluator weights_;
    size_t mostEdgesKept_;
    size_t edgesRead_ = 0;
    /// By Travel: most blocks are far from one end of a route, and only the search from the other comes
    /// there.
    std::array<CStarView<SStarCosts>, 2> stars_;
};
