/*
 * Spreads over the edges of one level, cheapest arrival first, until nothing cheaper than reach_
 * is queued. AddStart and ExpandJunction hand arrivals to Enter, which keeps the best one for an
 * edge and queues it if its far junction may still gain from it. Step takes entries off the queue
 * and expands their junctions. GetPortions is complete only for costs below reach_, so it is to be
 * asked once Step has answered false.
 */
#include "search/drive_time/drive_time_wave.h"

#include <algorithm>
#include <utility>

CDTWave::CDTWave(CSearchLevel& level, Travel travel, std::vector<float> limits)
    : level_(level),
      travel_(travel),
      countsBans_(!level.GetLevel().AllowsBannedTurns()),
      limits_(std::move(limits)),
      openCount_(limits_.size()),
      reach_(limits_.back()),
      arrivals_(level.GetLevel().GetEdgeCount(), {}),
      junctions_(level.GetLevel().GetJunctionCount(), {}) {}

void CDTWave::AddStart(const SWavePoint& start) {
    const float edgeCost = level_.GetWeights().GetEdgeCost(start.edge);
    if (!level_.GetLevel().IsOpen(start.edge) || edgeCost == kNoWay) return;
    const SEdgeJunctions ends = level_.GetLevel().GetEdgeJunctions(start.edge);
    const bool isForward = travel_ == Travel::forward;
    const uint32_t junction = isForward ? ends.to : ends.from;
    // Counts along the way of the wave, so 30 percent is 70 for a backward search. With 25 passed,
    // an edge cost of 40 and a start cost of 10, the end costs 40.
    const float passed = isForward ? start.percent : 100 - start.percent;
    // Nothing of the edge is driven from here, but the wave may still come round to the whole of it. At a
    // crossing, there are starts on the edges that lead on, too.
    if (passed == 100) return;
    Enter(start.edge, junction,
          {.cost = start.cost + edgeCost * (100 - passed) / 100, .entryCost = start.cost, .start = passed});
}

bool CDTWave::Step() {
    if (!(queue_.GetLeastKey() < reach_)) return false;
    const SWaveEntry<uint32_t> arrival = queue_.Pop();
    if (!queue_.IsEmpty()) level_.Prefetch(queue_.GetFirst().junction, travel_);
    // Enter leaves the old entry in the queue when a cheaper arrival replaces it. Its key no
    // longer matches then, and the step passes without an expansion.
    const bool isOutdated = arrivals_[arrival.way].cost != arrival.key;
    if (!isOutdated && arrival.key < junctions_[arrival.junction].limit) ExpandJunction(arrival);
    return true;
}

void CDTWave::ExpandJunction(const SWaveEntry<uint32_t>& arrival) {
    const auto [cost, edge, junction] = arrival;
    cost_ = std::max(cost_, cost);
    SJunction& known = junctions_.At(junction);
    junctionCount_ += !std::exchange(known.isExpanded, true);

    const bool hasExit = looksForExits_ && level_.GetLevel().HasUpperExit(junction);
    const auto nextLimit = std::ranges::upper_bound(limits_, cost);
    const CSearchStar star = level_.GetStar(junction, travel_, edge);
    // Becomes the cost from which an arrival here improves nothing. An edge that is banned from
    // here and was not reached otherwise still has kNoWay as its entry cost, which keeps the
    // junction open for arrivals by other edges.
    float limit = 0;
    for (const SStarEdge& next : star) {
        if (!next.isOpen || next.cost == kNoWay) continue;
        const float turnCost = level_.GetWeights().GetTurnCost(star.GetTurnKind(next));
        const bool isBanned = turnCost == kNoWay || (countsBans_ && star.IsTurnBanned(next));
        if (!isBanned) {
            const float entryCost = cost + turnCost;
            Enter(next.edge, next.otherJunction, {.cost = entryCost + next.cost, .entryCost = entryCost});
            if (hasExit && arrivals_[next.edge].entryCost == entryCost) AddExit(next.edge, entryCost);
        }
        const SArrival& best = arrivals_[next.edge];
        float newFrom = best.entryCost;
        // When no limit lies on an edge, a cheaper way over it matters only for the ways on from its end.
        const bool isWhole = nextLimit != limits_.end() && best.cost < *nextLimit;
        // With limits 300 and 600, a cost of 320 and a best cost of 500, the edge is whole in the
        // larger zone. If its far junction gains nothing from 450 on and the edge costs 100,
        // arrivals here from 350 on are useless.
        if (isWhole) newFrom = std::min(newFrom, junctions_[next.otherJunction].limit - next.cost);
        limit = std::max(limit, newFrom);
    }
    known.limit = std::min(known.limit, limit);
}

void CDTWave::Enter(uint32_t edge, uint32_t junction, const SArrival& arrival) {
    SArrival& known = arrivals_.At(edge);
    if (arrival.cost >= known.cost) return;
    edgeCount_ += known.cost == kNoWay;
    known = arrival;
    if (arrival.cost < std::min(reach_, junctions_[junction].limit))
        queue_.Push({arrival.cost, edge, junction});
}

void CDTWave::AddExit(uint32_t edge, float cost) {
    const std::optional<SEdgeStretch<float>> upper = level_.GetLevel().MapToUpperLevel(edge);
    if (upper) exits_.push_back({upper->edge, travel_ == Travel::forward ? upper->from : upper->to, cost});
}

void CDTWave::LeaveToUpperLevel() {
    --openCount_;
    looksForExits_ = false;
    // The reach does not fall below what is already expanded. With limits 300 and 600, leaving at
    // cost 350 gives 350, and leaving at 200 gives 300.
    reach_ = openCount_ > 0 ? std::max(limits_[openCount_ - 1], cost_) : cost_;
}

std::vector<SEdgeStretch<float>> CDTWave::GetPortions(size_t limit) const {
    const float reach = std::min(limits_[limit], reach_);
    std::vector<SEdgeStretch<float>> portions;
    portions.reserve(edgeCount_);
    arrivals_.VisitAll([&](uint32_t edge, const SArrival& arrival) {
        if (arrival.entryCost >= reach) return;
        // An edge entered at 280 whose end costs 320 is cut at 50 percent when the reach is 300.
        // The divisor below is above 0, as the entry costs less than the reach and the end does
        // not.
        float end = 100;
        if (arrival.cost >= reach)
            end = arrival.start +
                  (100 - arrival.start) * (reach - arrival.entryCost) / (arrival.cost - arrival.entryCost);
        if (travel_ == Travel::forward)
            portions.push_back({edge, arrival.start, end});
        else
            portions.push_back({edge, 100 - end, 100 - arrival.start});
    });
    return portions;
}
