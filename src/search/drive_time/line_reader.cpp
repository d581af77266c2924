#include "search/drive_time/line_reader.h"

#include "framework/object/error.h"
#include "projections/line.h"

std::span<const SGeoPoint> CDTLineReader::Read(const SDTStreetPiece& piece) {
    const std::optional<SRecordPlace> place =
        network_.GetLevel(piece.level).GetLevelTable().CrackRecordID(piece.record);
    RequireFound(place);
    const SBlockLines& lines = ReadBlock(piece.level, place->block);
    if (place->index >= lines.ends.size() || lines.GetLine(place->index).empty())
        ThrowXJException(kXJMissing, {}, u"The line of a street cannot be read");
    if (piece.IsWhole()) return lines.GetLine(place->index);

    CMeasuredLine street(network_.GetDataset().lineMeasure);
    for (const std::span<const SGeoPoint> part : lines.GetParts(place->index))
        street.AddPart(part);
    const double from = piece.isAgainstStreet ? 100.0 - piece.to : piece.from;
    const double to = piece.isAgainstStreet ? 100.0 - piece.from : piece.to;
    return cut_ = street.Cut(from / 100.0, to / 100.0);
}

const SBlockLines& CDTLineReader::ReadBlock(uint32_t level, uint32_t number) {
    if (!block_ || blockLevel_ != level || blockNumber_ != number) {
        CCommonDatabaseI& table = network_.GetLevel(level).GetLevelTable();
        block_ = table.ReadLines(number, table.GetShapeField());
        blockLevel_ = level;
        blockNumber_ = number;
        for (SGeoPoint& point : block_->points)
            point = network_.GetDataset().lineMeasure.Beside(point, centre_);
    }
    return *block_;
}
