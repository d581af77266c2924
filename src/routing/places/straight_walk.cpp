#include "routing/places/straight_walk.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "framework/object/error.h"
#include "routing/places/road_walk.h"
#include "routing/places/stop_placement.h"
#include "routing/times/driving_schedule.h"
#include "values/shapes/geometry.h"

namespace {

using Way = std::vector<SEdgeStretch<float>>;

double GetHeading(SEdgePosition place, CStreetMap& map) {
    const SStreetSegment segment = map.GetPlace(place).segment;
    return Azimuth(segment.from, segment.to);
}

/// The edge that leads on from the end of another one, if it does so more clearly than all others.
std::optional<uint32_t> FindStraightOn(uint32_t edge, CStreetMap& map) {
    constexpr double kClearly = 10;  ///< degrees
    CNetworkLevelI& level = map.GetLevel();
    const auto [from, to, isOpen] = level.GetEdgeJunctions(edge);
    const double heading = GetHeading({edge, 100}, map);
    double least = std::numeric_limits<double>::infinity();
    double second = least;
    std::optional<uint32_t> next;
    const CStarCursorI star = level.GetTopology().OpenStar(to, Travel::forward, edge);
    for (const uint32_t slot : star.GetSlots()) {
        if (!star.IsOpen(slot) || star.GetOtherJunction(slot) == from) continue;
        const double turn = AngleDifference(heading, GetHeading({star.GetEdge(slot), 0}, map));
        second = std::min(second, std::max(turn, least));
        if (turn >= least) continue;
        least = turn;
        next = star.GetEdge(slot);
    }
    return second - least > kClearly ? next : std::nullopt;
}

/// Lets a way end at a stop that lies on it, or ahead on its last edge. Whether it does.
bool EndAt(const SStopPosition& stop, Way& way) {
    for (auto stretch = way.begin(); stretch != way.end(); ++stretch)
        for (const auto& [edge, percent] : stop.places) {
            if (edge != stretch->edge || percent < stretch->from) continue;
            stretch->to = percent;
            way.erase(stretch + 1, way.end());
            return true;
        }
    return false;
}

/// `time` is the universal time of the departure, if it matters.
CResultPath MakePath(const Way& way, const SWalkWeights& weights, float cost, std::optional<double> time,
                     CNetworkLevelI& level) {
    const auto measure = [&](const SEdgeStretch<float>& stretch, uint32_t weight) {
        const double value = time ? level.GetEdgeValueAt(stretch.edge, weight, *time)
                                  : level.GetEdgeValue(stretch.edge, weight);
        ThrowIfFalse(!std::isnan(value), kXJMissing);
        return static_cast<float>(value * (stretch.to - stretch.from) / 100);
    };
    CResultPath path;
    for (const SEdgeStretch<float>& stretch : way) {
        cost += measure(stretch, weights.impedance);
        path.push_back({.edge = stretch.edge,
                        .level = level.GetLevelIndex(),
                        .leg = 0,
                        .from = stretch.from,
                        .to = stretch.to,
                        .cost = cost});
        if (!time) continue;
        const float seconds = measure(stretch, *weights.time);
        path.back().time = {*time, seconds};
        *time += seconds * kDaysPerSecond;
    }
    return path;
}

}  // namespace

std::vector<SStraightWalk> AdvanceStop(const CRtStop& stop, const CRtStop& next, const SWalkWeights& weights,
                                       float cost, CStreetMap& map) {
    CNetworkLevelI& level = map.GetLevel();
    const std::optional<SStopPosition> start = PlaceStop(stop, level);
    const std::optional<SStopPosition> goal = PlaceStop(next, level);
    ThrowIfNull(start);
    std::vector<SStraightWalk> walks;
    for (const SEdgePosition& place : start->places) {
        if (!level.IsOpen(place.edge)) continue;
        Way way = FollowRoad(place, stop.milesStraightAhead, map,
                             [&](uint32_t edge) { return FindStraightOn(edge, map); });
        const bool hasReachedNext = goal && EndAt(*goal, way);
        std::optional<double> time = weights.time ? stop.time : std::nullopt;
        if (time) *time += stop.secondsThere * kDaysPerSecond - level.GetTimeZoneShift(place.edge);
        walks.push_back({MakePath(way, weights, cost, time, level), hasReachedNext});
    }
    return walks;
}
