#include "search/level/search_level.h"

#include <limits>

CSearchLevel::CSearchLevel(CNetworkLevelI& level, const SSearchSettings& settings)
    : level_(level),
      mayGoUp_(level.HasUpperLevel() &&
               settings.GetLevelParams(level.GetLevelIndex()).areaMax < std::numeric_limits<uint32_t>::max()),
      weights_(level, settings),
      mostEdgesKept_(settings.mostEdgesKept),
      stars_{MakeView(Travel::forward), MakeView(Travel::backward)} {}

CStarView<SStarCosts> CSearchLevel::MakeView(Travel travel) {
    return {level_.GetTopology(),
            [this, travel](uint32_t, const CBlockReader& stars) { return ReadCosts(stars, travel); }};
}

SGeoPoint CSearchLevel::GetFarEnd(uint32_t edge, Travel travel) {
    const auto get = [&](std::u16string_view weight) {
        return level_.GetEdgeValue(edge, level_.GetWeights().FindWeight(weight).value());
    };
    return travel == Travel::forward ? SGeoPoint{get(u"ToX"), get(u"ToY")}
                                     : SGeoPoint{get(u"FromX"), get(u"FromY")};
}

SStarCosts CSearchLevel::ReadCosts(const CBlockReader& stars, Travel travel) {
    edgesRead_ += stars.GetSlots().size();
    std::vector<uint32_t> edges;  // leaving their junctions, then as the search drives them
    edges.reserve(stars.GetSlots().size());
    for (const CBlockReader::Slot& slot : stars.GetSlots())
        edges.push_back(slot.leavingEdge);
    SStarCosts read;
    if (weights_.HasTurnAngles()) read.angles = level_.GetAngles(edges);
    for (uint32_t& edge : edges)
        edge ^= static_cast<uint32_t>(travel);
    read.costs = weights_.GetWholeEdgeCosts(edges);
    if (weights_.HasAvoidedEdges())
        for (const uint32_t edge : edges)
            read.areAvoided.push_back(weights_.IsAvoided(edge));
    if (mayGoUp_) read.leadUp.assign(edges.size(), kUnread);
    return read;
}
