/*
 * Translates places on streets into positions on directed edges, which is what walks and searches
 * start from. GetEdgePosition converts one flag for one direction; PlaceStop uses it for one or
 * both directions and lets FindPlaces widen a stop at a junction to the streets that meet there.
 */
#include "routing/places/stop_placement.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "framework/object/error.h"

namespace {

/// A stop within a metre of a junction lies at the ends of all streets there, whichever its own is.
std::vector<SEdgePosition> FindPlaces(std::span<const SEdgePosition> onStreet, CStreetMap& map) {
    CNetworkLevelI& level = map.GetLevel();
    std::vector<SEdgePosition> places;
    for (const SEdgePosition& place : onStreet) {
        // Only ends are tested. A stop at the start of its street is caught through the edge
        // against it, where 0 percent has become 100.
        if (!map.IsAtEnd(place)) continue;
        const uint32_t junction = level.GetEdgeJunctions(place.edge).to;
        const CStarCursorI star = level.GetTopology().OpenStar(junction, Travel::forward);
        for (const uint32_t slot : star.GetSlots()) {
            const uint32_t leaving = star.GetEdge(slot);
            places.push_back({leaving, 0});
            // The lowest bit of an edge number is its direction, so this is the same street coming
            // into the junction.
            places.push_back({leaving ^ 1, 100});
        }
    }
    return places.empty() ? std::vector(onStreet.begin(), onStreet.end()) : places;
}

}  // namespace

SEdgePosition GetEdgePosition(const CRtFlag& flag, bool isAlong, CNetworkLevelI& level) {
    const float percent = std::clamp(flag.percent, 0.0F, 100.0F);
    // 30 percent of the street is 70 percent of the edge against it.
    return {level.GetRecordEdge(flag.record, isAlong), isAlong ? percent : 100 - percent};
}

std::optional<SStopPosition> PlaceStop(const CRtStop& stop, CStreetMap& map) {
    // Clamping would let a NaN through.
    if (!stop.flag || std::isnan(stop.flag->percent)) return std::nullopt;
    const CRtFlag& flag = *stop.flag;
    CNetworkLevelI& level = map.GetLevel();
    std::vector<SEdgePosition> places;
    // `places` is assigned only when the whole list is ready, so a failure on the way leaves it
    // empty.
    TryRun([&] {
        if (stop.keepsSide) {
            places = {GetEdgePosition(flag, flag.side == StreetSide::right, level)};
        } else {
            places = FindPlaces(
                std::array{GetEdgePosition(flag, true, level), GetEdgePosition(flag, false, level)}, map);
        }
    });
    if (places.empty()) return std::nullopt;
    return SStopPosition{stop.name, std::move(places), flag.point};
}
