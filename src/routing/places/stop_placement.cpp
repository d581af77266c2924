#include "routing/places/stop_placement.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "framework/object/error.h"

namespace {

/// A stop on a crossing lies on all streets there, though its flag is on only one of them. When that one is
/// one-way, a route could leave the crossing or come to it by no other.
void AddStreetsOfCrossing(CStreetMap& map, std::vector<SEdgePosition>& places) {
    CNetworkLevelI& level = map.GetLevel();
    const std::array onStreet{places[0], places[1]};
    if (level.IsOpen(onStreet[0].edge) && level.IsOpen(onStreet[1].edge)) return;
    for (const SEdgePosition& place : onStreet) {
        if (!map.IsAtEnd(place)) continue;
        const uint32_t junction = level.GetEdgeJunctions(place.edge).to;
        const CStarCursorI star = level.GetTopology().OpenStar(junction, Travel::forward, place.edge);
        for (const uint32_t slot : star.GetSlots()) {
            if (star.IsEntryEdge(slot)) continue;
            const uint32_t leaving = star.GetEdge(slot);
            places.push_back({leaving, 0});
            places.push_back({leaving ^ 1, 100});
        }
    }
}

}  // namespace

SEdgePosition GetEdgePosition(const CRtFlag& flag, bool isAlong, CNetworkLevelI& level) {
    const float percent = std::clamp(flag.percent, 0.0F, 100.0F);
    return {level.GetRecordEdge(flag.record, isAlong), isAlong ? percent : 100 - percent};
}

std::optional<SStopPosition> PlaceStop(const CRtStop& stop, CStreetMap& map) {
    if (!stop.flag || std::isnan(stop.flag->percent)) return std::nullopt;
    const CRtFlag& flag = *stop.flag;
    CNetworkLevelI& level = map.GetLevel();
    std::vector<SEdgePosition> places;
    TryRun([&] {
        if (stop.keepsSide) {
            places = {GetEdgePosition(flag, flag.side == StreetSide::right, level)};
        } else {
            places = {GetEdgePosition(flag, true, level), GetEdgePosition(flag, false, level)};
            AddStreetsOfCrossing(map, places);
        }
    });
    if (places.empty()) return std::nullopt;
    return SStopPosition{stop.name, std::move(places), flag.point};
}
