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
        // Whole streets first: who cuts a street on the way down cuts its parts less exactly on each level.
        SDirNetElement street = element.street;
        street.from = 0.0;
        street.to = 1.0;
        pieces_.clear();
        Divide(street, 0, 100);
        if (pieces_.size() == 1 && pieces_.front().street == street) {
            elements_.push_back(element);
            undivided_.parts.push_back({number, 0.0, 1.0});
            return;
        }
        isDivided_ = true;
        AddDriven(element, number);
    }

    CPathI Finish() {
        CPathI path{.elements = std::move(elements_)};
        if (isDivided_) path.undivided = std::make_shared<CUndividedPath>(std::move(undivided_));
        return path;
    }

private:
    /// A whole street, and where it lies on the one that is taken apart.
    struct Piece : SCoveredPart {
        SDirNetElement street;
    };

    void Divide(const SDirNetElement& street, double from, double to) {
        CULEdgesCollectionI pieces;
        if (!TryRun([&] { pieces = FindPieces(street); }) || pieces.empty()) {
            pieces_.push_back({{from, to}, street});
            return;
        }
        CNetworkLevelI& lower = network_.GetLevel(street.level - 1);
        double start = from;
        for (const SLowerStretch& piece : pieces) {
            const double end = std::lerp(from, to, piece.upperTo / 100);
            Divide({.isAlong = !lower.IsAgainstStreet(piece.edge),
                    .level = lower.GetLevelIndex(),
                    .number = lower.GetEdgeRecord(piece.edge)},
                   start, end);
            start = end;
        }
    }

    /// Empty when the pieces that the maps have do not make up the street.
    CULEdgesCollectionI FindPieces(const SDirNetElement& street) {
        CNetworkLevelI& level = network_.GetLevel(street.level);
        if (!level.HasLowerLevel()) return {};
        CNetworkLevelI& lower = network_.GetLevel(street.level - 1);
        const uint32_t edge = level.GetRecordEdge(street.number, street.isAlong);
        const SEdgeJunctions ends = level.GetEdgeJunctions(edge);
        CULEdgesCollectionI pieces = level.GetLowerLevelPieces(edge, 0, 100);
        uint32_t junction = level.GetLowerLevelJunction(ends.from);
        for (const SLowerStretch& piece : pieces) {
            const SEdgeJunctions pieceEnds = lower.GetEdgeJunctions(piece.edge);
            if (junction != pieceEnds.from) return {};
            junction = pieceEnds.to;
        }
        if (junction != level.GetLowerLevelJunction(ends.to)) return {};
        return pieces;
    }

    /// Adds the pieces that an element drives.
    void AddDriven(const CPathElementI& element, uint32_t number) {
        const double from = element.street.from * 100;
        const double to = element.street.to * 100;
        const size_t known = elements_.size();
        const std::span<const Piece> pieces = FindPartsOnStretch(std::span<const Piece>(pieces_), from, to);
        double driven = 0.0;  // of the element
        for (const Piece& piece : pieces) {
            CPathElementI& street = elements_.emplace_back(element);
            street.street = piece.street;
            if (from > 0) street.street.from = piece.Locate(from) / 100;
            if (to < 100) street.street.to = piece.Locate(to) / 100;
            const double before = driven;
            driven = &piece == &pieces.back() ? 1.0 : (piece.to - from) / (to - from);
            undivided_.parts.push_back({number, before, driven});
        }
        if (element.seconds) SpreadTime(element, std::span(elements_).subspan(known));
    }

    /// Spreads the time of an element over its pieces, by how long these usually take.
    void SpreadTime(const CPathElementI& element, std::span<CPathElementI> pieces) {
        double usual = 0.0;
        for (CPathElementI& piece : pieces)
            usual += piece.seconds.emplace(GetUsualSeconds(piece.street));
        double time = *element.time;
        for (CPathElementI& piece : pieces) {
            const double share =
                usual > 0.0 ? *piece.seconds / usual : 1.0 / static_cast<double>(pieces.size());
            piece.time = time;
            piece.seconds = *element.seconds * share;
            time += *piece.seconds * kDaysPerSecond;
        }
    }

    double GetUsualSeconds(const SDirNetElement& street) {
        CNetworkLevelI& level = network_.GetLevel(street.level);
        const std::optional<uint32_t> weight = level.GetWeights().FindWeight(u"Time");
        if (!weight || !level.GetWeights().GetWeight(*weight).edge) return 0.0;
        const double seconds =
            level.GetEdgeValue(level.GetRecordEdge(street.number, street.isAlong), *weight);
        return seconds > 0.0 ? seconds * (street.to - street.from) : 0.0;
    }

    CStreetsNetDataSourceI& network_;
    std::vector<CPathElementI> elements_{};
    CUndividedPath undivided_{};
    bool isDivided_ = false;
    std::vector<Piece> pieces_{};  ///< of the street that is being taken apart
};

/// The side on which a driver finds a place. Nobody can tell when the route ends on another street.
Side GetSide(const CRtFlag& flag, const CPathElementI* element) {
    const bool isOnStreet = !element || (element->street.level == 0 && element->street.number == flag.record);
    if (flag.side == StreetSide::unknown || !isOnStreet) return Side::none;
    const bool isAlong = !element || element->street.isAlong;
    return (flag.side == StreetSide::right) == isAlong ? Side::right : Side::left;
}

/// What a route drives. A leg may only touch a street where it begins or ends, which tells nothing unless
/// there is no more of the leg.
std::vector<CPathElementI> ReadElements(const CResultRouteI& route, size_t stops,
                                        CStreetsNetDataSourceI& network) {
    std::vector<CPathElementI> elements;
    const auto isTouched = [](const CPathElementI& element) {
        return element.street.from == element.street.to;
    };
    uint32_t leg = 0;
    for (const CResultSegmentI& segment : route.segments) {
        const bool isInOrder = std::exchange(leg, segment.leg) <= segment.leg;
        ThrowIfFalse(isInOrder && leg + 1 < stops && HasStreet(network, segment), kXJMissing);
        const CPathElementI element = MakeElement(segment);
        const bool goesOn = !elements.empty() && elements.back().leg == leg;
        if (goesOn && isTouched(element)) continue;
        if (goesOn && isTouched(elements.back())) elements.pop_back();
        elements.push_back(element);
    }
    return elements;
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
    for (const CPathElementI& element : ReadElements(route, stops.size(), network))
        divider.Add(element);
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
