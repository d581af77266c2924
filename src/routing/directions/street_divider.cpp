/*
 * Replaces each street of a route by the streets of lower levels that make it up. Add divides the
 * whole street recursively into pieces_, then keeps those on the driven stretch and spreads the
 * time of the element over them. Each entry of elements_ gets one part in undivided_, which tells
 * the original element and the share of it that is covered. Finish moves both out, so it ends the
 * use of a divider.
 */
#include "routing/directions/street_divider.h"

#include <cmath>
#include <utility>

#include "directions/times/trip_plan_settings.h"
#include "framework/object/error.h"
#include "framework/util/error_report.h"

void CStreetDivider::Add(const CPathElementI& element) {
    const uint32_t number = undivided_.path.GetElementCount();
    undivided_.path.elements.push_back(element);
    // The whole street is divided first, and cut to what is driven afterwards. Cut on the way down, it would
    // get less exact with each level.
    SDirNetElement street = element.street;
    street.from = 0.0;
    street.to = 1.0;
    pieces_.clear();
    Divide(street, 0, 100);
    // A street that could not be divided comes back as itself, and the element is kept with its
    // own ends and times. A single piece on a lower level does count as divided.
    if (pieces_.size() == 1 && pieces_.front().street == street) {
        elements_.push_back(element);
        undivided_.parts.push_back({number, 0.0, 1.0});
        return;
    }
    isDivided_ = true;
    AddDriven(element, number);
}

CPathI CStreetDivider::Finish() {
    CPathI path{.elements = std::move(elements_)};
    if (isDivided_) path.undivided = std::make_shared<CUndividedPath>(std::move(undivided_));
    return path;
}

void CStreetDivider::Divide(const SDirNetElement& street, double from, double to) {
    CULEdgesCollectionI pieces;
    const bool isRead = TryOrTell(u"Directions", [&] { pieces = FindPieces(street); });
    // A failure to read the maps ends the recursion here just as the lowest level does: this
    // street becomes a piece.
    if (!isRead || pieces.empty()) {
        pieces_.push_back({{from, to}, street});
        return;
    }
    CNetworkLevelI& lower = network_.GetLevel(street.level - 1);
    double start = from;
    for (const SLowerStretch& piece : pieces) {
        // Positions are percent of the street that was added, while upperTo is percent of the
        // present one. If that lies from 50 to 100, a piece up to 40 ends at 70.
        const double end = std::lerp(from, to, piece.upperTo / 100);
        Divide({.isAlong = !lower.IsAgainstStreet(piece.edge),
                .level = lower.GetLevelIndex(),
                .number = lower.GetEdgeRecord(piece.edge)},
               start, end);
        start = end;
    }
}

// The pieces must form an unbroken chain from the start junction of the street to its end, both
// mapped to the lower level. A gap, or a piece in the wrong order, rejects them all.
CULEdgesCollectionI CStreetDivider::FindPieces(const SDirNetElement& street) {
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

void CStreetDivider::AddDriven(const CPathElementI& element, uint32_t number) {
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
        // Of a stretch from 20 to 80, a piece that ends at 50 brings this to 30 / 60 = 0.5. The
        // last piece may reach beyond the stretch, so it is set to 1.
        driven = &piece == &pieces.back() ? 1.0 : (piece.to - from) / (to - from);
        undivided_.parts.push_back({number, before, driven});
    }
    if (element.seconds) SpreadTime(element, std::span(elements_).subspan(known));
}

// The element must have a start time. The seconds of each piece first hold its usual time, then
// its share: 60 seconds over pieces that usually take 10 and 30 become 15 and 45. Without usual
// times, all get the same.
void CStreetDivider::SpreadTime(const CPathElementI& element, std::span<CPathElementI> pieces) {
    double usual = 0.0;
    for (CPathElementI& piece : pieces)
        usual += piece.seconds.emplace(GetUsualSeconds(piece.street));
    double time = *element.time;
    for (CPathElementI& piece : pieces) {
        const double share = usual > 0.0 ? *piece.seconds / usual : 1.0 / static_cast<double>(pieces.size());
        piece.time = time;
        piece.seconds = *element.seconds * share;
        time += *piece.seconds * kDaysPerSecond;
    }
}

double CStreetDivider::GetUsualSeconds(const SDirNetElement& street) {
    CNetworkLevelI& level = network_.GetLevel(street.level);
    const std::optional<uint32_t> weight = level.GetWeights().FindWeight(timeWeight_);
    if (!weight || !level.GetWeights().GetWeight(*weight).edge) return 0.0;
    const double seconds = level.GetEdgeValue(level.GetRecordEdge(street.number, street.isAlong), *weight);
    // A piece that is driven in part counts in part. Values that are not positive, NaN included,
    // count as no time.
    return seconds > 0.0 ? seconds * (street.to - street.from) : 0.0;
}
