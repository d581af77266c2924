#include "search/drive_time/zone_dump.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "framework/object/error.h"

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
    const std::span<const SGeoPoint> street = ReadStreet(piece);
    if (piece.IsWhole()) return street;
    const double from = piece.isAgainstStreet ? 100.0 - piece.to : piece.from;
    const double to = piece.isAgainstStreet ? 100.0 - piece.from : piece.to;
    return cut_ = CutStreet(street, from, to, distance_);
}

std::span<const SGeoPoint> CDTZoneDump::ReadStreet(const SDTStreetPiece& piece) {
    SStreets& streets = levels_[piece.level];
    const std::optional<SRecordPlace> place = streets.table->CrackRecordID(piece.record);
    RequireFound(place);
    if (!streets.block || streets.blockNumber != place->block) {
        streets.block = streets.table->ReadLines(place->block, streets.shapeField);
        streets.blockNumber = place->block;
    }
    const bool isKnown = streets.block && place->index < streets.block->ends.size();
    const std::span<const SGeoPoint> line =
        isKnown ? streets.block->GetLine(place->index) : std::span<const SGeoPoint>();
    RequireFound(!line.empty());
    return line;
}

std::vector<SGeoPoint> CutStreet(std::span<const SGeoPoint> line, double from, double to,
                                 const CPrjDistance& distance) {
    std::vector<double> passed{0.0};  // from the start of the line as far as to each point
    for (size_t i = 1; i < line.size(); ++i)
        passed.push_back(passed.back() + distance.Between(line[i - 1], line[i]).value());
    const auto placeAt = [&](double length) {
        const auto next = std::ranges::lower_bound(passed, length);
        if (next == passed.begin()) return line.front();
        if (next == passed.end()) return line.back();
        const auto i = static_cast<size_t>(next - passed.begin());
        const double share = (length - passed[i - 1]) / (passed[i] - passed[i - 1]);
        return SGeoPoint{std::lerp(line[i - 1].x, line[i].x, share),
                         std::lerp(line[i - 1].y, line[i].y, share)};
    };

    const double start = passed.back() * from / 100.0;
    const double end = passed.back() * to / 100.0;
    std::vector<SGeoPoint> piece{placeAt(start)};
    for (size_t i = 0; i < line.size(); ++i)
        if (passed[i] > start && passed[i] < end) piece.push_back(line[i]);
    piece.push_back(placeAt(end));
    return piece;
}
