#include "routing/places/straight_walk.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "routing/places/road_walk.h"
#include "routing/times/driving_schedule.h"
#include "search/waves/banned_turns.h"
#include "values/shapes/geometry.h"

namespace {

/// The azimuth of an edge at a place, on the map, where turns are judged. None on a street without length.
std::optional<double> FindAzimuth(SEdgePosition place, CStreetMap& map) {
    const SStreetSegment segment = map.GetPlace(place).segment;
    return segment.HasLength() ? std::optional(Azimuth(segment.from, segment.to)) : std::nullopt;
}

/// The azimuth in which a driver comes to the end of a way.
std::optional<double> FindAzimuth(const RoadWay& way, CStreetMap& map) {
    std::optional<double> azimuth;
    for (auto driven = way.rbegin(); driven != way.rend() && !azimuth; ++driven)
        azimuth = FindAzimuth(SEdgePosition{driven->edge, 100}, map);
    return azimuth;
}

/// The edge that leads on from the end of a way, if it does so more clearly than all others and one may turn
/// there.
std::optional<uint32_t> FindStraightOn(const RoadWay& way, const CWeightEvaluator& costs, CStreetMap& map) {
    constexpr double kClearly = 10;  ///< degrees
    // Roads without a direction lead on where no others do.
    constexpr double kMinStraight = 180;
    CNetworkLevelI& level = map.GetLevel();
    const uint32_t edge = way.back().edge;
    const auto [from, to, isOpen] = level.GetEdgeJunctions(edge);
    const std::optional<double> azimuth = FindAzimuth(way, map);
    double least = std::numeric_limits<double>::infinity();
    double second = least;
    std::optional<uint32_t> next;
    bool isBanned = false;
    const CStarCursorI star = level.GetTopology().OpenStar(to, Travel::forward, edge);
    for (const uint32_t slot : star.GetSlots()) {
        const uint32_t other = star.GetEdge(slot);
        // A driver who need not obey one-way streets may go on there as well.
        const bool leadsOn = star.IsOpen(slot) || std::isfinite(costs.GetEdgeCost(other));
        if (!leadsOn || star.GetOtherJunction(slot) == from) continue;
        const std::optional<double> leaving = FindAzimuth(SEdgePosition{other, 0}, map);
        const double turn = azimuth && leaving ? AngleDifference(*azimuth, *leaving) : kMinStraight;
        second = std::min(second, std::max(turn, least));
        if (turn >= least) continue;
        least = turn;
        next = other;
        isBanned = !costs.AllowsBannedTurns() && star.IsTurnBanned(slot);
    }
    if (second - least <= kClearly || !next || isBanned) return std::nullopt;
    return next;
}

/// Lets a way end at a stop that lies on it, or ahead on its last edge. False when there is no such stop.
bool EndAt(const SStopPosition& stop, RoadWay& way) {
    for (auto stretch = way.begin(); stretch != way.end(); ++stretch)
        for (const auto& [edge, percent] : stop.places) {
            if (edge != stretch->edge || percent < stretch->from) continue;
            stretch->to = percent;
            way.erase(stretch + 1, way.end());
            return true;
        }
    return false;
}

/// Drives a way, up to where an edge is closed or a turn is banned.
SStraightWalk DriveWay(const RoadWay& way, const SWalkRules& rules, CNetworkLevelI& level) {
    SStraightWalk walk;
    float cost = 0;
    CBannedTurns bannedTurns(rules.costs);
    std::vector<SDrivenEdge> driven;
    for (const auto& [edge, from, to] : way) {
        const std::optional<double> time =
            rules.clock ? std::optional(rules.clock(walk.seconds)) : std::nullopt;
        const STimedCost whole = rules.costs.GetEdgeCost(edge, time);
        if (!std::isfinite(whole.cost) || !level.GetBarriers().IsPassable(edge, from, to)) break;
        driven.push_back({edge, time});
        if (bannedTurns.EndsWithOne(driven)) break;
        cost += whole.cost * (to - from) / 100;
        walk.seconds += whole.seconds * (to - from) / 100;
        walk.path.push_back({.edge = edge,
                             .level = level.GetLevelIndex(),
                             .from = from,
                             .to = to,
                             .cost = cost,
                             .isAvoided = from < to && rules.costs.IsAvoided(edge, time)});
    }
    return walk;
}

}  // namespace

std::vector<SStraightWalk> AdvanceStop(const SStopPosition& from, double miles, const SStopPosition& next,
                                       const SWalkRules& rules, CStreetMap& map) {
    std::vector<SStraightWalk> walks;
    for (const SEdgePosition& place : from.places) {
        RoadWay way = FollowRoad(
            place, miles, map, [&](const RoadWay& soFar) { return FindStraightOn(soFar, rules.costs, map); });
        const bool leadsToNext = EndAt(next, way);
        SStraightWalk walk = DriveWay(way, rules, map.GetLevel());
        walk.hasReachedNext = leadsToNext && walk.path.size() == way.size();
        if (!walk.path.empty()) walks.push_back(std::move(walk));
    }
    return walks;
}
