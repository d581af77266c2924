/*
 * Moves a flag on by road. StepFlag turns it into an edge position, FollowRoad walks from there
 * with FindOnlyNext choosing the edges, and the end of the last stretch becomes the new flag.
 */
#include "routing/places/flag_stepper.h"

#include "routing/places/road_walk.h"
#include "routing/places/stop_placement.h"

namespace {

/// The edge on which a road goes on when there is only one, open or not.
std::optional<uint32_t> FindOnlyNext(uint32_t edge, CNetworkLevelI& level) {
    const uint32_t junction = level.GetEdgeJunctions(edge).to;
    const CStarCursorI star = level.GetTopology().OpenStar(junction, Travel::forward, edge);
    std::optional<uint32_t> next;
    for (const uint32_t slot : star.GetSlots()) {
        if (star.IsEntryEdge(slot)) continue;
        // A second way out makes this a branch; at a dead end `next` stays empty. Either ends the
        // walk.
        if (next) return std::nullopt;
        next = star.GetEdge(slot);
    }
    return next;
}

}  // namespace

CRtFlag StepFlag(const CRtFlag& flag, double miles, CStreetMap& map) {
    CNetworkLevelI& level = map.GetLevel();
    // An unknown side is treated as left: the driver goes against the street.
    const SEdgePosition start = GetEdgePosition(flag, flag.side == StreetSide::right, level);
    const SEdgeStretch<float> last = FollowRoad(start, miles, map, [&](const RoadWay& way) {
                                         return FindOnlyNext(way.back().edge, level);
                                     }).back();
    return map.MakeFlag({last.edge, last.to});
}
