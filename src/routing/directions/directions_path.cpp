#include "routing/directions/directions_path.h"

#include <algorithm>
#include <utility>

#include "framework/object/error.h"

namespace {

using Side = CDirStopI::Side;

bool HasStreet(CStreetsNetDataSourceI& network, const CResultSegmentI& segment) {
    return segment.level < network.GetLevelCount() &&
           TryRun([&] { network.GetLevel(segment.level).GetRecordEdge(segment.record, true); });
}

CPathElementI MakeElement(const CResultSegmentI& segment) {
    const auto getFraction = [](float percent) { return std::clamp(percent / 100.0, 0.0, 1.0); };
    CPathElementI element{.street = {.isAlong = !segment.isReversed,
                                     .level = segment.level,
                                     .number = segment.record,
                                     .from = getFraction(segment.from),
                                     .to = getFraction(segment.to)},
                          .leg = segment.leg};
    ThrowIfFalse(element.street.from <= element.street.to, kXJMissing);
    if (segment.time) {
        element.time = segment.time->start;
        element.seconds = segment.time->seconds;
    }
    return element;
}

/// The side on which a driver finds a place. Nobody can tell when the route ends on another street, such as
/// that of a higher level, whose records have numbers of their own.
Side GetSide(const CRtFlag& flag, const CResultSegmentI* segment) {
    const bool isOnStreet = !segment || (segment->level == 0 && segment->record == flag.record);
    if (flag.side == StreetSide::unknown || !isOnStreet) return Side::none;
    const bool isReversed = segment && segment->isReversed;
    return (flag.side == StreetSide::right) != isReversed ? Side::right : Side::left;
}

CDirStopI MakeStop(const CRtStop& stop, const CResultSegmentI* segment) {
    if (!stop.flag) ThrowNotSupportedException();
    return {.name = stop.name,
            .staySeconds = stop.secondsThere,
            .fixedTime = stop.time,
            .location = stop.flag->point,
            .side = GetSide(*stop.flag, segment)};
}

}  // namespace

CPathI BuildDirectionsPath(std::span<const CRtStop> stops, const CResultRouteI& route,
                           CStreetsNetDataSourceI& network) {
    CPathI path;
    path.elements.reserve(route.segments.size());
    uint32_t leg = 0;
    for (const CResultSegmentI& segment : route.segments) {
        const bool isInOrder = std::exchange(leg, segment.leg) <= segment.leg;
        ThrowIfFalse(isInOrder && leg + 1 < stops.size() && HasStreet(network, segment), kXJMissing);
        path.elements.push_back(MakeElement(segment));
    }
    // The first stop is seen from where the route begins, each other one from where its leg ends.
    auto next = route.segments.begin();
    for (size_t stop = 0; stop < stops.size(); ++stop) {
        while (next != route.segments.end() && next->leg < stop)
            ++next;
        const CResultSegmentI* segment = nullptr;
        if (!route.segments.empty()) segment = next == route.segments.begin() ? &*next : &*(next - 1);
        path.stops.push_back(MakeStop(stops[stop], segment));
    }
    return path;
}
