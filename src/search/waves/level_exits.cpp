#include "search/waves/level_exits.h"

void AddExitAtStart(CSearchLevel& level, const SWavePoint& start, CSimpleWave& wave) {
    const std::optional<SEdgeStretch<float>> upper = level.GetLevel().MapToUpperLevel(start.edge);
    if (!upper) return;
    const float percent = upper->from + (upper->to - upper->from) * start.percent / 100;
    wave.exits.push_back({.place = {upper->edge, std::min(percent, 100.0F), start.cost},
                          .lowerEdge = start.edge,
                          .start = start.id});
}

void AddExits(CSearchLevel& level, Travel travel, uint32_t edge, CSimpleWave& wave) {
    CNetworkLevelI& network = level.GetLevel();
    const uint32_t junction = wave.labels[edge].junction;
    if (!network.HasUpperExit(junction)) return;
    const auto& [stars, columns] = level.GetBlockOf(junction);
    const auto side = static_cast<size_t>(travel);
    const CStar star(*stars, junction, travel, edge);

    bool cameAlongUpperEdge = !wave.HasStartOn(edge);
    for (const uint32_t slot : star.GetSlots()) {
        if (star.IsEntryEdge(slot)) {
            cameAlongUpperEdge &= columns.leadUp[slot] && network.HasUpperExit(star.GetOtherJunction(slot));
        } else if (star.IsTurnBanned(slot) ||
                   (!columns.areAvoided[side].empty() && columns.areAvoided[side][slot])) {
            // The level above may not know why one cannot go on there.
            cameAlongUpperEdge = false;
        }
    }
    if (cameAlongUpperEdge) return;

    const size_t known = wave.exits.size();
    for (const uint32_t slot : star.GetSlots()) {
        const uint32_t next = star.GetEdge(slot);
        if (!columns.leadUp[slot] || star.IsEntryEdge(slot) || wave.labels[next].predecessor != edge)
            continue;
        const SEdgeStretch<float> upper = network.MapToUpperLevel(next).value();
        const float entryCost = wave.labels[next].cost - columns.costs[side][slot];
        wave.exits.push_back(
            {.place = {upper.edge, travel == Travel::forward ? upper.from : upper.to, entryCost},
             .lowerEdge = edge});
    }
    if (wave.exits.size() > known) ++wave.exitCount;
}
