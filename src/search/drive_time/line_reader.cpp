/*
 * Turns pieces of streets into numbered lines in the store of the zones. Read answers a whole
 * street from wholeStreets_ if it can; otherwise AddLine finds the record, gets its points from
 * the block that ReadBlock keeps, and stores them whole or cut.
 */
#include "search/drive_time/line_reader.h"

#include "framework/object/error.h"
#include "projections/line.h"

CDTLineReader::CDTLineReader(CStreetsNetDataSourceI& network, SGeoPoint centre, CDTShapeStore& lines)
    : network_(network), centre_(centre), lines_(lines) {
    // The two directions of a street are edges that differ only in the last bit, so edges 6 and 7
    // share entry 3.
    for (uint32_t level = 0; level < network.GetLevelCount(); ++level)
        wholeStreets_.emplace_back(network.GetLevel(level).GetEdgeCount() / 2, kUnread);
}

uint32_t CDTLineReader::Read(const SDTStreetPiece& piece) {
    if (!piece.IsWhole()) return AddLine(piece);
    uint32_t& line = wholeStreets_[piece.level].At(piece.edge / 2);
    if (line == kUnread) line = AddLine(piece);
    return line;
}

uint32_t CDTLineReader::AddLine(const SDTStreetPiece& piece) {
    const std::optional<SRecordPlace> place =
        network_.GetLevel(piece.level).GetLevelTable().FindRecord(piece.edge / 2);
    RequireFound(place);
    const SBlockLines& lines = ReadBlock(piece.level, place->block);
    if (place->index >= lines.ends.size() || lines.GetLine(place->index).empty())
        ThrowXJException(kXJMissing, {}, u"The line of a street cannot be read");
    if (piece.IsWhole()) return lines_.AddLine(lines.GetLine(place->index));

    CMeasuredLine street(network_.GetDataset().lineMeasure);
    for (const std::span<const SGeoPoint> part : lines.GetParts(place->index))
        street.AddPart(part);
    // The record counts from its first point, the piece from where the driver enters. Driven
    // against the record, 20 to 50 percent becomes 50 to 80.
    const double from = piece.isAgainstStreet ? 100.0 - piece.to : piece.from;
    const double to = piece.isAgainstStreet ? 100.0 - piece.from : piece.to;
    return lines_.AddLine(street.Cut(from / 100.0, to / 100.0));
}

const SBlockLines& CDTLineReader::ReadBlock(uint32_t level, uint32_t number) {
    if (!block_ || blockLevel_ != level || blockNumber_ != number) {
        CCommonDatabaseI& table = network_.GetLevel(level).GetLevelTable();
        // The level and number are set only after this, so a read that throws leaves the old block
        // with its own key.
        block_ = table.ReadLines(number, table.GetShapeField());
        blockLevel_ = level;
        blockNumber_ = number;
        for (SGeoPoint& point : block_->points)
            point = network_.GetDataset().lineMeasure.Beside(point, centre_);
    }
    return *block_;
}
