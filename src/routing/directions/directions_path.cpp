#include "routing/directions/directions_path.h"

#include <algorithm>
#include <cmath>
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
/// a dataset divides its streets into levels. What its maps of the levels cannot tell stays as it is.
class CStreetDivider {
public:
    explicit CStreetDivider(CStreetsNetDataSourceI& network) : network_(network) {}

    void Add(const CPathElementI& element) {
        const uint32_t number = undivided_.path.GetElementCount();
        undivided_.path.elements.push_back(element);
        Add(element, {number, 0.0, 1.0});
    }

    CPathI Finish() {
        CPathI path{.elements = std::move(elements_)};
        if (isDivided_) path.undivided = std::make_shared<CUndividedPath>(std::move(undivided_));
        return path;
    }

private:
    using Part = CUndividedPath::Part;

    void Add(const CPathElementI& element, const Part& part) {
        CULEdgesCollectionI pieces;
        if (!TryRun([&] { pieces = FindPieces(element.street); }) || pieces.empty()) {
            elements_.push_back(element);
            undivided_.parts.push_back(part);
            return;
        }
        isDivided_ = true;
        CNetworkLevelI& lower = network_.GetLevel(element.street.level - 1);
        double driven = 0.0;  // of the element
        for (const SLowerStretch& piece : pieces) {
            const double before = driven;
            driven = &piece == &pieces.back() ? 1.0 : GetShare(element.street, piece);
            CPathElementI street = element;
            street.street = {.isAlong = !lower.IsAgainstStreet(piece.edge),
                             .level = lower.GetLevelIndex(),
                             .number = lower.GetEdgeRecord(piece.edge),
                             .from = piece.from / 100,
                             .to = piece.to / 100};
            if (element.seconds) {
                street.time = *element.time + before * *element.seconds * kDaysPerSecond;
                street.seconds = (driven - before) * *element.seconds;
            }
            const auto getPlace = [&part](double share) { return std::lerp(part.from, part.to, share); };
            Add(street, {part.element, getPlace(before), getPlace(driven)});
        }
    }

    /// Empty when the pieces that the maps have do not make up the street.
    CULEdgesCollectionI FindPieces(const SDirNetElement& street) {
        CNetworkLevelI& level = network_.GetLevel(street.level);
        if (!level.HasLowerLevel()) return {};
        CNetworkLevelI& lower = network_.GetLevel(street.level - 1);
        const uint32_t edge = level.GetRecordEdge(street.number, street.isAlong);
        const SEdgeJunctions ends = level.GetEdgeJunctions(edge);
        CULEdgesCollectionI pieces = level.GetLowerLevelPieces(edge, street.from * 100, street.to * 100);
        std::optional<uint32_t> junction;
        if (street.from == 0.0) junction = level.GetLowerLevelJunction(ends.from);
        for (const SLowerStretch& piece : pieces) {
            const SEdgeJunctions pieceEnds = lower.GetEdgeJunctions(piece.edge);
            if (junction && *junction != pieceEnds.from) return {};
            junction = pieceEnds.to;
        }
        if (street.to == 1.0 && junction != level.GetLowerLevelJunction(ends.to)) return {};
        return pieces;
    }

    /// How much of what is driven of a street lies before the end of one of its pieces.
    static double GetShare(const SDirNetElement& street, const SLowerStretch& piece) {
        return (piece.upperTo / 100 - street.from) / (street.to - street.from);
    }

    CStreetsNetDataSourceI& network_;
    std::vector<CPathElementI> elements_{};
    CUndividedPath undivided_{};
    bool isDivided_ = false;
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
    CStreetDivider divider(network);
    uint32_t leg = 0;
    for (const CResultSegmentI& segment : route.segments) {
        const bool isInOrder = std::exchange(leg, segment.leg) <= segment.leg;
        ThrowIfFalse(isInOrder && leg + 1 < stops.size() && HasStreet(network, segment), kXJMissing);
        divider.Add(MakeElement(segment));
    }
    CPathI path = divider.Finish();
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
