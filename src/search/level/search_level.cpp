#include "search/level/search_level.h"

#include <limits>

CSearchLevel::CSearchLevel(CNetworkLevelI& level, const SSearchSettings& settings)
    : level_(level),
      mayGoUp_(level.HasUpperLevel() &&
               settings.GetLevelParams(level.GetLevelIndex()).areaMax < std::numeric_limits<uint32_t>::max()),
      weights_(level, settings),
      mostEdgesKept_(settings.mostEdgesKept),
      junctionsPerBlock_(level.GetTopology().GetFile().GetJunctionsPerBlock()) {
    for (std::vector<SBlock>& blocks : blocks_)
        blocks.resize(level.GetTopology().GetFile().GetBlockCount());
}

SGeoPoint CSearchLevel::GetFarEnd(uint32_t edge, Travel travel) {
    const auto get = [&](std::u16string_view weight) {
        return level_.GetEdgeValue(edge, level_.GetWeights().FindWeight(weight).value());
    };
    return travel == Travel::forward ? SGeoPoint{get(u"ToX"), get(u"ToY")}
                                     : SGeoPoint{get(u"FromX"), get(u"FromY")};
}

void CSearchLevel::EndSearch() {
    for (const bool dropsUsed : {false, true})
        for (std::vector<SBlock>& blocks : blocks_)
            for (SBlock& block : blocks) {
                if (edgesKept_ <= mostEdgesKept_) break;
                if (!dropsUsed && block.lastSearch == search_) continue;
                edgesKept_ -= block.edges.size();
                block = {};
            }
    ++search_;
}

void CSearchLevel::ComeTo(SBlock& block, uint32_t number, Travel travel) {
    if (!block.stars) {
        block = ReadBlock(number, travel);
        edgesKept_ += block.edges.size();
    }
    block.lastSearch = search_;
}

CSearchLevel::SBlock CSearchLevel::ReadBlock(uint32_t number, Travel travel) {
    SBlock block{.stars = level_.GetTopology().GetBlock(number)};
    const auto slots = static_cast<uint32_t>(block.stars->GetSlots().size());
    std::vector<uint32_t> edges;  // leaving their junctions, then as the search drives them
    edges.reserve(slots);
    for (const CBlockReader::Slot& slot : block.stars->GetSlots())
        edges.push_back(slot.leavingEdge);
    const std::vector<AngleClass> angles =
        weights_.HasTurnAngles() ? level_.GetAngles(edges) : std::vector(slots, kNoAngle);
    for (uint32_t& edge : edges)
        edge ^= static_cast<uint32_t>(travel);
    const std::vector<float> costs = weights_.GetWholeEdgeCosts(edges);

    const CStar stars(*block.stars, number * junctionsPerBlock_, travel);
    block.edges.reserve(slots);
    for (uint32_t slot = 0; slot < slots; ++slot)
        block.edges.push_back({.edge = edges[slot],
                               .otherJunction = stars.GetOtherJunction(slot),
                               .cost = costs[slot],
                               .angle = angles[slot],
                               .isOpen = stars.IsOpen(slot),
                               .isAvoided = weights_.HasAvoidedEdges() && weights_.IsAvoided(edges[slot]),
                               .hasBan = stars.HasBan(slot),
                               .leadsUp = kUnread});
    return block;
}

void CSearchLevel::ReadSeconds(SBlock& block) const {
    std::vector<uint32_t> edges(block.edges.size());
    std::ranges::transform(block.edges, edges.begin(), &SStarEdge::edge);
    block.seconds = weights_.GetLastingSeconds(edges);
}
