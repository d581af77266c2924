#include "search/waves/level_exits.h"

void AddExitAtStart(CSearchLevel& level, const SWavePoint& start, CBannedTurns& bannedTurns,
                    CSimpleWave& wave) {
    const std::optional<SEdgeStretch<float>> upper = level.GetLevel().MapToUpperLevel(start.edge);
    if (!upper) return;
    const float percent = upper->from + (upper->to - upper->from) * start.percent / 100;
    const SWavePoint place{.edge = upper->edge,
                           .percent = std::min(percent, 100.0F),
                           .cost = start.cost,
                           .seconds = start.seconds};
    if (!bannedTurns.DrivesOneFrom(place, wave, start.id))
        wave.exits.push_back({.place = place, .lowerEdge = start.edge, .start = start.id});
}

bool AddExits(CSearchLevel& level, const SWaveEntry& arrival, CBannedTurns& bannedTurns, CSimpleWave& wave) {
    CNetworkLevelI& network = level.GetLevel();
    const auto [key, way, junction] = arrival;
    if (!network.HasUpperExit(junction)) return false;
    const CSearchLevel::Block& block = level.GetBlockOf(junction, wave.travel);
    const SStarCosts& columns = block.columns;
    const CStar star(*block.stars, junction, wave.travel, wave.ways.GetLastEdge(way));
    const std::optional<double> time = wave.GetTimeAfter(wave.seconds[way]);
    const auto isAvoided = [&](uint32_t slot) {
        if (columns.areAvoided.empty()) return false;
        return time ? level.GetWeights().IsAvoided(star.GetEdge(slot), time) : columns.areAvoided[slot] != 0;
    };

    bool cameAlongUpperEdge = !wave.HasStartOn(way);
    for (const uint32_t slot : star.GetSlots()) {
        if (star.IsEntryEdge(slot)) {
            cameAlongUpperEdge &=
                level.LeadsUp(block, junction, slot) && network.HasUpperExit(star.GetOtherJunction(slot));
        } else if (star.IsTurnBanned(slot) || isAvoided(slot) ||
                   bannedTurns.DrivesOne(wave, way, star.GetEdge(slot), time)) {
            // The level above may not know why one cannot go on there.
            cameAlongUpperEdge = false;
        }
    }
    if (cameAlongUpperEdge) return false;

    const size_t known = wave.exits.size();
    for (const uint32_t slot : star.GetSlots()) {
        const uint32_t next = star.GetEdge(slot);
        if (!level.LeadsUp(block, junction, slot) || star.IsEntryEdge(slot)) continue;
        float cost = kNoWay;
        wave.ways.VisitWaysOnto(next, [&](uint32_t onto) {
            if (wave.labels[onto].predecessor == way) cost = wave.labels[onto].cost;
        });
        if (cost == kNoWay) continue;
        const SEdgeStretch<float> upper = network.MapToUpperLevel(next).value();
        const float edgeCost =
            time ? level.GetWeights().GetWholeEdgeCost(next, *time).cost : columns.costs[slot];
        const SWavePoint place{.edge = upper.edge,
                               .percent = wave.travel == Travel::forward ? upper.from : upper.to,
                               .cost = cost - edgeCost,
                               .seconds = wave.seconds[way]};
        if (!bannedTurns.DrivesOne(wave, way, place))
            wave.exits.push_back({.place = place, .lowerEdge = way});
    }
    return wave.exits.size() > known;
}
