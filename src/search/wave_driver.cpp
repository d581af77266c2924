#include "search/wave_driver.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/util/at_end.h"
#include "platform/clock.h"
#include "platform/debug_output.h"
#include "search/level/level_report.h"

namespace {

/// How much dearer or slower than expected a path may turn out when it is driven by the clock.
constexpr float kToleranceOfPath = 0.05F;

std::vector<SWavePoint> GetPlaces(const SStopPosition& stop) {
    RequireFound(!stop.places.empty());
    std::vector<SWavePoint> points;
    for (const SEdgePosition& place : stop.places)
        points.push_back({.edge = place.edge,
                          .percent = std::clamp(place.percent, 0.0F, 100.0F),
                          .drivenBefore = stop.drivenBefore});
    return points;
}

/// Where a wave begins on the level above.
std::vector<SWavePoint> GetPlaces(const CSimpleWave& wave) {
    std::vector<SWavePoint> points;
    for (const SLevelExit& exit : wave.exits) {
        SWavePoint& point = points.emplace_back(exit.place);
        point.id = static_cast<uint32_t>(points.size() - 1);
        if (exit.start) continue;
        // The wave may have come there on a shorter way since it found the exit.
        point.cost += wave.labels[exit.lowerWay].cost;
        point.seconds = wave.seconds[exit.lowerWay];
    }
    return points;
}

/// Tells developers how long the search on a level took, in milliseconds, and how many edges each wave came
/// to.
void ReportSearch(uint32_t level, uint32_t startTicks, const CDoubleWave& waves) {
    platform::DebugOutput(u"KT: " + ShowLevelFigure(level, u"Time", platform::TickCount() - startTicks) +
                          u", KT: " + ShowLevelFigure(level, u"Area1", waves.GetForwardWave().edgeCount) +
                          u", KT: " + ShowLevelFigure(level, u"Area2", waves.GetBackwardWave().edgeCount) +
                          u"\n");
}

}  // namespace

CWaveDriver::CWaveDriver(CStreetsNetDataSourceI& network, SSearchSettings settings)
    : network_(network),
      settings_(std::move(settings)),
      hasEstimate_(StrEqualNoCase(settings_.impedance, weight_name::kLength) &&
                   settings_.edgeFactors.empty() && network.GetDataset().leastDistance),
      levels_(network.GetLevelCount()),
      searches_(network.GetLevelCount()) {}

CWaveDriver::SLevelSearch& CWaveDriver::GetSearch(uint32_t index) {
    if (!levels_[index]) levels_[index] = std::make_unique<CSearchLevel>(network_.GetLevel(index), settings_);
    if (!searches_[index])
        searches_[index] = std::make_unique<SLevelSearch>(*levels_[index], settings_.uTurns,
                                                          network_.GetDataset().leastDistance);
    return *searches_[index];
}

/// Gives back what is too much to be kept for the next search.
void CWaveDriver::EndSearch() {
    for (const std::unique_ptr<CSearchLevel>& level : levels_)
        if (level) level->EndSearch();
    for (std::unique_ptr<SLevelSearch>& search : searches_) {
        if (!search) continue;
        const size_t forwardEdges = search->waves.GetForwardWave().edgeCount;
        if (forwardEdges + search->waves.GetBackwardWave().edgeCount > settings_.mostEdgesKept)
            search.reset();
    }
}

CResultPath CWaveDriver::SolveLeg(const SStopPosition& departure, const SStopPosition& arrival,
                                  XJ::CProgressIndI& progress, CGenericBrkI& breaker,
                                  const MakeLegClock& makeClock) {
    const CAtEnd end([this] { EndSearch(); });
    SLeg leg{.departure = departure,
             .arrival = arrival,
             .progress = progress,
             .breaker = breaker,
             .hasStart = makeClock != nullptr,
             .needsSmallStreets = hasEstimate_};
    const bool isTimed = makeClock && DependOnTime();
    CResultPath path = (isTimed ? FindTimedPath(leg, makeClock) : FindPath(leg)).elements;
    if (!isTimed)
        for (SResultPathElement& part : path)
            part.isAvoided = IsAvoided(part);
    // A stop at a junction may lie on an edge that the route does not drive.
    if (path.size() > 1 && path.front().from == 100) path.erase(path.begin());
    if (path.size() > 1 && path.back().to == 0) {
        const float cost = path.back().cost;  // with the turn to the stop
        path.pop_back();
        path.back().cost = cost;
    }
    progress.SetPos(100);
    return path;
}

/// Whether any costs or restrictions depend on the time of day, on the levels to which searches come.
bool CWaveDriver::DependOnTime() {
    for (uint32_t level = 0;; ++level) {
        CSearchLevel& costs = GetSearch(level).costs;
        if (costs.GetWeights().DependsOnTime()) return true;
        if (!costs.MayGoUp(true)) return false;
    }
}

/// When the leg ends is only known once its path is. So the backward wave sets out from a guess, and the path
/// is driven again with the right clock. When the guess was wrong, the next one is better. The first guess
/// comes from the usual path, which may stay the best: searches by the clock do not always find it again.
SWavePath CWaveDriver::FindTimedPath(SLeg leg, const MakeLegClock& makeClock) {
    // The best path mostly takes a little less than the usual one.
    constexpr float kShareOfUsual = 0.99F;
    constexpr float kToleranceOfGuess = 0.02F;
    constexpr int kMaxGuesses = 3;
    SDrivenPath best = DriveUsualPath(leg, makeClock);
    const auto keepBetter = [&best](SWavePath& path, const SDrive& driven) {
        if (driven < best.driven) best = {std::move(path), driven};
    };
    float seconds = best.path.seconds > 0 ? kShareOfUsual * best.path.seconds : GuessSeconds(leg);
    bool isUsable = false;
    uint32_t closedPaths = 0;
    uint32_t wrongGuesses = 0;
    for (int guess = 0; guess < kMaxGuesses; ++guess) {
        SLegClock clock = makeClock(seconds);
        // Nobody drives before the departure.
        clock.fromEnd = [fromEnd = std::move(clock.fromEnd), departure = clock.fromStart(0)](float left) {
            return std::max(fromEnd(left), departure);
        };
        leg.clock = &clock;
        SWavePath path = FindPath(leg);
        if (path.elements.empty()) break;
        const float guessed = std::exchange(seconds, path.seconds);
        const SDrive driven = Drive(leg, path.elements, makeClock(seconds));
        keepBetter(path, driven);
        const auto isNear = [&](float told, float tolerance) {
            return std::abs(told - seconds) <= tolerance * seconds;
        };
        const bool isRight = isNear(driven.seconds, kToleranceOfPath);
        // After a wrong guess, other paths may have seemed slow, closed or avoided that are not when one
        // comes there.
        if (isRight && isNear(guessed, kToleranceOfGuess)) return std::move(best.path);
        isUsable |= isRight && (guess > 0 || driven.avoidedEdges == 0);
        if (isUsable && guess + 1 == kMaxGuesses) break;
        ++(driven.cost < kNoWay ? wrongGuesses : closedPaths);
        platform::DebugOutput(u"KT: " + ShowLevelFigure(0, u"Restart", closedPaths) + u", " +
                              ShowLevelFigure(0, u"TimeRestart", wrongGuesses) + u"\n");
    }
    if (isUsable) return std::move(best.path);
    SWavePath path = FindPathFromStart(leg, makeClock(seconds));
    keepBetter(path, Drive(leg, path.elements, makeClock(path.seconds)));
    return std::move(best.path);
}

/// Drives the usual path of a leg by the clock. Where it costs more than usual, the leg needs small streets.
/// Without elements where it is closed then, or leads over roads to be avoided only then.
CWaveDriver::SDrivenPath CWaveDriver::DriveUsualPath(SLeg& leg, const MakeLegClock& makeClock) {
    SWavePath path = FindPath(leg);
    path.seconds = CountSeconds(path.elements, makeClock(GuessSeconds(leg)));
    SDrive driven = Drive(leg, path.elements, makeClock(path.seconds));
    const auto isAvoidedOnlyThen = [this](const SResultPathElement& part) {
        return part.isAvoided && !IsAvoided(part);
    };
    if (std::ranges::any_of(path.elements, isAvoidedOnlyThen)) driven = kClosed;
    leg.needsSmallStreets |= driven.cost >= (1 + kToleranceOfPath) * path.cost;
    if (driven == kClosed) path.elements.clear();
    return {std::move(path), driven};
}

/// How long a leg takes at a usual speed if roads lead straight there.
float CWaveDriver::GuessSeconds(const SLeg& leg) const {
    constexpr double kMilesPerSecond = 40.0 / 3600;
    const std::optional<double> miles =
        network_.GetDataset().distance.Between(leg.departure.point, leg.arrival.point);
    RequireFound(miles);
    return static_cast<float>(*miles / kMilesPerSecond);
}

/// How long it takes to drive a path. What is closed then counts nothing.
float CWaveDriver::CountSeconds(const CResultPath& path, const SLegClock& clock) {
    float seconds = 0;
    for (const SResultPathElement& element : path) {
        const CWeightEvaluator& weights = GetSearch(element.level).costs.GetWeights();
        const float whole = weights.GetEdgeCost(element.edge, clock.fromStart(seconds)).seconds;
        if (whole < kNoWay) seconds += whole * (element.to - element.from) / 100;
    }
    return seconds;
}

/// The wave from the departure knows the time without a guess. It searches alone, and only on the lowest
/// level, which has all streets.
SWavePath CWaveDriver::FindPathFromStart(const SLeg& leg, SLegClock clock) {
    clock.fromEnd = nullptr;
    CDoubleWave& waves = GetSearch(0).waves;
    waves.Start(GetPlaces(leg.departure), GetPlaces(leg.arrival), nullptr, &clock);
    waves.Run(leg.breaker);
    return waves.GetPath();
}

bool CWaveDriver::IsAvoided(const SResultPathElement& part, std::optional<double> time) {
    return part.from < part.to && GetSearch(part.level).costs.GetWeights().IsAvoided(part.edge, time);
}

/// What a path costs when it is driven, up to the end of each part, and which edges are to be avoided then.
/// kClosed without a path, and when the driver comes to an edge or a turn while it is closed.
CWaveDriver::SDrive CWaveDriver::Drive(const SLeg& leg, CResultPath& path, const SLegClock& clock) {
    if (path.empty()) return kClosed;
    SDrive driven{0, 0, 0};
    std::optional<uint32_t> before;
    for (SResultPathElement& element : path) {
        const CWeightEvaluator& weights = GetSearch(element.level).costs.GetWeights();
        const double time = clock.fromStart(driven.seconds);
        const STimedCost whole = weights.GetEdgeCost(element.edge, time);
        if (whole.cost == kNoWay) return kClosed;
        // Each turn is one of the lowest level. Those beside streets that cannot be read are left out.
        float turnCost = 0;
        TryRun([&] {
            const CULEdgesCollectionI pieces =
                network_.Descend(element.level, {element.edge, element.from, element.to});
            if (pieces.empty()) return;
            const std::optional<uint32_t> last = std::exchange(before, pieces.back().edge);
            if (last) turnCost = GetSearch(0).waves.GetTurnCost(*last, pieces.front().edge, time);
        });
        if (turnCost == kNoWay) return kClosed;
        const bool isAtStop = &element == &path.front() || &element == &path.back();
        element.isAvoided = IsAvoided(element, time);
        if (element.isAvoided)
            driven.avoidedEdges = isAtStop ? std::min(driven.avoidedEdges + 1, kElsewhere) : kElsewhere;
        driven.cost += turnCost + whole.cost * (element.to - element.from) / 100;
        driven.seconds += whole.seconds * (element.to - element.from) / 100;
        element.cost = driven.cost;
    }
    return DrivesBannedTurn(leg, path, clock) ? kClosed : driven;
}

/// Whether a driver comes to a turn over several edges at a time when it is banned.
bool CWaveDriver::DrivesBannedTurn(const SLeg& leg, const CResultPath& path, const SLegClock& clock) {
    const CWeightEvaluator& weights = GetSearch(0).costs.GetWeights();
    if (!weights.HasTimedTurns()) return false;
    CBannedTurns bannedTurns(weights);
    std::vector<SDrivenEdge> edges;
    const std::vector<uint32_t>& before = leg.departure.drivenBefore;
    for (auto edge = before.rbegin(); edge != before.rend(); ++edge)
        edges.push_back({*edge, {}});
    const size_t start = edges.size();
    float seconds = 0;
    for (const SResultPathElement& element : path)
        for (const SEdgeStretch<double>& piece :
             network_.Descend(element.level, {element.edge, element.from, element.to})) {
            const double time = clock.fromStart(seconds);
            // A path may go over to another level in the midst of an edge.
            const bool isNext = edges.size() == start || edges.back().edge != piece.edge || piece.from == 0;
            if (isNext) edges.push_back({piece.edge, time});
            const bool hasTurned = isNext && edges.size() > start + 1;
            if (hasTurned && bannedTurns.EndsWithOne(edges)) return true;
            const float whole = weights.GetEdgeCost(piece.edge, time).seconds;
            if (whole < kNoWay) seconds += whole * static_cast<float>(piece.to - piece.from) / 100;
        }
    return false;
}

/// The cheapest path of a leg. Barriers rarely stand in its way. So the levels above are first searched as if
/// there were none, unless small streets are needed anyway, and again where the path meets one.
SWavePath CWaveDriver::FindPath(SLeg& leg) {
    SWavePath path = SearchLevels(leg);
    if (leg.needsSmallStreets || !MeetsBarrier(path.elements)) return path;
    leg.needsSmallStreets = true;
    return SearchLevels(leg);
}

bool CWaveDriver::MeetsBarrier(const CResultPath& path) const {
    return std::ranges::any_of(path, [this](const SResultPathElement& part) {
        const CLevelBarriersImpl& barriers = network_.GetLevel(part.level).GetBarriers();
        return !barriers.IsPassable(part.edge, part.from, part.to);
    });
}

SWavePath CWaveDriver::SearchLevels(const SLeg& leg) {
    // Where a level has no way between many exits, it hardly has one between more.
    constexpr int kAttempts = 2;
    GetSearch(0).waves.Start(GetPlaces(leg.departure), GetPlaces(leg.arrival), nullptr, leg.clock,
                             MakeEstimate(leg, 0));
    std::vector<int> attemptsAbove(network_.GetLevelCount(), kAttempts);
    return SearchLevels(leg, 0, attemptsAbove);
}

/// Null unless the way is to be short and an estimate can lead there.
CLengthEstimate* CWaveDriver::MakeEstimate(const SLeg& leg, uint32_t level) {
    if (!hasEstimate_) return nullptr;
    CLengthEstimate& estimate = *GetSearch(level).estimate;
    estimate.SetStops(leg.departure.point, leg.arrival.point);
    return &estimate;
}

/// The cheapest path between the starts of the waves on a level. Each level may try the one above only so
/// often in a leg, however often it is tried itself.
SWavePath CWaveDriver::SearchLevels(const SLeg& leg, uint32_t level, std::span<int> attemptsAbove) {
    const uint32_t startTicks = platform::TickCount();
    CSearchLevel& costs = GetSearch(level).costs;
    CDoubleWave& waves = GetSearch(level).waves;
    CExitCriteria criteria = CreateExitCriteria(leg, level);
    int& attempts = attemptsAbove[level];
    // It may take long to find out whether searches by the clock may go up, so only those ask that would.
    while (attempts > 0 && costs.MayGoUp() && !EndOnLevel(leg, level, criteria) &&
           costs.MayGoUp(leg.hasStart)) {
        ReportSearch(level, startTicks, waves);
        leg.progress.SetPos(100 * (level + 1) / network_.GetLevelCount());
        GetSearch(level + 1).waves.Start(GetPlaces(waves.GetForwardWave()),
                                         GetPlaces(waves.GetBackwardWave()), &waves, leg.clock,
                                         MakeEstimate(leg, level + 1), !leg.needsSmallStreets);
        const SWavePath above = SearchLevels(leg, level + 1, attemptsAbove);
        if (!above.elements.empty()) return waves.JoinPath(above);
        // There may be a way from other exits.
        criteria.Reset(4 * std::max(waves.GetForwardWave().exitCount, waves.GetBackwardWave().exitCount));
        // Routes are better when the level below goes on first, and comes back with more exits. This level is
        // then searched to the end.
        if (--attempts == 0 && level > 0) return {};
    }
    waves.Run(leg.breaker);
    if (waves.HasPath()) ReportSearch(level, startTicks, waves);
    return waves.GetPath();
}

/// Runs the waves on a level. False when they had better go on in the next higher one.
bool CWaveDriver::EndOnLevel(const SLeg& leg, uint32_t level, CExitCriteria& criteria) {
    // The caller then ends the search, which need not look for ways up.
    if (!criteria.CanBeMet(network_.GetLevel(level).GetEdgeCount())) return true;
    CDoubleWave& waves = GetSearch(level).waves;
    while (!waves.Run(leg.breaker, criteria.GetSteps()))
        if (!waves.HasPath() && criteria.Check(waves.GetForwardWave(), waves.GetBackwardWave(),
                                               [&] { return GetMilesCovered(leg, level); }))
            return false;
    return true;
}

CExitCriteria CWaveDriver::CreateExitCriteria(const SLeg& leg, uint32_t level) const {
    SSolverLevelParams params = settings_.GetLevelParams(level);
    if (leg.needsSmallStreets) {
        // Each wave covers a town before it goes up, and a search that covers no more than a few stays.
        constexpr uint32_t kAreaOfTown = 50'000;
        params.areaMin = std::max(params.areaMin, kAreaOfTown);
        params.areaMax = std::max(params.areaMax, 4 * kAreaOfTown);
    }
    return {params,
            network_.GetDataset().distance.Between(leg.departure.point, leg.arrival.point).value_or(0),
            level == 0 ? CExitCriteria::Growth::even : CExitCriteria::Growth::squared};
}

/// How far both waves have come from their stops.
double CWaveDriver::GetMilesCovered(const SLeg& leg, uint32_t level) {
    SLevelSearch& searched = GetSearch(level);
    const auto measure = [&](const SGeoPoint& stop, const CSimpleWave& wave) {
        const SGeoPoint place =
            searched.costs.GetFarEnd(wave.ways.GetLastEdge(wave.farthest.way), wave.travel);
        return network_.GetDataset().distance.Between(stop, place).value_or(0);
    };
    return measure(leg.departure.point, searched.waves.GetForwardWave()) +
           measure(leg.arrival.point, searched.waves.GetBackwardWave());
}
