/*
 * Answers requests for routes, drive time areas, stop orders and directions on one network. Solve
 * places all stops on the map and then searches leg by leg, carrying the arrival time, the street
 * last driven and the last working hours into the next leg. Solvers stay between requests and are
 * dropped when the settings differ from those they were made for. MakeRouteSettings extends
 * MakeAreaSettings, so what it adds does not reach the areas. Directions are written for a route
 * found before, after the restrictions and the time weight have been passed on to their view of
 * the network.
 */
#include "routing/router/router.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <limits>
#include <utility>

#include "framework/object/error.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"
#include "framework/util/stage_report.h"
#include "platform/clock.h"
#include "platform/debug_output.h"
#include "routing/directions/directions_path.h"
#include "routing/order/stop_order.h"
#include "routing/places/stop_placement.h"
#include "routing/places/straight_walk.h"
#include "routing/router/no_way.h"

namespace {

CDirConfigI ReadDirections(const std::u16string& configuration) {
    return ParseConfig(configuration, CombinePath(GetFolder(configuration), u"resources.xml"));
}

std::vector<SStopPosition> PlaceStops(std::span<const CRtStop> stops, CStreetMap& map) {
    std::vector<SStopPosition> positions;
    for (const CRtStop& stop : stops) {
        std::optional<SStopPosition> position = PlaceStop(stop, map);
        // One position is added per stop, so the number of positions so far is the index of the
        // stop being placed.
        Require(position.has_value(), kXJUnspecified, NumberStop(positions.size()),
                u"It lies on no street of this network");
        positions.push_back(*std::move(position));
    }
    return positions;
}

/// The edge by which a driver came to a crossing: the last one that he drove to its end, of those that end
/// there. Places on upper levels are rounded, so he may seem to have stopped before a very short street. Then
/// it is the first one of his road that ends there. Where none does, only such a street lies between, and the
/// last one that he drove will do. None where a level does not tell its streets.
std::optional<uint32_t> FindStreetTo(const SStopPosition& crossing, const SResultPathElement& lastDriven,
                                     CStreetsNetDataSourceI& network) {
    CULEdgesCollectionI streets;  // those that come into question, the best one first
    // When a level cannot be descended, the list keeps what it had by then. It may be empty, which
    // leads to no street at all.
    TryRun([&] {
        streets = network.Descend(lastDriven.level, {lastDriven.edge, lastDriven.from, lastDriven.to});
        // Only the stretches really driven are reversed, which puts the last one first. Those of
        // the whole edge are added afterwards and keep their driving order.
        std::ranges::reverse(streets);
        std::ranges::copy(network.Descend(lastDriven.level, {lastDriven.edge, 0, 100}),
                          std::back_inserter(streets));
    });
    for (const SEdgeStretch<double>& street : streets)
        if (street.to == 100 &&
            std::ranges::find(crossing.places, SEdgePosition{street.edge, 100}) != crossing.places.end())
            return street.edge;
    return streets.empty() ? std::nullopt : std::optional(streets.front().edge);
}

/// Where a route goes on from a way straight ahead.
SStopPosition GetEnd(const CResultPath& walk, CStreetMap& map) {
    // The walk must have at least one part. Its last edge becomes the place, and the edges before
    // it go into drivenBefore, the latest first.
    const SEdgePosition place{walk.back().edge, walk.back().to};
    SStopPosition end{.places = {place}, .point = map.GetPlace(place).point};
    for (auto before = walk.rbegin() + 1; before != walk.rend(); ++before)
        end.drivenBefore.push_back(before->edge);
    return end;
}

/// Tells developers how long it took to write directions, and what they sum up to.
void ReportDirections(const CDirectionsI& directions, uint32_t startTicks) {
    RunQuietly([&] {
        std::u16string line(u"KT: Directions = ");
        line.append(Int64ToText(platform::TickCount() - startTicks));
        line.append(u", KT: Length = ").append(FormatFixed(directions.totalLength, 3));
        line.append(u", KT: Time = ").append(FormatFixed(directions.tripMinutes, 1)).append(u"\n");
        platform::DebugOutput(line);
    });
}

}  // namespace

// Members are initialised in the order in which the class declares them, and later ones use
// earlier ones: the map, the dataset and the costs need the network, and the generator needs its
// settings and the view. Moving a declaration in the header can therefore break this.
CRouterI::CRouterI(const std::u16string& dataset, const std::u16string& configuration)
    : network_({.path = dataset}),
      turnWeights_(LoadTurnWeights(configuration)),
      streets_(network_.GetLevel(0), network_.GetDataset()),
      dataset_(ReadRoutingDataset(network_, dataset)),
      costs_(network_, settings_),
      directionsSettings_(ReadDirections(configuration)),
      directionsView_(network_, dataset_.roadGroups, dataset_.directionsSetup),
      generator_(directionsSettings_, directionsView_, directionsView_.GetDataSources()) {
    costs_.SetImpedance(weight_name::kTime);
}

SSearchSettings CRouterI::MakeAreaSettings() const {
    // Speeds matter only when time is the impedance; with any other one the costs count as usual
    // whatever the speeds are.
    const bool hasUsualCosts =
        !StrEqualNoCase(settings_.impedance, weight_name::kTime) || costs_.HasUsualSpeeds();
    return {.impedance = settings_.impedance, .turnCosts = turnWeights_, .hasUsualCosts = hasUsualCosts};
}

SSearchSettings CRouterI::MakeRouteSettings() {
    SSearchSettings search = MakeAreaSettings();
    search.timeWeight = costs_.GetTimeWeight();
    search.restrictions = settings_.restrictions;
    search.uTurns = settings_.uTurns;
    search.levels = dataset_.searchParams;
    // The factors are stored by level, so the index in edgeFactors is the number of the level.
    // When the impedance is length they stay empty, and the preference has no influence on the
    // route.
    if (dataset_.preferences && !StrEqualNoCase(search.impedance, weight_name::kLength)) {
        // This can only take the mark of usual costs away. A preference other than the default one
        // clears it, even where the speeds are the usual ones.
        search.hasUsualCosts &= settings_.roadPreference == SRouterSettings().roadPreference;
        for (uint32_t level = 0; level < network_.GetLevelCount(); ++level)
            search.edgeFactors.push_back(
                dataset_.preferences(settings_.roadPreference, network_.GetLevel(level)));
    }
    return search;
}

void CRouterI::DropOutdatedSolvers() {
    // Has to run before a request checks whether its solver exists, or a solver with old settings
    // would be used again. It creates none itself.
    if (solverSettings_ == settings_) return;
    solver_.reset();
    areaSolver_.reset();
    solverSettings_ = settings_;
}

std::optional<CResultRouteI> CRouterI::Solve(std::span<CRtStop> stops, CUIPacketType* context) {
    RequireValid(stops.size() >= 2);
    // Legs are numbered from 0 to 65535, which makes 65536 legs and so 65537 stops.
    constexpr size_t kMostStops = std::numeric_limits<decltype(CResultSegmentI::leg)>::max() + size_t{2};
    Require(stops.size() <= kMostStops, kXJUnspecified, {},
            u"A route has no more than " + Int64ToText(kMostStops) + u" stops");
    // All stops are placed before the first search, so a stop off the network fails the request
    // before any stop has received a time.
    const std::vector<SStopPosition> positions = PlaceStops(stops, streets_);
    DropOutdatedSolvers();
    if (!solver_) solver_.emplace(network_, MakeRouteSettings());
    // A time at the first stop has no effect without a time weight; the stops then keep the times
    // they came with.
    const bool isTimed = stops.front().time && !costs_.GetTimeWeight().empty();
    const std::vector<double> zoneShifts = GetTimeZoneShifts(stops);
    std::optional<CETACalcFactoryI> lastWorkingHours;
    std::optional<SResultPathElement> lastDriven;

    CW32UICntxNull silent;
    CUIMultipartPacketType parts(context ? *context : silent);
    // Every leg counts as one equal part of the progress: five stops make four parts.
    Require(parts.Start(std::vector<uint32_t>(stops.size() - 1, 1)), kXJOutOfMemory);
    CResultRouteI route;
    for (size_t leg = 0; leg + 1 < stops.size(); ++leg) {
        if (leg > 0) parts.NextPart();
        std::optional<SLegTimes> times;
        if (isTimed) times.emplace(MakeLegTimes(stops[leg], zoneShifts[leg], lastWorkingHours));
        CResultPath path;
        // The starts come in order of preference, and the first one with a way wins, even if a
        // later one would be cheaper.
        for (const SStopPosition& from : FindStarts(stops[leg], positions[leg], lastDriven, times)) {
            const double miles = stops[leg].milesStraightAhead;
            path = miles > 0 ? SolveStraightAheadLeg(from, miles, positions[leg + 1], times, parts)
                             : SolveLeg(from, positions[leg + 1], times, parts);
            if (!path.empty()) break;
        }
        // One leg without a way ends the whole request, and the legs found before it are not
        // returned.
        if (path.empty()) {
            ReportError({}, ExplainNoWay(stops, leg, streets_, MakeRouteSettings()));
            return std::nullopt;
        }
        // Parts without length do not move the driver. After a leg that consists only of such
        // parts, the street of an earlier leg still counts as the last one driven.
        for (const SResultPathElement& part : path)
            if (part.from < part.to) lastDriven = part;
        if (times) {
            // Planning comes before Build, which copies the times that the parts of the path
            // carry. The arrival is in UTC: 10.5 with a shift of 0.125 gives the next stop the
            // local time 10.625, or 3 in the afternoon.
            const double arrival = times->PlanPath(path);
            // The hours are remembered only if the leg went on after its first working moment. A
            // leg that took no working time leaves the earlier hours in force.
            if (arrival - times->hours.FindWorkingTime(times->start) > kMoment)
                lastWorkingHours = times->hours;
            stops[leg + 1].time = arrival + zoneShifts[leg + 1];
        }
        // All times of a route are shown in the time zone where it begins.
        for (CResultSegmentI& segment : CResultRouteI::Build(path, network_, zoneShifts[0]).segments) {
            // Each leg is searched for on its own, so the number from its path says nothing about
            // the place in the route and is replaced.
            segment.leg = static_cast<uint16_t>(leg);
            route.segments.push_back(segment);
        }
    }
    return route;
}

std::vector<double> CRouterI::GetTimeZoneShifts(std::span<const CRtStop> stops) {
    CNetworkLevelI& level = network_.GetLevel(0);
    std::vector<std::optional<double>> known;
    for (const CRtStop& stop : stops)
        known.push_back(level.GetTimeZoneShift(level.GetRecordEdge(stop.flag->record, true)));
    const auto first = std::ranges::find_if(known, [](const auto& shift) { return shift.has_value(); });
    // The first known shift serves as a seed for stops before it, and is erased at the end.
    // Unknown, -0.25, unknown, -0.2 gives -0.25, -0.25, -0.25, -0.2. If none is known, all shifts
    // are 0.
    std::vector<double> shifts{first == known.end() ? 0.0 : **first};
    for (const std::optional<double>& shift : known)
        shifts.push_back(shift.value_or(shifts.back()));
    shifts.erase(shifts.begin());
    return shifts;
}

SLegTimes CRouterI::MakeLegTimes(const CRtStop& stop, double zoneShift,
                                 const std::optional<CETACalcFactoryI>& lastWorkingHours) {
    const CETACalcFactoryI hours(tripSettings_, zoneShift);
    // The stop must have a time. Solve sees to it by writing the arrival into the next stop before
    // that one's leg begins.
    double start = *stop.time - zoneShift;
    if (lastWorkingHours) {
        const double next = hours.FindWorkingTime(start);
        // Take hours from 9 to 17 and a border where clocks go back an hour. Arriving at 8:30
        // local time, the driver would wait until 9:00, but by the old clock these are 9:30 and
        // 10:00, both within the hours, so he starts at once. Arriving at 17:30, he is outside the
        // old hours too, and the start moves to the next working time.
        const bool isSameDay =
            lastWorkingHours->IsWorkingTime(start) && lastWorkingHours->IsWorkingTime(next);
        if (!isSameDay) start = next;
    }
    return {.start = start,
            .secondsThere = static_cast<float>(stop.secondsThere),
            .hours = hours,
            .planner = {network_, costs_.GetTimeWeight(),
                        [this](uint32_t edge, uint32_t level) { return ForbidsBreak(edge, level); }}};
}

std::vector<SStopPosition> CRouterI::FindStarts(const CRtStop& stop, const SStopPosition& position,
                                                const std::optional<SResultPathElement>& lastDriven,
                                                const std::optional<SLegTimes>& times) {
    std::vector<SStopPosition> starts;
    // Within a street there are at most two places, one for each direction. More than two mean
    // that several streets meet at the stop.
    const bool isOnCrossing = position.places.size() > 2;
    std::optional<uint32_t> street;
    if (isOnCrossing && lastDriven) street = FindStreetTo(position, *lastDriven, network_);
    // The street is tested at the moment when the leg begins. On a route without times it is taken
    // without this test, and a search that fails from it falls back to the full position.
    if (street && (!times || IsOpen(*street, times->GetTimeAfter(0)))) {
        starts.push_back(position);
        // The end of an edge and the beginning of its opposite are the same point. The first lets
        // the driver go on over the crossing, the second lets him turn back.
        starts.back().places = {{*street, 100}, {*street ^ 1, 0}};
    }
    starts.push_back(position);
    // From the end of a street that leads to a crossing, one could turn off at once.
    if (stop.milesStraightAhead > 0 && !stop.keepsSide)
        std::erase_if(starts.back().places, [](const SEdgePosition& place) { return place.percent == 100; });
    // Ends of edges are removed only from the last start, the one with all places. A start on the
    // street by which the driver came keeps its end, from which the way straight ahead crosses the
    // junction.
    return starts;
}

bool CRouterI::IsOpen(uint32_t edge, double time) {
    // The edge has to be one of the lowest level, since the costs are evaluated there, with the
    // same settings as the route.
    const CWeightEvaluator costs(network_.GetLevel(0), MakeRouteSettings());
    return std::isfinite(costs.GetEdgeCost(edge, time).cost);
}

CResultPath CRouterI::SolveLeg(const SStopPosition& from, const SStopPosition& to,
                               const std::optional<SLegTimes>& times, CUIPacketType& context,
                               float secondsBefore) {
    const uint32_t startTicks = platform::TickCount();
    const SStopPosition stops[] = {from, to};
    // Solve must have made the solver before. The seconds set the clock forward when part of the
    // leg has already been driven, so that costs that depend on time fit the moment at which this
    // search begins.
    CResultPath path = solver_->Run(stops, context, times ? times->MakeClock(secondsBefore) : MakeLegClock());
    ReportStage(u"Solve", startTicks);
    return path;
}

CResultPath CRouterI::SolveStraightAheadLeg(const SStopPosition& from, double miles, const SStopPosition& to,
                                            const std::optional<SLegTimes>& times, CUIPacketType& context) {
    SSearchSettings settings = MakeRouteSettings();
    // These costs are set up before the restrictions change below, so they still tell roads to be
    // avoided from closed ones.
    const CWeightEvaluator costs(network_.GetLevel(0), settings);
    // Roads to be avoided are as good as closed where there is a way without them.
    for (CRouterRestrictionI& restriction : settings.restrictions)
        restriction.kind = CRouterRestrictionI::Kind::prohibit;
    const CWeightEvaluator carefulCosts(network_.GetLevel(0), settings);
    std::function<double(float)> clock;
    if (times) clock = [&](float seconds) { return times->GetTimeAfter(seconds); };
    // Whether a way drives such roads, and what it costs.
    const auto judge = [](const CResultPath& path) {
        return std::pair(std::ranges::any_of(path, &SResultPathElement::isAvoided), path.back().cost);
    };
    CResultPath best;
    // Pairs compare the flag first, and false is less than true: a way without avoided roads that
    // costs 900 beats one with them that costs 300. The initial value loses to any way with a
    // finite cost.
    std::pair least{true, std::numeric_limits<float>::infinity()};
    // The careful rules come first, and the ordinary ones follow only if no way free of avoided
    // roads was found. The best way of the first round stays and has to be beaten.
    for (const CWeightEvaluator* rules : {&carefulCosts, &costs}) {
        for (auto& [path, seconds, hasReachedNext] :
             AdvanceStop(from, miles, to, {*rules, clock}, streets_)) {
            // The rest of a way can only add cost or avoided roads, so a beginning that is no
            // better than the best way needs no further search.
            if (judge(path) >= least) continue;
            if (!hasReachedNext) {
                // This search uses the ordinary route settings even in the careful round, so the
                // rest may still contain avoided roads. Judging the joined path below takes them
                // into account.
                const CResultPath rest = SolveLeg(GetEnd(path, streets_), to, times, context, seconds);
                if (rest.empty()) continue;
                const float walked = path.back().cost;
                // Costs of the rest begin at zero again. If the walk cost 40, parts with 10 and 25
                // become 50 and 65, counted from the start of the leg.
                for (const SResultPathElement& part : rest)
                    path.emplace_back(part).cost += walked;
            }
            if (judge(path) >= least) continue;
            least = judge(path);
            best = std::move(path);
        }
        // A second round is pointless when the best way avoids all such roads, or when there are
        // none to avoid.
        if (!least.first || !costs.HasAvoidedEdges()) break;
    }
    // A driver who came to a crossing has driven that street.
    if (best.size() > 1 && best.front().from == 100) best.erase(best.begin());
    // A path with a single part keeps it even if it starts at 100, because an empty path would
    // mean that there is no way.
    return best;
}

bool CRouterI::ForbidsBreak(uint32_t edge, uint32_t level) {
    const RoadClass group = dataset_.roadGroups.GetGroup(edge, level);
    // MakeLegTimes hands this test to the planner of breaks.
    return group == RoadClass::ramp || group == RoadClass::ferry || group == RoadClass::roundabout;
}

std::optional<std::vector<CDTZoneInfoI>> CRouterI::SolveDriveTime(const CRtFlag& origin, CDTInputsI inputs,
                                                                  CUIPacketType* context) {
    std::optional<SStopPosition> start = PlaceStop({.flag = origin}, streets_);
    Require(start.has_value(), kXJUnspecified, {}, u"The origin lies on no street of this network");
    inputs.start = *std::move(start);
    // The outlines run around this point, so it must lie on the street even where a host has moved the
    // flag's.
    inputs.start.point = streets_.GetPlace(origin.record, origin.percent).point;

    CW32UICntxNull silent;
    CUIPacketType& caller = context ? *context : silent;
    const auto progress = caller.GetProgressColl().CreateIndicator({}, 0, 100);
    // Without a progress indicator the request ends here, before any solver is dropped or made.
    if (!progress) return std::nullopt;
    DropOutdatedSolvers();
    // Areas are solved with the area settings alone, so restrictions, rules for U-turns and the
    // road preference do not shape them.
    if (!areaSolver_) areaSolver_.emplace(network_, MakeAreaSettings());
    return areaSolver_->Solve(inputs, *progress, caller.GetBreaker());
}

std::vector<uint32_t> CRouterI::OrderStops(std::span<const CRtStop> stops) const {
    // All flags are checked first because the distance function below reads them without a test.
    for (size_t index = 0; index < stops.size(); ++index)
        Require(stops[index].flag.has_value(), kXJUnspecified, NumberStop(index), u"There is no flag");
    return OptimizeStopOrder(static_cast<uint32_t>(stops.size()), [&](uint32_t from, uint32_t to) {
        // The order rests on distances between the points of the flags, not on routes, so no
        // solver is needed and restrictions have no influence.
        const std::optional<double> miles =
            network_.GetDataset().distance.Between(stops[from].flag->point, stops[to].flag->point);
        RequireValid(miles);
        return *miles;
    });
}

CDirectionsI CRouterI::BuildDirections(std::span<const CRtStop> stops, const CResultRouteI& route,
                                       CUIPacketType* context) {
    const uint32_t startTicks = platform::TickCount();
    const CPathI path = BuildDirectionsPath(stops, route, network_, costs_.GetTimeWeight());
    // Settings may have changed since the last directions, so the view gets the current
    // restrictions and time weight before the generator reads from it. The generator is told of a
    // changed network only when SetTimeWeight returns true.
    directionsView_.SetRestrictions(costs_.GetClosingWeights());
    if (directionsView_.SetTimeWeight(costs_.GetToldTimeAttribute())) generator_.MarkNetworkChanged();

    CW32UICntxNull silent;
    CUIPacketType& host = context ? *context : silent;
    const auto progress = host.GetProgressColl().CreateIndicator({}, 0, 100);
    CDirectionsI directions = generator_.Generate(path, tripSettings_, host.GetBreaker(), progress.get());
    ReportDirections(directions, startTicks);
    return directions;
}

void CRouterI::ReleaseCaches() {
    // Both solvers are optional and made on demand, so the next request builds the one it needs
    // again. Settings and opened data remain.
    solver_.reset();
    areaSolver_.reset();
    dataset_.roadGroups.ReleaseCaches();
    streets_.ReleaseCaches();
    network_.ReleaseCaches();
}
