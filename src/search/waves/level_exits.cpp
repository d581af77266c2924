/*
 * Turns places where a wave touches edges of the next higher level into exits from which a search
 * there can go on. A start is carried over by its position on the edge. An arrival needs the
 * labels set when the wave went on from it, for they tell which turns it took and at what cost. In
 * both cases the banned turns can rule an exit out.
 */
#include "search/waves/level_exits.h"

void AddExitAtStart(CSearchLevel& level, const SWavePoint& start, CBannedTurns& bannedTurns,
                    CSimpleWave& wave) {
    const std::optional<SEdgeStretch<float>> upper = level.GetLevel().MapToUpperLevel(start.edge);
    if (!upper) return;
    // On a stretch from 20 to 60, a start at 50 percent lies at 40 above. The cap below catches
    // sums that rounding lifts over 100.
    const float percent = upper->from + (upper->to - upper->from) * start.percent / 100;
    const SWavePoint place{.edge = upper->edge,
                           .percent = std::min(percent, 100.0F),
                           .cost = start.cost,
                           .seconds = start.seconds};
    if (!bannedTurns.DrivesOneFrom(place, wave, start.id))
        wave.exits.push_back({.place = place, .lowerWay = CheapestWayOnto(start.edge), .start = start.id});
}

bool AddExits(CSearchLevel& level, const SWaveArrival& arrival, CBannedTurns& bannedTurns,
              CSimpleWave& wave) {
    CNetworkLevelI& network = level.GetLevel();
    const WayNumber way = arrival.way;
    const uint32_t junction = arrival.junction;
    if (!network.HasUpperExit(junction)) return false;
    const CSearchStar star = level.GetStar(junction, wave.travel, wave.ways.GetLastEdge(way));
    const std::optional<double> time = wave.GetTimeAfter(wave.seconds[way]);

    // A start has no earlier edge along which a search above could have come.
    bool cameAlongUpperEdge = !wave.IsStart(way);
    for (const SStarEdge& next : star) {
        if (star.IsEntryEdge(next)) {
            cameAlongUpperEdge &= level.LeadsUp(junction, next) && network.HasUpperExit(next.otherJunction);
        } else if (star.IsTurnBanned(next) || level.IsAvoided(next, time) ||
                   bannedTurns.DrivesOne(wave, way, next.edge, time)) {
            // The level above may not know why one cannot go on there.
            cameAlongUpperEdge = false;
        }
    }
    if (cameAlongUpperEdge) return false;

    const size_t known = wave.exits.size();
    for (const SStarEdge& next : star) {
        if (!level.LeadsUp(junction, next)) continue;
        // Whoever turns round had a way up before, but for one who only set out.
        if (star.IsEntryEdge(next) && !wave.IsStart(way)) continue;
        // Stays kNoWay unless a label names this way as its predecessor; an edge better reached by
        // another way gives no exit here.
        float cost = kNoWay;
        wave.ways.VisitWaysOnto(next.edge, [&](WayNumber onto) {
            // A loop leads on to itself. But the start on it was not reached from there.
            if (onto != way && wave.labels[onto].predecessor == way) cost = wave.labels[onto].cost;
        });
        if (cost == kNoWay) continue;
        const SEdgeStretch<float> upper = network.MapToUpperLevel(next.edge).value();
        const float edgeCost = level.GetEdgeCost(junction, wave.travel, next, time).cost;
        // What remains is the cost of the turn: a label of 17, less 5 for the edge and 10 for the
        // way before, leaves 2. The edge itself is left to the search above, which enters at the
        // end of the stretch that its direction meets first.
        const SWavePoint place{.edge = upper.edge,
                               .percent = wave.travel == Travel::forward ? upper.from : upper.to,
                               .cost = cost - edgeCost - wave.labels[way].cost,
                               .seconds = wave.seconds[way]};
        if (!bannedTurns.DrivesOne(wave, way, place)) wave.exits.push_back({.place = place, .lowerWay = way});
    }
    return wave.exits.size() > known;
}
