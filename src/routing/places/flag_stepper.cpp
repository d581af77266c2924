#include "routing/places/flag_stepper.h"

#include <cmath>

#include "framework/object/error.h"
#include "routing/places/stop_placement.h"

namespace {

/// The edge on which a road goes on when there is only one, open or not.
std::optional<uint32_t> FindContinuation(uint32_t edge, CNetworkLevelI& level) {
    const uint32_t junction = level.GetEdgeJunctions(edge).to;
    const CStarCursorI star = level.GetTopology().OpenStar(junction, Travel::forward, edge);
    std::optional<uint32_t> next;
    for (const uint32_t slot : star.GetSlots()) {
        if (star.IsEntryEdge(slot)) continue;
        if (next) return std::nullopt;
        next = star.GetEdge(slot);
    }
    return next;
}

SEdgePosition FollowRoad(SEdgePosition place, double miles, CStreetMap& map) {
    // On a ring road, a long way would never end.
    for (uint32_t edgesLeft = map.GetLevel().GetEdgeCount(); edgesLeft > 0; --edgesLeft) {
        const double length = map.GetLength(place.edge);
        const double driven = length * place.percent / 100;
        if (driven + miles <= length)
            return {place.edge, static_cast<float>((driven + miles) / length * 100)};
        const std::optional<uint32_t> next = FindContinuation(place.edge, map.GetLevel());
        if (!next) break;
        miles -= length - driven;
        place = {*next, 0};
    }
    return {place.edge, 100};
}

}  // namespace

CRtFlag StepFlag(const CRtFlag& flag, double miles, CStreetMap& map) {
    Require(miles > 0 && std::isfinite(miles));
    CNetworkLevelI& level = map.GetLevel();
    const SEdgePosition start = GetEdgePosition(flag, flag.side == StreetSide::right, level);
    return map.MakeFlag(FollowRoad(start, miles, map));
}
