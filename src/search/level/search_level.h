#pragma once

#include <array>
#include <cmath>
#include <cstdint>
#include <memory>
#include <vector>

#include "network/topology/star_view.h"
#include "search/level/weight_evaluator.h"
#include "search/waves/block_array.h"

/// What the edges at the junctions of a block cost a search, in the order of the block's slots.
struct SStarCosts {
    /// Of the edges that a search moves along, by Travel. Infinite for those that may not be driven.
    std::array<std::vector<float>, 2> costs{};
    /// Whether they are to be avoided. Empty when no edges are.
    std::array<std::vector<uint8_t>, 2> areAvoided{};
    /// Whether they are parts of edges of the next higher level. Empty without one.
    std::vector<uint8_t> leadUp{};
    std::shared_ptr<const std::vector<AngleClass>>
        angles{};  ///< empty when turns do not cost by their angles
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
    /// Where a junction lies to which a search comes that moves along an edge.
    const SGeoPoint& GetPlace(uint32_t junction, uint32_t edge, Travel travel) {
        SGeoPoint& place = places_.At(junction);
        if (std::isnan(place.x)) [[unlikely]]
            place = ReadFarEnd(edge, travel);
        return place;
    }
    /// The junction must exist.
    const Block& GetBlockOf(uint32_t junction) { return stars_.GetBlockOf(junction); }
    /// The star of a junction in its block, for a search that came there by an edge. It knows all kinds of
    /// turns that cost.
    CStar GetStar(const Block& block, uint32_t junction, Travel travel, uint32_t entryEdge) const {
        if (leavingAngles_.empty()) return {*block.stars, junction, travel, entryEdge};
        const uint32_t wayBack = entryEdge ^ (travel == Travel::forward);
        return {*block.stars,           junction, travel, entryEdge, block.columns.angles->data(),
                leavingAngles_[wayBack]};
    }

private:
    SGeoPoint ReadFarEnd(uint32_t edge, Travel travel);
    SStarCosts ReadCosts(uint32_t block, const CBlockReader& stars);

    CNetworkLevelI& level_;
    CBlockArray<SGeoPoint> places_;  ///< by junction; NaN until somebody asks
    CWeightEvaluator weights_;
    CStarView<SStarCosts> stars_;
    std::vector<AngleClass> leavingAngles_{};  ///< by edge; empty when turns do not cost by their angles
};
