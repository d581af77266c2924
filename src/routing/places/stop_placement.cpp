#include "routing/places/stop_placement.h"

#include <algorithm>
#include <cmath>

#include "framework/object/error.h"

SEdgePosition GetEdgePosition(const CRtFlag& flag, bool isAlong, CNetworkLevelI& level) {
    const float percent = std::clamp(flag.percent, 0.0F, 100.0F);
    return {level.GetRecordEdge(flag.record, isAlong), isAlong ? percent : 100 - percent};
}

std::optional<SStopPosition> PlaceStop(const CRtStop& stop, CNetworkLevelI& level) {
    if (!stop.flag || std::isnan(stop.flag->percent)) return std::nullopt;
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
