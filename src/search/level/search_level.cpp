/*
 * Reads the stars of junctions block by block when a search first comes there, and keeps them for
 * later searches, apart for each direction of travel. GetStar gets its block through ComeTo, which
 * reads it if needed and marks it with the number of the search. EndSearch uses these marks to
 * choose what to drop, then starts the next number. Stars refer to edges inside the blocks, so
 * none may be in use when it is called.
 */
#include "search/level/search_level.h"

#include <limits>

#include "framework/object/error.h"

CSearchLevel::CSearchLevel(CNetworkLevelI& level, const SSearchSettings& settings)
    : level_(level),
      weights_(level, settings),
      wayUp_(level, settings, weights_),
      mostEdgesKept_(settings.mostEdgesKept),
      junctionsPerBlock_(level.GetTopology().GetFile().GetJunctionsPerBlock()) {
    for (std::vector<SBlock>& blocks : blocks_)
        blocks.resize(level.GetTopology().GetFile().GetBlockCount());
}

SGeoPoint CSearchLevel::GetFarEnd(uint32_t edge, Travel travel) {
    const auto get = [&](std::u16string_view weight) {
        return level_.GetEdgeValue(edge, level_.GetWeights().FindWeight(weight).value());
    };
    // A backward search drives an edge from its end to its beginning, so the far end is where the
    // edge starts.
    return travel == Travel::forward ? SGeoPoint{get(u"ToX"), get(u"ToY")}
                                     : SGeoPoint{get(u"FromX"), get(u"FromY")};
}

void CSearchLevel::EndSearch() {
    // The first round spares blocks that the current search used; the second drops these too if
    // there are still too many edges.
    for (const bool dropsUsed : {false, true})
        for (std::vector<SBlock>& blocks : blocks_)
            for (SBlock& block : blocks) {
                // Leaves only the innermost loop, but the outer ones then stop at their first
                // block in the same way.
                if (edgesKept_ <= mostEdgesKept_) break;
                if (!dropsUsed && block.lastSearch == search_) continue;
                edgesKept_ -= block.edges.size();
                // Takes away the stars as well, which makes ComeTo read the block again.
                block = {};
            }
    ++search_;
}

void CSearchLevel::ComeTo(SBlock& block, uint32_t number, Travel travel) {
    if (!block.stars) {
        // If this throws, the block keeps its old mark and no stars, so the next visit tries
        // again.
        block = ReadBlock(number, travel);
        edgesKept_ += block.edges.size();
    }
    block.lastSearch = search_;
}

CSearchLevel::SBlock CSearchLevel::ReadBlock(uint32_t number, Travel travel) {
    SBlock block{.stars = level_.GetTopology().GetBlock(number)};
    const std::span<const CBlockReader::Slot> slots = block.stars->GetSlots();
    // Slots name edges as they leave the junction. The exclusive or below flips the last bit for
    // one kind of travel, which turns edge 6 into 7, the same street driven the other way.
    const CStar stars(*block.stars, number * junctionsPerBlock_, travel);
    block.edges.reserve(slots.size());
    for (uint32_t slot = 0; slot < slots.size(); ++slot)
        block.edges.push_back({.edge = slots[slot].leavingEdge ^ static_cast<uint32_t>(travel),
                               .otherJunction = stars.GetOtherJunction(slot),
                               .cost = std::numeric_limits<float>::quiet_NaN(),
                               .angle = kNoAngle,
                               .isOpen = stars.IsOpen(slot),
                               .isAvoided = false,
                               .hasBan = stars.HasBan(slot),
                               .leadsUp = kUnread});
    // Costs are stored last, so they are still NaN after a failure. GetStar then calls ReadValues
    // for the edges of one junction at a time.
    block.isReadByJunction = !TryRun([&] { ReadValues(block.edges, travel); });
    return block;
}

/// Reads what a search has to know of edges beside their junctions, unless that is done.
void CSearchLevel::ReadValues(std::span<SStarEdge> edges, Travel travel) {
    // The first cost speaks for the whole span, because all costs of a span are filled together.
    if (edges.empty() || !std::isnan(edges.front().cost)) return;
    std::vector<uint32_t> numbers(edges.size());
    if (weights_.HasTurnAngles()) {
        std::ranges::transform(edges, numbers.begin(), [travel](const SStarEdge& edge) {
            return edge.edge ^ static_cast<uint32_t>(travel);  // as it leaves its junction
        });
        const std::vector<AngleClass> angles = level_.GetAngles(numbers);
        for (size_t i = 0; i < edges.size(); ++i)
            edges[i].angle = angles[i];
    }
    if (weights_.HasAvoidedEdges())
        for (SStarEdge& edge : edges)
            edge.isAvoided = weights_.IsAvoided(edge.edge);
    // Angles were asked for edges as they leave the junction, but costs belong to edges as they
    // are driven, so the numbers are filled anew.
    std::ranges::transform(edges, numbers.begin(), &SStarEdge::edge);
    const std::vector<float> costs = weights_.GetWholeEdgeCosts(numbers);
    for (size_t i = 0; i < edges.size(); ++i)
        edges[i].cost = costs[i];  // the last to be known, as it tells that all are
}

void CSearchLevel::ReadSeconds(SBlock& block) const {
    // Has the order of block.edges, as GetLastingSeconds finds the seconds of an edge by its
    // position there.
    std::vector<uint32_t> edges(block.edges.size());
    std::ranges::transform(block.edges, edges.begin(), &SStarEdge::edge);
    if (!TryRun([&] { block.seconds = weights_.GetLastingSeconds(edges); }))
        // Searches ask for the costs of each edge when they come there.
        block.seconds.assign(edges.size(), std::numeric_limits<float>::quiet_NaN());
}
