#include "search/level/search_level.h"

#include <algorithm>
#include <limits>

CSearchLevel::CSearchLevel(CNetworkLevelI& level, const SSearchSettings& settings)
    : level_(level),
      places_(level.GetJunctionCount(), {std::numeric_limits<double>::quiet_NaN(), 0}),
      weights_(level, settings),
      stars_{MakeView(Travel::forward), MakeView(Travel::backward)} {}

CStarView<SStarCosts> CSearchLevel::MakeView(Travel travel) {
    return {level_.GetTopology(), [this, travel](uint32_t block, const CBlockReader& stars) {
                return ReadCosts(block, stars, travel);
            }};
}

SGeoPoint CSearchLevel::ReadFarEnd(uint32_t edge, Travel travel) {
    const auto get = [&](std::u16string_view weight) {
        return level_.GetEdgeValue(edge, level_.GetWeights().FindWeight(weight).value());
    };
    return travel == Travel::forward ? SGeoPoint{get(u"ToX"), get(u"ToY")}
                                     : SGeoPoint{get(u"FromX"), get(u"FromY")};
}

SStarCosts CSearchLevel::ReadCosts(uint32_t block, const CBlockReader& stars, Travel travel) {
    SStarCosts read;
    read.costs.reserve(stars.GetSlots().size());
    for (const CBlockReader::Slot& slot : stars.GetSlots()) {
        const uint32_t edge = slot.leavingEdge ^ static_cast<uint32_t>(travel);
        read.costs.push_back(weights_.GetWholeEdgeCost(edge));
        if (weights_.HasAvoidedEdges()) read.areAvoided.push_back(weights_.IsAvoided(edge));
    }
    if (level_.HasUpperLevel()) read.leadUp = FindWaysUp(block, stars);
    if (weights_.HasTurnAngles()) read.angles.assign(stars.GetSlots().size(), kUnread);
    return read;
}

std::vector<uint8_t> CSearchLevel::FindWaysUp(uint32_t block, const CBlockReader& stars) {
    std::vector<uint8_t> leadUp(stars.GetSlots().size());
    const uint32_t junctionsPerBlock = level_.GetTopology().GetFile().GetJunctionsPerBlock();
    const uint32_t first = block * junctionsPerBlock;
    const uint32_t end = first + std::min(junctionsPerBlock, level_.GetJunctionCount() - first);
    for (uint32_t junction = first; junction < end; ++junction) {
        if (!level_.HasUpperExit(junction)) continue;
        const CStar star(stars, junction, Travel::forward);
        for (const uint32_t slot : star.GetSlots())
            leadUp[slot] = level_.MapToUpperLevel(star.GetEdge(slot)).has_value();
    }
    return leadUp;
}
