#include "search/drive_time/drive_time_wave.h"

#include <algorithm>

CDTWave::CDTWave(CSearchLevel& level, Travel travel, std::vector<float> limits)
    : level_(level),
      travel_(travel),
      countsBans_(!level.GetLevel().AllowsBannedTurns()),
      horizon_(limits.back()),
      arrivals_(level.GetLevel().GetEdgeCount(), {}),
      closedFrom_(level.GetLevel().GetJunctionCount(), kNoWay),
      looksForExits_(true) {
    for (const float limit : limits)
        zones_.push_back({limit});
}

void CDTWave::AddStart(const SWavePoint& start) {
    const float edgeCost = level_.GetWeights().GetEdgeCost(start.edge);
    if (!level_.GetLevel().IsOpen(start.edge) || edgeCost == kNoWay) return;
    const SEdgeJunctions ends = level_.GetLevel().GetEdgeJunctions(start.edge);
    const bool isForward = travel_ == Travel::forward;
    const float passed = isForward ? start.percent : 100 - start.percent;
    Enter(start.edge, {.cost = start.cost + edgeCost * (100 - passed) / 100,
                       .entryCost = start.cost,
                       .start = passed,
                       .junction = isForward ? ends.to : ends.from});
}

bool CDTWave::Step() {
    if (!(queue_.GetLeastKey() < kNoWay)) return false;
    const SWaveEntry entry = queue_.Pop();
    const SArrival arrival = arrivals_[entry.edge];
    const bool isOutdated = arrival.cost != entry.key;
    if (isOutdated) return true;
    Record(entry.edge, arrival);
    if (arrival.cost < horizon_ && arrival.cost < closedFrom_[arrival.junction])
        LeaveJunction(entry.edge, arrival);
    return true;
}

void CDTWave::Record(uint32_t edge, const SArrival& arrival) {
    for (SZone& zone : zones_) {
        if (!zone.isOpen || arrival.entryCost >= zone.limit) continue;
        float end = 100;
        if (arrival.cost >= zone.limit)
            end = arrival.start + (100 - arrival.start) * (zone.limit - arrival.entryCost) /
                                      (arrival.cost - arrival.entryCost);
        if (travel_ == Travel::forward)
            zone.portions.push_back({edge, arrival.start, end});
        else
            zone.portions.push_back({edge, 100 - end, 100 - arrival.start});
    }
}

void CDTWave::LeaveJunction(uint32_t edge, const SArrival& arrival) {
    ++junctionCount_;
    cost_ = std::max(cost_, arrival.cost);
    const bool hasExit = looksForExits_ && level_.GetLevel().HasUpperExit(arrival.junction);
    const CSearchLevel::Block& block = level_.GetBlockOf(arrival.junction, travel_);
    const std::vector<float>& costs = block.columns.costs;
    const CStar star = level_.GetStar(block, arrival.junction, travel_, edge);
    float closedFrom = 0;
    for (const uint32_t slot : star.GetSlots()) {
        if (!star.IsOpen(slot) || costs[slot] == kNoWay) continue;
        const bool isBanned = countsBans_ && star.IsTurnBanned(slot);
        const float entryCost =
            isBanned ? kNoWay : arrival.cost + level_.GetWeights().GetTurnCost(star.GetTurnKind(slot));
        const uint32_t next = star.GetEdge(slot);
        const float least = Enter(next, {.cost = entryCost + costs[slot],
                                         .entryCost = entryCost,
                                         .junction = star.GetOtherJunction(slot)});
        closedFrom = std::max(closedFrom, least);
        if (hasExit && !isBanned && least == entryCost) AddExit(next, entryCost);
    }
    float& known = closedFrom_.At(arrival.junction);
    known = std::min(known, closedFrom);
}

float CDTWave::Enter(uint32_t edge, const SArrival& arrival) {
    SArrival& known = arrivals_.At(edge);
    if (arrival.cost < known.cost) {
        known = arrival;
        if (arrival.entryCost < horizon_) queue_.Push({arrival.cost, edge});
    }
    return known.entryCost;
}

void CDTWave::AddExit(uint32_t edge, float cost) {
    const std::optional<SEdgeStretch<float>> upper = level_.GetLevel().MapToUpperLevel(edge);
    if (upper) exits_.push_back({upper->edge, travel_ == Travel::forward ? upper->from : upper->to, cost});
}

void CDTWave::LeaveToUpperLevel(size_t limit) {
    zones_[limit].isOpen = false;
    looksForExits_ = false;
    horizon_ = 0;
    for (const SZone& zone : zones_)
        if (zone.isOpen) horizon_ = std::max(horizon_, zone.limit);
}
