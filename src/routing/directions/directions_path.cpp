#include "routing/directions/directions_path.h"

#include <algorithm>
#include <utility>

#include "framework/object/error.h"
#include "routing/times/driving_schedule.h"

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

/// Takes what a route drives apart into streets of the lowest level, so that directions do not depend on how
/// a dataset divides its streets into levels.
class CStreetDivider {
public:
    CStreetDivider(CStreetsNetDataSourceI& network, std::vector<CPathElementI>& elements)
        : network_(network), elements_(elements) {}

    void Add(const CPathElementI& element) {
        const SDirNetElement& street = element.street;
        CNetworkLevelI& level = network_.GetLevel(street.level);
        if (!level.HasLowerLevel()) {
            elements_.push_back(element);
            return;
        }
        CNetworkLevelI& lower = network_.GetLevel(street.level - 1);
        const uint32_t edge = level.GetRecordEdge(street.number, street.isAlong);
        const CULEdgesCollectionI pieces =
            level.GetLowerLevelPieces(edge, street.from * 100, street.to * 100);
        double secondsBefore = 0.0;
        for (const SEdgeStretch<double>& piece : pieces) {
            CPathElementI part = element;
            part.street = {.isAlong = !lower.IsAgainstStreet(piece.edge),
                           .level = lower.GetLevelIndex(),
                           .number = lower.GetEdgeRecord(piece.edge),
                           .from = piece.from / 100,
                           .to = piece.to / 100};
            if (element.seconds) {
                const bool isLast = &piece == &pieces.back();
                const double seconds = *element.seconds * (isLast ? 1.0 : GetShare(street, piece, lower));
                part.time = *element.time + secondsBefore * kDaysPerSecond;
                part.seconds = seconds - secondsBefore;
                secondsBefore = seconds;
            }
            Add(part);
        }
    }

private:
    /// How much of a street is driven at the end of one of its pieces.
    static double GetShare(const SDirNetElement& street, const SEdgeStretch<double>& piece,
                           CNetworkLevelI& lower) {
        const std::optional<SEdgeStretch<float>> covered = lower.MapToUpperLevel(piece.edge);
        ThrowIfFalse(covered.has_value(), kXJMissing);
        const double end = covered->from + (covered->to - covered->from) * piece.to / 100;
        return (end / 100 - street.from) / (street.to - street.from);
    }

    CStreetsNetDataSourceI& network_;
    std::vector<CPathElementI>& elements_;
};

/// The side on which a driver finds a place. Nobody can tell when the route ends on another street.
Side GetSide(const CRtFlag& flag, const CPathElementI* element) {
    const bool isOnStreet = !element || (element->street.level == 0 && element->street.number == flag.record);
    if (flag.side == StreetSide::unknown || !isOnStreet) return Side::none;
    const bool isAlong = !element || element->street.isAlong;
    return (flag.side == StreetSide::right) == isAlong ? Side::right : Side::left;
}

CDirStopI MakeStop(const CRtStop& stop, const CPathElementI* element) {
    if (!stop.flag) ThrowNotSupportedException();
    return {.name = stop.name,
            .staySeconds = stop.secondsThere,
            .fixedTime = stop.time,
            .location = stop.flag->point,
            .side = GetSide(*stop.flag, element)};
}

}  // namespace

CPathI BuildDirectionsPath(std::span<const CRtStop> stops, const CResultRouteI& route,
                           CStreetsNetDataSourceI& network) {
    CPathI path;
    path.elements.reserve(route.segments.size());
    CStreetDivider divider(network, path.elements);
    uint32_t leg = 0;
    for (const CResultSegmentI& segment : route.segments) {
        const bool isInOrder = std::exchange(leg, segment.leg) <= segment.leg;
        ThrowIfFalse(isInOrder && leg + 1 < stops.size() && HasStreet(network, segment), kXJMissing);
        divider.Add(MakeElement(segment));
    }
    // The first stop is seen from where the route begins, each other one from where its leg ends.
    auto next = path.elements.begin();
    for (size_t stop = 0; stop < stops.size(); ++stop) {
        while (next != path.elements.end() && next->leg < stop)
            ++next;
        const CPathElementI* element = nullptr;
        if (!path.elements.empty()) element = next == path.elements.begin() ? &*next : &*(next - 1);
        path.stops.push_back(MakeStop(stops[stop], element));
    }
    return path;
}
