#include "routing/places/stop_placement.h"

#include "framework/object/error.h"

namespace {

SEdgePosition PlaceFlag(const CRtFlag& flag, bool isAlong, CNetworkLevelI& level) {
    return {level.GetRecordEdge(flag.record, isAlong), isAlong ? flag.percent : 100 - flag.percent};
}

}  // namespace

std::vector<SEdgePosition> PlaceStop(const CRtStop& stop, CNetworkLevelI& level) {
    std::vector<SEdgePosition> places;
    if (!stop.flag || !(stop.flag->percent >= 0 && stop.flag->percent <= 100)) return places;
    TryRun([&] {
        if (!stop.keepsSide) {
            places = {PlaceFlag(*stop.flag, true, level), PlaceFlag(*stop.flag, false, level)};
            return;
        }
        const SEdgePosition place = PlaceFlag(*stop.flag, stop.flag->side == StreetSide::right, level);
        if (level.IsOpen(place.edge)) places = {place};
    });
    return places;
}
