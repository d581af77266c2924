#pragma once

#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "framework/object/ui_context.h"
#include "network/level/network_level.h"
#include "search/drive_time/line_reader.h"

/// The streets of a zone, and their lines once these are read.
class CDTZoneDump {
public:
    /// Zones may share the store. The readers below must fill the same one.
    explicit CDTZoneDump(std::shared_ptr<const CDTShapeStore> lines) : lines_(std::move(lines)) {}

    /// The lowest level must be added first. The portions must be in the order of their edges, with no more
    /// than one for each edge.
    void AddLevel(CNetworkLevelI& level, const std::vector<SEdgeStretch<float>>& portions,
                  CGenericBrkI& breaker);
    /// In the order of levels and streets. A piece that is a whole street comes after the others of that
    /// street.
    const std::vector<SDTStreetPiece>& GetPieces() const { return pieces_; }

    void ReadLine(size_t piece, CDTLineReader& reader) { pieces_[piece].line = reader.Read(pieces_[piece]); }
    /// The line of a piece, as the record stores it.
    std::span<const SGeoPoint> GetLine(const SDTStreetPiece& piece) const {
        return lines_->GetLine(piece.line);
    }
    /// The lines of all pieces.
    SDTLines ListLines() const;
    /// What the outline of the zone goes around: each street once.
    SDTLines ListStreets() const;

    /// Drops of the lowest level's streets what is part of a road of the next one that is here, too.
    void ListRoadsOnce(CNetworkLevelI& lowest, CDTLineReader& reader);

private:
    std::vector<SDTStreetPiece> pieces_{};
    std::shared_ptr<const CDTShapeStore> lines_;
};
