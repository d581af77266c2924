#include "search/drive_time/zone_dump.h"

#include <algorithm>
#include <tuple>

#include "framework/object/error.h"
#include "projections/line.h"

namespace {

/// Null when there is none for the edge. Pieces of a level are in the order of its streets.
const SDTStreetPiece* FindPiece(std::span<const SDTStreetPiece> level, uint32_t edge) {
    const auto getStreet = [](const SDTStreetPiece& piece) { return piece.edge / 2; };
    auto piece = std::ranges::lower_bound(level, edge / 2, {}, getStreet);
    if (piece != level.end() && piece->edge != edge) ++piece;  // the other direction came first
    return piece != level.end() && piece->edge == edge ? &*piece : nullptr;
}

}  // namespace

void CDTZoneDump::AddLevel(CNetworkLevelI& level, const std::vector<SEdgeStretch<float>>& portions) {
    CCommonDatabaseI& table = level.GetLevelTable();
    const auto number = static_cast<uint32_t>(levels_.size());
    levels_.push_back({&table, table.GetShapeField()});

    const auto order = [](const SDTStreetPiece& piece) {
        return std::tuple(piece.to - piece.from, piece.isAgainstStreet, piece.from);
    };
    pieces_.reserve(pieces_.size() + portions.size());
    for (const SEdgeStretch<float>& portion : portions) {
        const SDTStreetPiece piece{.edge = portion.edge,
                                   .record = level.GetEdgeRecord(portion.edge),
                                   .from = portion.from,
                                   .to = portion.to,
                                   .isAgainstStreet = level.IsAgainstStreet(portion.edge),
                                   .level = number};
        // The other direction of a street, if it was reached, came just before.
        const bool comesFirst =
            !pieces_.empty() && pieces_.back().IsSameStreet(piece) && order(piece) < order(pieces_.back());
        pieces_.insert(pieces_.end() - comesFirst, piece);
    }
}

void CDTZoneDump::ListRoadsOnce(CNetworkLevelI& lowest) {
    const auto firstRoad = std::ranges::lower_bound(pieces_, 1U, {}, &SDTStreetPiece::level);
    const std::span<const SDTStreetPiece> roads(firstRoad, pieces_.end());
    if (roads.empty()) return;
    uint32_t sideStreet = ~0U;  // the last one that is part of no road; it may come in both directions
    for (SDTStreetPiece& piece : std::span(pieces_.begin(), firstRoad)) {
        if (piece.edge / 2 == sideStreet) continue;
        const std::optional<SEdgeStretch<float>> stretch = lowest.MapToUpperLevel(piece.edge);
        if (!stretch) sideStreet = piece.edge / 2;
        const SDTStreetPiece* const road = stretch ? FindPiece(roads, stretch->edge) : nullptr;
        if (!road) continue;
        const SCoveredPart street{stretch->from, stretch->to};
        const auto from = static_cast<float>(street.Locate(road->from));
        const auto to = static_cast<float>(street.Locate(road->to));
        // An area has its roads from one end on.
        if (from <= piece.from)
            piece.from = std::max(piece.from, to);
        else
            piece.to = std::min(piece.to, from);
    }
    std::erase_if(pieces_, [](const SDTStreetPiece& piece) { return piece.from >= piece.to; });
}

std::span<const SGeoPoint> CDTZoneDump::ReadLine(const SDTStreetPiece& piece) {
    SStreets& streets = levels_[piece.level];
    const std::optional<SRecordPlace> place = streets.table->CrackRecordID(piece.record);
    RequireFound(place);
    const SBlockLines& lines = ReadBlock(streets, place->block);
    if (place->index >= lines.ends.size() || lines.GetLine(place->index).empty()) {
        // The next attempt may find the file whole again.
        streets.block.reset();
        streets.table->ReleaseCaches();
        ThrowXJException(kXJMissing, {}, u"The line of a street cannot be read");
    }
    if (piece.IsWhole()) return lines.GetLine(place->index);

    CMeasuredLine street(lineMeasure_);
    for (const std::span<const SGeoPoint> part : lines.GetParts(place->index))
        street.AddPart(part);
    const double from = piece.isAgainstStreet ? 100.0 - piece.to : piece.from;
    const double to = piece.isAgainstStreet ? 100.0 - piece.from : piece.to;
    return cut_ = street.Cut(from / 100.0, to / 100.0);
}

const SBlockLines& CDTZoneDump::ReadBlock(SStreets& streets, uint32_t block) {
    if (!streets.block || streets.blockNumber != block) {
        streets.block = streets.table->ReadLines(block, streets.shapeField);
        streets.blockNumber = block;
        for (SGeoPoint& point : streets.block->points)
            point = lineMeasure_.Beside(point, start_);
    }
    return *streets.block;
}
