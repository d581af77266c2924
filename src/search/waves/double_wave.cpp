#include "search/waves/double_wave.h"

#include <algorithm>

namespace {

constexpr SResultPathElement kNoDirectWay{.cost = kNoWay};

}  // namespace

CDoubleWave::CDoubleWave(CSearchLevel& level, UTurns uTurns)
    : level_(level),
      barriers_(level.GetLevel().GetBarriers()),
      uTurns_(uTurns),
      waves_{CSimpleWave(level.GetLevel().GetEdgeCount(), level.GetLevel().GetJunctionCount()),
             CSimpleWave(level.GetLevel().GetEdgeCount(), level.GetLevel().GetJunctionCount())} {}

void CDoubleWave::Start(std::span<const SWavePoint> departures, std::span<const SWavePoint> arrivals) {
    meeting_ = {};
    usesAvoidedEdges_ = false;
    StartWave<Travel::forward>(departures);
    StartWave<Travel::backward>(arrivals);
    FindDirectWay(departures, arrivals);
}

void CDoubleWave::Run(CGenericBrkI& breaker) {
    constexpr uint32_t kStepsBetweenQuestions = 256;
    for (uint32_t step = 0;; ++step) {
        if (step % kStepsBetweenQuestions == 0 && breaker.ShouldStop()) throw CUserException();
        // A wave has labelled what costs less than its least key, and the next edge of every path. So on
        // paths that cost less than both keys together, the waves have met.
        if (waves_[0].queue.GetLeastKey() + waves_[1].queue.GetLeastKey() < GetLeastCost()) {
            Advance<Travel::forward>();
            Advance<Travel::backward>();
        } else if (!ReleaseDeferred()) {
            return;
        }
    }
}

template <Travel travel>
void CDoubleWave::StartWave(std::span<const SWavePoint> starts) {
    CSimpleWave& wave = GetWave<travel>();
    wave.labels.Clear();
    wave.limits.Clear();
    wave.queue.Clear();
    wave.deferred.clear();
    wave.starts.clear();
    for (const SWavePoint& start : starts) {
        const float edgeCost = level_.GetWeights().GetEdgeCost(start.edge);
        constexpr bool isForward = travel == Travel::forward;
        const float from = isForward ? start.percent : 0;
        const float to = isForward ? 100 : start.percent;
        const float cost = start.cost + edgeCost * (to - from) / 100;
        if (!(cost < wave.labels[start.edge].cost) || !barriers_.IsPassable(start.edge, from, to)) continue;
        const SEdgeJunctions ends = level_.GetLevel().GetEdgeJunctions(start.edge);
        wave.labels.At(start.edge) = {cost, start.edge, isForward ? ends.to : ends.from};
        wave.queue.Push({cost, start.edge});
        wave.starts.push_back(start);
    }
}

/// The waves meet only where one of them drives on to the next edge.
void CDoubleWave::FindDirectWay(std::span<const SWavePoint> departures,
                                std::span<const SWavePoint> arrivals) {
    directWay_ = kNoDirectWay;
    for (const auto& [edge, from, costBefore] : departures)
        for (const SWavePoint& arrival : arrivals) {
            if (arrival.edge != edge || arrival.percent < from) continue;
            const float cost = costBefore + arrival.cost +
                               level_.GetWeights().GetEdgeCost(edge) * (arrival.percent - from) / 100;
            if (cost < directWay_.cost && barriers_.IsPassable(edge, from, arrival.percent))
                directWay_ = {.edge = edge,
                              .level = level_.GetLevel().GetLevelIndex(),
                              .from = from,
                              .to = arrival.percent,
                              .cost = cost};
        }
}

template <Travel travel>
void CDoubleWave::Advance() {
    CSimpleWave& wave = GetWave<travel>();
    const SWaveEntry entry = wave.queue.Pop();
    const SWaveLabel arrival = wave.labels[entry.edge];
    const bool isOutdated = arrival.cost != entry.key;
    if (!isOutdated && arrival.cost < wave.limits[arrival.junction])
        LeaveJunction<travel>(entry.edge, arrival);
}

template <Travel travel>
void CDoubleWave::LeaveJunction(uint32_t edge, const SWaveLabel& arrival) {
    constexpr auto kTravel = static_cast<size_t>(travel);
    const auto& [stars, columns] = level_.GetBlockOf(arrival.junction);
    const std::vector<float>& costs = columns.costs[kTravel];
    const std::vector<uint8_t>& areAvoided = columns.areAvoided[kTravel];
    const CStar star(*stars, arrival.junction, travel, edge,
                     columns.angles ? columns.angles->data() : nullptr);
    CSimpleWave& wave = GetWave<travel>();
    float limit = 0;
    for (const uint32_t slot : star.GetSlots()) {
        if (costs[slot] == kNoWay) continue;
        const SWaveStep step{.from = edge,
                             .edge = star.GetEdge(slot),
                             .junction = star.GetOtherJunction(slot),
                             .entryCost = arrival.cost + GetTurnCost(star, slot, arrival.junction, edge),
                             .edgeCost = costs[slot]};
        const bool isBarred = !barriers_.IsPassable(step.edge, 0, 100);
        const bool isDeferred = !usesAvoidedEdges_ && !areAvoided.empty() && areAvoided[slot];
        if (isBarred || isDeferred) {
            // The partner may still have set out from a part of the edge.
            if (GetPartner<travel>().HasStartOn(step.edge)) Meet<travel>(step);
            if (isBarred) continue;
            if (step.entryCost < kNoWay) wave.deferred.push_back(step);
            limit = std::max(limit, step.entryCost);
        } else {
            limit = std::max(limit, Enter<travel>(step));
        }
    }
    float& known = wave.limits.At(arrival.junction);
    known = std::min(known, limit);
}

/// kNoWay where one may not turn.
float CDoubleWave::GetTurnCost(const CStar& star, uint32_t slot, uint32_t junction, uint32_t edge) {
    const CWeightEvaluator& weights = level_.GetWeights();
    if (!weights.AllowsBannedTurns() && star.IsTurnBanned(slot)) return kNoWay;
    if (uTurns_ != UTurns::always && star.IsEntryEdge(slot) &&
        (uTurns_ == UTurns::never || HasOtherWayOn(junction, edge)))
        return kNoWay;
    return weights.GetTurnCost(star.GetTurnKind(slot));
}

/// Whether who arrives at a junction by the street of an edge can go on without turning round.
bool CDoubleWave::HasOtherWayOn(uint32_t junction, uint32_t edge) {
    const auto& [stars, columns] = level_.GetBlockOf(junction);
    const CStar star(*stars, junction, Travel::forward, edge);
    for (const uint32_t slot : star.GetSlots()) {
        const bool isOpen = columns.costs[0][slot] < kNoWay &&
                            barriers_.IsPassable(star.GetEdge(slot), 0, 100) &&
                            (level_.GetWeights().AllowsBannedTurns() || !star.IsTurnBanned(slot));
        if (isOpen && !star.IsEntryEdge(slot)) return true;
    }
    return false;
}

/// Answers the least cost at which the wave entered the edge so far.
template <Travel travel>
float CDoubleWave::Enter(const SWaveStep& step) {
    CSimpleWave& wave = GetWave<travel>();
    SWaveLabel& known = wave.labels.At(step.edge);
    const float cost = step.entryCost + step.edgeCost;
    if (cost < known.cost) {
        known = {cost, step.from, step.junction};
        if (cost < wave.limits[step.junction]) wave.queue.Push({cost, step.edge});
    } else if (known.predecessor != step.edge) {
        return known.cost - step.edgeCost;
    }
    // A route that comes back to the edge on which it began may end there, before its start.
    Meet<travel>(step);
    return step.entryCost;
}

template <Travel travel>
void CDoubleWave::Meet(const SWaveStep& step) {
    const float cost = step.entryCost + GetPartner<travel>().labels[step.edge].cost;
    if (cost >= meeting_.cost) return;
    if constexpr (travel == Travel::forward)
        meeting_ = {cost, step.from, step.edge};
    else
        meeting_ = {cost, step.edge, step.from};
}

/// Goes on over edges to be avoided where nothing else has led to a path. False when that was done before.
bool CDoubleWave::ReleaseDeferred() {
    if (GetLeastCost() < kNoWay || usesAvoidedEdges_) return false;
    usesAvoidedEdges_ = true;
    ReleaseDeferred<Travel::forward>();
    ReleaseDeferred<Travel::backward>();
    return true;
}

template <Travel travel>
void CDoubleWave::ReleaseDeferred() {
    CSimpleWave& wave = GetWave<travel>();
    // What was reached without edges to be avoided stays as it is.
    wave.limits.ChangeAll([least = wave.queue.GetLeastKey()](float& limit) {
        if (limit < least) limit = 0;
    });
    for (const SWaveStep& step : wave.deferred)
        Enter<travel>(step);
    wave.deferred.clear();
}

CResultPath CDoubleWave::GetPath() const {
    if (GetLeastCost() == kNoWay) return {};
    if (directWay_.cost <= meeting_.cost) return {directWay_};
    const uint32_t level = level_.GetLevel().GetLevelIndex();
    const auto& [forward, backward] = waves_;
    CResultPath path;
    for (const uint32_t edge : forward.TracePath(meeting_.forwardEdge))
        path.push_back({.edge = edge, .level = level, .cost = forward.labels[edge].cost});
    path.back().from = forward.GetStartOn(path.back().edge).percent;
    std::ranges::reverse(path);
    for (const uint32_t edge : backward.TracePath(meeting_.backwardEdge)) {
        path.push_back({.edge = edge, .level = level, .cost = meeting_.cost});
        if (!backward.HasStartOn(edge))
            path.back().cost -= backward.labels[backward.labels[edge].predecessor].cost;
    }
    path.back().to = backward.GetStartOn(path.back().edge).percent;
    return path;
}
