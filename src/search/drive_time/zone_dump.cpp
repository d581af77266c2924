#include "search/drive_time/zone_dump.h"

#include <algorithm>
#include <tuple>

#include "framework/object/error.h"
#include "projections/line.h"

void CDTZoneDump::AddLevel(CNetworkLevelI& level, const std::vector<SDTEdgePortion>& portions) {
    CCommonDatabaseI& table = level.GetLevelTable();
    const auto number = static_cast<uint32_t>(levels_.size());
    levels_.push_back({CMyUnkPtr<CCommonDatabaseI>(&table), table.GetShapeField()});

    const auto order = [](const SDTStreetPiece& piece) {
        return std::tuple(piece.to - piece.from, piece.isAgainstStreet, piece.from);
    };
    pieces_.reserve(pieces_.size() + portions.size());
    for (const SDTEdgePortion& portion : portions) {
        const SDTStreetPiece piece{.record = level.GetEdgeRecord(portion.edge),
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
