#include "search/waves/double_wave.h"

#include <unordered_map>
#include <utility>

#include "search/waves/level_exits.h"

// How a wave goes on from A, 10 before p, where turning round costs 15 and other turns nothing:
//
//     o --A-- p --8-- q
//             |       |
//             8       8
//             |       |
//             r --8-- s
//
//     expanded  at  edges that lead on                                          limit
//     p         10  to q and r: entered at 10. Back to o: entered at 25         25
//     q         18  to s: entered at 18. Back to p: at least 26 there, left out 18
//     r         18  the same                                                    18
//     s         26  to r and back to q: at least 34 there, left out             10
//
// What one pays at a junction depends on the edge by which one comes. So the waves label edges, and a
// junction may have to be expanded again for a dearer arrival. The limit tells which ones find nothing new:
// the highest cost at which an edge that leads on was entered. An edge on which one would come above the
// limit of the next junction is left out, and counts with that limit less its own cost. Here it keeps the
// second arrival at s, also at 26, from being expanded.
//
// Dearer arrivals wait until the first one has expanded the junction. Those below the limit then go on with
// it, without a way of their own through the queue.
//
// This finds the same in any order. If the arrival from r expands s before q is expanded, it enters the way
// back to q at 26. That is the limit then, so that the arrival from q expands s once more. Most searches
// therefore take any of the nearest arrivals, see IsOrderFree: a junction may be expanded before its cheapest
// arrival, and again after it.
//
// The waves meet on an edge that both have come to. They have found the cheapest path when their least keys
// together reach its cost.

CDoubleWave::CDoubleWave(CSearchLevel& level, UTurns uTurns)
    : level_(level),
      levelIndex_(level.GetLevel().GetLevelIndex()),
      barriers_(&level.GetLevel().GetBarriers()),
      uTurns_(uTurns),
      bannedTurns_(level.GetWeights()),
      waves_{
          CSimpleWave(Travel::forward, level.GetLevel().GetEdgeCount(), level.GetLevel().GetJunctionCount()),
          CSimpleWave(Travel::backward, level.GetLevel().GetEdgeCount(),
                      level.GetLevel().GetJunctionCount())} {}

void CDoubleWave::Start(std::span<const SWavePoint> departures, std::span<const SWavePoint> arrivals,
                        const CDoubleWave* below, const SLegClock* clock, CLengthEstimate* estimate,
                        bool passesBarriers) {
    static const CLevelBarriersImpl& kNone = *new CLevelBarriersImpl;
    barriers_ = passesBarriers ? &kNone : &level_.GetLevel().GetBarriers();
    estimate_ = estimate;
    waves_[0].clock = clock ? &clock->fromStart : nullptr;
    waves_[1].clock = clock && clock->fromEnd ? &clock->fromEnd : nullptr;
    goesForwardOnly_ = clock && !clock->fromEnd;
    dependsOnTime_ = clock;
    hasConditions_ =
        clock || bannedTurns_.AreThereAny() || level_.GetWeights().HasAvoidedEdges() || !barriers_->IsEmpty();
    meeting_ = {};
    looksForExits_ = level_.MayGoUp();
    for (CSimpleWave& wave : waves_)
        wave.Clear(IsOrderFree() ? WaveOrder::nearLeast : WaveOrder::least);
    // Nothing else led on there.
    usesAvoidedEdges_ = below && below->usesAvoidedEdges_;
    usesAvoidedStarts_ = usesAvoidedEdges_;
    for (const size_t wave : {0, 1})
        waves_[wave].below = below ? &below->waves_[wave] : nullptr;
    StartWave<Travel::forward>(departures);
    StartWave<Travel::backward>(arrivals);
    FindDirectWay(departures, arrivals);
}

/// Exits, edges to be avoided and clocks count on from an arrival: neither it nor those before it may become
/// cheaper later.
bool CDoubleWave::IsOrderFree() const {
    return !looksForExits_ && !level_.GetWeights().HasAvoidedEdges() && !dependsOnTime_;
}

void CDoubleWave::Run(CGenericBrkI& breaker) {
    looksForExits_ = false;
    for (CSimpleWave& wave : waves_)
        if (IsOrderFree()) wave.queue.Loosen();
    while (!Run(breaker, std::numeric_limits<uint32_t>::max())) {
    }
}

bool CDoubleWave::Run(CGenericBrkI& breaker, uint32_t steps) {
    constexpr uint32_t kStepsBetweenQuestions = 256;
    for (uint32_t step = 0; step < steps; ++step) {
        if (step % kStepsBetweenQuestions == 0) breaker.ThrowIfStopped();
        if (GetLeastCostAhead() < GetLeastCost()) {
            Advance<Travel::forward>();
            Advance<Travel::backward>();
        } else if (!ReleaseDeferred()) {
            return true;
        }
    }
    return false;
}

/// What a path costs at least on which the waves have not met. A wave has labelled what costs less than its
/// least key, and the next edge of every path. So on paths that cost less than both keys together, they have.
float CDoubleWave::GetLeastCostAhead() const {
    return GetLeastKey(waves_[0]) + GetLeastKey(waves_[1]);
}

/// kNoWay when a wave is stuck. One that only waits for the other is so without a start.
float CDoubleWave::GetLeastKey(const CSimpleWave& wave) const {
    const bool waits = goesForwardOnly_ && wave.travel == Travel::backward;
    if (waits) return wave.starts.empty() ? kNoWay : 0;
    return wave.queue.GetLeastKey();
}

template <Travel travel>
void CDoubleWave::StartWave(std::span<const SWavePoint> starts) {
    CSimpleWave& wave = GetWave<travel>();
    CSimpleWave& partner = waves_[1 - static_cast<size_t>(travel)];
    constexpr bool isForward = travel == Travel::forward;
    // Otherwise the backward wave only marks where the other one has to come, which then knows the cost.
    const bool moves = isForward || !goesForwardOnly_;
    for (const SWavePoint& start : starts) {
        const std::optional<double> time = wave.GetTimeAfter(start.seconds);
        const float from = isForward ? start.percent : 0;
        const float to = isForward ? 100 : start.percent;
        const SEdgeJunctions ends = level_.GetLevel().GetEdgeJunctions(start.edge);
        partner.junctions.At(isForward ? ends.from : ends.to).isBehindPartner = true;
        if (MustAvoid(start.edge, from, to, time)) {
            wave.deferredStarts.push_back(start);
            continue;
        }
        const auto [edgeCost, edgeSeconds] =
            moves ? level_.GetWeights().GetEdgeCost(start.edge, time) : STimedCost{0, 0};
        const float cost = start.cost + edgeCost * (to - from) / 100;
        const WayNumber way = bannedTurns_.SetOut(wave, start);
        MakeRoomFor(way);
        if (!(cost < wave.labels[way].cost) || !barriers_->IsPassable(start.edge, from, to)) continue;
        const uint32_t junction = isForward ? ends.to : ends.from;
        wave.labels.At(way) = {cost, way};
        if (wave.clock) wave.seconds.At(way) = start.seconds + edgeSeconds * (to - from) / 100;
        if (moves) Queue<travel>(cost, way, junction);
        wave.starts[way] = start;
        // The level above does not know how the driver came here. But the wave goes up at the junction, too.
        if (from == to || !start.drivenBefore.empty()) continue;
        if (usesAvoidedEdges_ || !level_.GetWeights().IsAvoided(start.edge, time))
            AddExitAtStart(level_, start, bannedTurns_, wave);
    }
}

/// The waves meet only where one of them drives on to the next edge.
void CDoubleWave::FindDirectWay(std::span<const SWavePoint> departures,
                                std::span<const SWavePoint> arrivals) {
    directWay_ = {};
    deferredWay_ = {};
    // Where both waves come up at the same place, they have met below if one may turn there.
    const float least = levelIndex_ > 0 ? 0.0001F : 0;
    std::unordered_multimap<uint32_t, SWavePoint> arrivalsByEdge;
    for (const SWavePoint& arrival : arrivals)
        arrivalsByEdge.emplace(arrival.edge, arrival);
    for (const SWavePoint& departure : departures) {
        const auto [first, last] = arrivalsByEdge.equal_range(departure.edge);
        for (auto found = first; found != last; ++found) {
            const SWavePoint& arrival = found->second;
            if (arrival.percent - departure.percent < least) continue;
            const std::optional<double> time = waves_[0].GetTimeAfter(departure.seconds);
            const bool isDeferred = MustAvoid(departure.edge, departure.percent, arrival.percent, time);
            SDirectWay& best = isDeferred ? deferredWay_ : directWay_;
            const float share = (arrival.percent - departure.percent) / 100;
            const auto [edgeCost, edgeSeconds] = level_.GetWeights().GetEdgeCost(departure.edge, time);
            const float cost = departure.cost + arrival.cost + edgeCost * share;
            if (cost < best.cost &&
                barriers_->IsPassable(departure.edge, departure.percent, arrival.percent) &&
                !bannedTurns_.DrivesOneBetween(waves_[0], departure, waves_[1], arrival))
                best = {cost, departure.seconds + arrival.seconds + edgeSeconds * share, departure, arrival};
        }
    }
}

/// The key of an arrival in the queue: its cost and, with an estimate, how well the junction lies.
template <Travel travel>
float CDoubleWave::GetKey(float cost, WayNumber way, uint32_t junction) {
    if (!estimate_) return cost;
    const float estimate = estimate_->Get(junction, GetWave<travel>().ways.GetLastEdge(way), travel);
    return travel == Travel::forward ? cost + estimate : cost - estimate;
}

template <Travel travel>
void CDoubleWave::Queue(float cost, WayNumber way, uint32_t junction) {
    GetWave<travel>().queue.Push({GetKey<travel>(cost, way, junction), way, junction});
}

template <Travel travel>
void CDoubleWave::Advance() {
    CSimpleWave& wave = GetWave<travel>();
    if (wave.queue.IsEmpty()) return;
    const SWaveArrival arrival = wave.queue.Pop();
    LoadNext<travel>();
    const float cost = wave.labels[arrival.way].cost;
    const bool isOutdated = GetKey<travel>(cost, arrival.way, arrival.junction) != arrival.key;
    if (isOutdated || cost > wave.junctions[arrival.junction].limit) return;
    if (cost >= wave.radius) {
        wave.radius = cost;
        wave.farthest = arrival;
    }
    ExpandJunction<travel>(arrival);
}

/// Lets the processor load what the next step reads while this one is under way: most of the time of a search
/// goes into waiting for memory.
template <Travel travel>
[[gnu::always_inline]] inline void CDoubleWave::LoadNext() {
    const CSimpleWave& wave = GetWave<travel>();
    if (wave.queue.IsEmpty()) return;
    const SWaveArrival& next = wave.queue.GetFirst();
    wave.junctions.Prefetch(next.junction);
    wave.labels.Prefetch(next.way);
    level_.Prefetch(next.junction, travel);
}

template <Travel travel>
void CDoubleWave::ExpandJunction(const SWaveArrival& arrival) {
    const uint32_t junction = arrival.junction;
    CSimpleWave& wave = GetWave<travel>();
    const CSearchStar star = level_.GetStar(junction, travel, wave.ways.GetLastEdge(arrival.way));
    const float limit = GoOn<travel>(star, arrival);
    SWaveJunction& known = wave.junctions.At(junction);
    const float limitBefore = known.limit;
    const bool isFirst = !std::exchange(known.isExpanded, true);
    known.limit = isFirst ? limit : std::min(limit, limitBefore);
    if (!isFirst) return;
    // Now for the arrivals that waited.
    for (const SStarEdge& wayBack : star)
        wave.ways.VisitWaysOnto(wayBack.edge ^ 1, [&](WayNumber way) {
            const float cost = wave.labels[way].cost;
            if (cost <= limitBefore || cost > known.limit || cost == kNoWay) return;
            if (dependsOnTime_)
                Queue<travel>(cost, way, junction);
            else
                known.limit = GoOn<travel>(star.From(wayBack), {cost, way, junction});
        });
}

/// Goes on from one arrival at a junction, and answers the limit that this sets.
template <Travel travel>
float CDoubleWave::GoOn(const CSearchStar& star, const SWaveArrival& arrival) {
    const float limit =
        hasConditions_ ? EnterEdges<travel, true>(star, arrival) : EnterEdges<travel, false>(star, arrival);
    if (looksForExits_) {
        CSimpleWave& wave = GetWave<travel>();
        const bool hasFoundExits = AddExits(level_, arrival, bannedTurns_, wave);
        wave.exitCount += hasFoundExits && !wave.junctions[arrival.junction].isExpanded;
    }
    return limit;
}

/// Enters the edges that lead on. Without conditions, nothing but their costs counts.
template <Travel travel, bool hasConditions>
[[gnu::always_inline]] inline float CDoubleWave::EnterEdges(const CSearchStar& star,
                                                            const SWaveArrival& arrival) {
    CSimpleWave& wave = GetWave<travel>();
    const float cost = wave.labels[arrival.way].cost;
    std::optional<double> time;
    if (hasConditions) time = wave.GetTimeAfter(wave.seconds[arrival.way]);
    float limit = 0;
    for (const SStarEdge& next : star) {
        const STimedCost edgeCost = level_.GetEdgeCost(arrival.junction, travel, next, time);
        const auto mayChange = [&] { return time && level_.DependsOnTime(arrival.junction, travel, next); };
        if (edgeCost.cost == kNoWay) {
            // A later arrival may find it open.
            if (mayChange()) limit = kNoWay;
            if (!hasConditions || !IsOpenInPart<travel>(next.edge)) continue;
        }
        const SWaveJunction& there = wave.junctions[next.otherJunction];
        const auto leadsUp = [&] { return looksForExits_ && level_.LeadsUp(arrival.junction, next); };
        if (there.FindsNothingNew(cost + edgeCost.cost) && !leadsUp() && !mayChange()) {
            limit = std::max(limit, there.limit - edgeCost.cost);
            continue;
        }
        const SWaveStep step{.from = arrival.way,
                             .edge = next.edge,
                             .junction = next.otherJunction,
                             .entryCost = cost + GetTurnCost<travel>(star, next, arrival.junction, time),
                             .edgeCost = edgeCost.cost,
                             .seconds = hasConditions ? wave.seconds[arrival.way] + edgeCost.seconds : 0};
        if constexpr (hasConditions) {
            limit = std::max(limit, EnterIfOpen<travel>(step, level_.IsAvoided(next, time)));
        } else {
            limit = std::max(limit, Enter<travel>(step, CheapestWayOnto(next.edge)));
        }
    }
    return limit;
}

/// Above the lowest level, parts of an edge may be open that is closed by a banned turn within it. Whether
/// the partner set out from one.
template <Travel travel>
bool CDoubleWave::IsOpenInPart(uint32_t edge) const {
    return levelIndex_ > 0 && bannedTurns_.AreThereAny() && GetPartner<travel>().HasStartOn(edge);
}

/// kNoWay where one may not turn.
template <Travel travel>
[[gnu::always_inline]] inline float CDoubleWave::GetTurnCost(const CSearchStar& star, const SStarEdge& next,
                                                             uint32_t junction, std::optional<double> time) {
    // Most searches may turn round anywhere, and are faster when they do not look for U-turns.
    if (uTurns_ != UTurns::always && star.IsUTurn(next)) {
        const uint32_t arrivingEdge = next.edge ^ (travel == Travel::forward ? 1 : 0);
        if (!MayTurnRound(junction, arrivingEdge, time)) return kNoWay;
    }
    return level_.GetWeights().GetTurnCost(star, next);
}

float CDoubleWave::GetTurnCost(uint32_t edge, uint32_t next, double time) {
    const uint32_t junction = level_.GetLevel().GetEdgeJunctions(edge).to;
    const CSearchStar star = level_.GetStar(junction, Travel::forward, edge);
    const auto found = std::ranges::find(star, next, &SStarEdge::edge);
    return found == star.end() ? 0 : GetTurnCost<Travel::forward>(star, *found, junction, time);
}

/// Whether a driver who arrives at a junction by an edge may turn round there.
bool CDoubleWave::MayTurnRound(uint32_t junction, uint32_t edge, std::optional<double> time) {
    switch (uTurns_) {
        case UTurns::never: break;
        case UTurns::always: return true;
        // A level above does not know the side streets, so that every road seems to end there.
        case UTurns::atDeadEnds: return levelIndex_ == 0 && !HasOtherWayOn(junction, edge, time);
    }
    return false;
}

/// Whether a driver who arrives at a junction by an edge can go on without turning round. Edges to be avoided
/// only lead on from such an edge, or he would have to begin to use them. Bans on turns over more than two
/// edges do not count: a wave that comes from the arrival does not know how he got to the edge.
bool CDoubleWave::HasOtherWayOn(uint32_t junction, uint32_t edge, std::optional<double> time) {
    const CSearchStar star = level_.GetStar(junction, Travel::forward, edge);
    const bool isOnAvoided = level_.GetWeights().IsAvoided(edge, time);
    return std::ranges::any_of(star, [&](const SStarEdge& next) {
        if (star.IsUTurn(next)) return false;
        const float cost = level_.GetEdgeCost(junction, Travel::forward, next, time).cost;
        return cost < kNoWay && barriers_->IsPassable(next.edge, 0, 100) &&
               level_.GetWeights().GetTurnCost(star, next) < kNoWay &&
               !bannedTurns_.EndsWithOne(std::array{SDrivenEdge{edge, time}, SDrivenEdge{next.edge, time}}) &&
               (isOnAvoided || !level_.IsAvoided(next, time));
    });
}

// How a wave goes on over an edge. Where nothing but costs counts, Enter does that alone. Otherwise each of
// these adds its part and calls the next:
//
//     EnterIfOpen      stops at barriers, and puts off edges to be avoided as long as others lead on
//     EnterByWay       drives no banned turn over several edges, and tells ways that are on one from others
//     EnterUnlessKept  leaves labels alone that were final before edges to be avoided came into use
//     Enter            labels the edge if that is cheaper, queues its far end, and meets the partner on it
//
// They answer the least cost at which the edge was entered so far; the highest answer becomes the limit of
// the junction. 0 does not raise it: nobody can enter the edge. kNoWay keeps the junction open to all
// arrivals, as another one may go on where this one may not.

template <Travel travel>
[[gnu::always_inline]] inline float CDoubleWave::Enter(const SWaveStep& step, WayNumber way) {
    CSimpleWave& wave = GetWave<travel>();
    SWaveLabel& known = wave.labels.At(way);
    const float cost = step.entryCost + step.edgeCost;
    if (cost < known.cost) {
        wave.edgeCount += known.cost == kNoWay;
        known = {cost, step.from};
        if (wave.clock) [[unlikely]]
            wave.seconds.At(way) = step.seconds;
        SWaveJunction& junction = wave.junctions.At(step.junction);
        if (cost <= junction.limit) {
            if (!junction.isExpanded && junction.limit == kNoWay) junction.limit = cost;
            Queue<travel>(cost, way, step.junction);
        }
    } else if (known.predecessor != way) {
        return known.cost - step.edgeCost;
    }
    // A route that comes back to the edge on which it began may end there, before its start.
    if (step.entryCost + GetPartner<travel>().labels[way].cost < meeting_.cost) Meet<travel>(step, way);
    return step.entryCost;
}

template <Travel travel>
float CDoubleWave::EnterIfOpen(const SWaveStep& step, bool isAvoided) {
    const bool isBarred = step.edgeCost == kNoWay || !barriers_->IsPassable(step.edge, 0, 100);
    const bool isDeferred = isAvoided && !usesAvoidedEdges_;
    if (!isBarred && !isDeferred) return EnterByWay<travel>(step);
    if (isDeferred && step.entryCost < kNoWay) GetWave<travel>().deferred.push_back(step);
    // The partner may still have set out from a part of the edge.
    const bool canMeet = GetPartner<travel>().HasStartOn(step.edge);
    if (canMeet) MeetPartner<travel>(step);
    if (isBarred && !isDeferred && !canMeet) return 0;
    // Another arrival may be free of the banned turns on which this one is.
    return bannedTurns_.AreThereAny() ? kNoWay : step.entryCost;
}

/// A wave that is on a banned turn keeps the way by which it came beside a dearer one that is free to go on
/// anywhere.
template <Travel travel>
float CDoubleWave::EnterByWay(const SWaveStep& step) {
    const WayNumber cheapest = CheapestWayOnto(step.edge);
    if (!bannedTurns_.AreThereAny()) return EnterUnlessKept<travel>(step, cheapest);
    CSimpleWave& wave = GetWave<travel>();
    const bool isStart = wave.IsStart(cheapest);
    float entryCost = step.entryCost;
    if (isStart || entryCost + step.edgeCost < wave.labels[cheapest].cost) {
        MeetPartner<travel>(step);
        const std::optional<double> time = wave.GetTimeAfter(wave.seconds[step.from]);
        if (bannedTurns_.DrivesOne(wave, step.from, step.edge, time)) {
            entryCost = kNoWay;
        } else {
            const WayNumber way = bannedTurns_.Extend(wave, step.from, step.edge);
            MakeRoomFor(way);
            EnterUnlessKept<travel>(step, way);
        }
    }
    return isStart ? entryCost : wave.labels[cheapest].cost - step.edgeCost;
}

template <Travel travel>
float CDoubleWave::EnterUnlessKept(const SWaveStep& step, WayNumber way) {
    CSimpleWave& wave = GetWave<travel>();
    const SWaveLabel& known = wave.labels[way];
    const bool isKept = usesAvoidedEdges_ && wave.areKept[way] && known.predecessor != way;
    if (!isKept) return Enter<travel>(step, way);
    // An earlier arrival may find open what was closed further on.
    if (wave.clock && step.entryCost + step.edgeCost < known.cost) wave.deferred.push_back(step);
    return known.cost - step.edgeCost;
}

/// Tries all ways by which the partner came to the edge.
template <Travel travel>
void CDoubleWave::MeetPartner(const SWaveStep& step) {
    GetPartner<travel>().ways.VisitWaysOnto(step.edge, [&](WayNumber way) { Meet<travel>(step, way); });
}

template <Travel travel>
void CDoubleWave::Meet(const SWaveStep& step, WayNumber partnerWay) {
    const CSimpleWave& wave = GetWave<travel>();
    const CSimpleWave& partner = GetPartner<travel>();
    float cost = step.entryCost + partner.labels[partnerWay].cost;
    if (cost >= meeting_.cost) return;
    const float secondsBefore = wave.seconds[step.from];
    float seconds = secondsBefore + partner.seconds[partnerWay];
    if (goesForwardOnly_) {
        // The partner stands still and leaves its part of the edge to the wave.
        const float share = partner.starts.at(partnerWay).percent / 100;
        cost += step.edgeCost * share;
        seconds += (step.seconds - secondsBefore) * share;
    }
    if (cost >= meeting_.cost || bannedTurns_.DrivesOneAcross(wave, step.from, partner, partnerWay)) return;
    if constexpr (travel == Travel::forward)
        meeting_ = {cost, seconds, step.from, partnerWay};
    else
        meeting_ = {cost, seconds, partnerWay, step.from};
}

/// Whether a path may not yet drive so much of an edge to or from a start.
bool CDoubleWave::MustAvoid(uint32_t edge, float from, float to, std::optional<double> time) const {
    return !usesAvoidedStarts_ && from < to && level_.GetWeights().IsAvoided(edge, time);
}

/// Sets out on edges to be avoided where nothing else has led to a path: first only from the stop at which a
/// wave is stuck. False when there are none left.
bool CDoubleWave::ReleaseStarts() {
    usesAvoidedStarts_ = true;
    directWay_ = std::exchange(deferredWay_, {});
    const auto isStuck = [this](const CSimpleWave& wave) {
        return GetLeastKey(wave) == kNoWay && !wave.deferredStarts.empty();
    };
    const bool areAllReleased = std::ranges::none_of(waves_, isStuck);
    std::array<std::vector<SWavePoint>, 2> starts;
    for (const size_t wave : {0, 1})
        if (areAllReleased || isStuck(waves_[wave])) starts[wave].swap(waves_[wave].deferredStarts);
    if (starts[0].empty() && starts[1].empty()) return false;
    StartWave<Travel::forward>(starts[0]);
    StartWave<Travel::backward>(starts[1]);
    // Each wave may have been at the edges on which the other one sets out only now.
    for (const SWaveStep& step : waves_[0].deferred)
        MeetPartner<Travel::forward>(step);
    for (const SWaveStep& step : waves_[1].deferred)
        MeetPartner<Travel::backward>(step);
    return true;
}

/// Goes on over edges to be avoided where nothing else has led to a path, and then over those to which they
/// led on a shorter way. False when that was done before.
bool CDoubleWave::ReleaseDeferred() {
    // Only the lowest level has all the streets that may lead around them.
    if (GetLeastCost() < kNoWay || levelIndex_ > 0) return false;
    if (ReleaseStarts()) return true;
    if (usesAvoidedEdges_ && waves_[0].deferred.empty() && waves_[1].deferred.empty()) return false;
    const bool isFirstTime = !std::exchange(usesAvoidedEdges_, true);
    ReleaseDeferred<Travel::forward>(isFirstTime);
    ReleaseDeferred<Travel::backward>(isFirstTime);
    return true;
}

template <Travel travel>
void CDoubleWave::ReleaseDeferred(bool keepsLabels) {
    CSimpleWave& wave = GetWave<travel>();
    wave.areKept.Clear();
    if (keepsLabels) KeepLabels<travel>();
    for (const SWaveStep& step : std::exchange(wave.deferred, {}))
        EnterIfOpen<travel>(step, true);
}

/// What was reached without edges to be avoided stays as it is, since further labels count from it.
template <Travel travel>
void CDoubleWave::KeepLabels() {
    CSimpleWave& wave = GetWave<travel>();
    const float least = wave.queue.GetLeastKey();
    wave.labels.VisitAll([&](WayNumber way, const SWaveLabel& label) {
        if (label.cost == kNoWay) return;
        const SEdgeJunctions ends = level_.GetLevel().GetEdgeJunctions(wave.ways.GetLastEdge(way));
        const uint32_t junction = travel == Travel::forward ? ends.to : ends.from;
        if (GetKey<travel>(label.cost, way, junction) <= least) wave.areKept.At(way) = true;
    });
}

SWavePath CDoubleWave::GetPath() const {
    SWavePath path{.cost = GetLeastCost()};
    if (path.cost == kNoWay) return path;
    if (directWay_.cost <= meeting_.cost) {
        const auto& [cost, seconds, departure, arrival] = directWay_;
        path.seconds = seconds;
        path.elements = {{.edge = departure.edge,
                          .level = levelIndex_,
                          .from = departure.percent,
                          .to = arrival.percent,
                          .cost = cost - arrival.cost}};
        path.departure = departure.id;
        path.arrival = arrival.id;
        return path;
    }
    path.seconds = meeting_.seconds;
    AddForwardPart(meeting_.forwardWay, path);
    AddBackwardPart(meeting_.backwardWay, path);
    return path;
}

SWavePath CDoubleWave::JoinPath(SWavePath above) const {
    const SLevelExit& departure = waves_[0].exits[above.departure];
    const SLevelExit& arrival = waves_[1].exits[above.arrival];
    SWavePath path{.cost = above.cost, .seconds = above.seconds};
    if (departure.start)
        path.departure = *departure.start;
    else
        AddForwardPart(departure.lowerWay, path);
    path.elements.insert(path.elements.end(), above.elements.begin(), above.elements.end());
    if (arrival.start)
        path.arrival = *arrival.start;
    else
        AddBackwardPart(arrival.lowerWay, path);
    return path;
}

/// Adds the path from a start of the forward wave to the end of a way.
void CDoubleWave::AddForwardPart(WayNumber way, SWavePath& path) const {
    const CSimpleWave& wave = waves_[0];
    const std::vector<WayNumber> driven = wave.TracePath(way);
    for (const WayNumber part : driven)
        path.elements.push_back(
            {.edge = wave.ways.GetLastEdge(part), .level = levelIndex_, .cost = wave.labels[part].cost});
    const SWavePoint& start = wave.starts.at(driven.back());
    path.elements.back().from = start.percent;
    path.departure = start.id;
    std::ranges::reverse(path.elements);
}

/// Adds the path from the beginning of a way to a start of the backward wave.
void CDoubleWave::AddBackwardPart(WayNumber way, SWavePath& path) const {
    const CSimpleWave& wave = waves_[1];
    const std::vector<WayNumber> driven = wave.TracePath(way);
    for (const WayNumber part : driven) {
        if (part != way) path.elements.back().cost = path.cost - wave.labels[part].cost;
        path.elements.push_back({.edge = wave.ways.GetLastEdge(part), .level = levelIndex_});
    }
    const SWavePoint& start = wave.starts.at(driven.back());
    path.elements.back().to = start.percent;
    path.elements.back().cost = path.cost - start.cost;
    path.arrival = start.id;
}
