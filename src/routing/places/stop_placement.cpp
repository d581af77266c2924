#include "routing/places/stop_placement.h"

#include "framework/object/error.h"

SEdgePosition GetEdgePosition(const CRtFlag& flag, bool isAlong, CNetworkLevelI& level) {
    return {level.GetRecordEdge(flag.record, isAlong), isAlong ? flag.percent : 100 - flag.percent};
}

std::optional<SStopPosition> PlaceStop(const CRtStop& stop, CNetworkLevelI& level) {
    if (!stop.flag || !(stop.flag->percent >= 0 && stop.flag->percent <= 100)) return std::nullopt;
    const CRtFlag& flag = *stop.flag;
    std::vector<SEdgePosition> places;
    const bool isPlaced = TryRun([&] {
        if (stop.keepsSide)
            places = {GetEdgePosition(flag, flag.side == StreetSide::right, level)};
        else
            places = {GetEdgePosition(flag, true, level), GetEdgePosition(flag, false, level)};
    });
    if (!isPlaced) return std::nullopt;
    return SStopPosition{stop.name, std::move(places), flag.point};
}
