#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "network/level/network_level.h"
#include "search/outline/shape_store.h"

class CDTLineReader;

/// A part of a street that belongs to a zone, in percent of its length from where the driver enters it.
struct SDTStreetPiece {
    uint32_t edge;
    uint32_t record;  ///< of the street, in the table of the level
    float from;
    float to;
    uint16_t level;
    bool isAgainstStreet;     ///< whether it is driven against the order of the record's points
    uint32_t line = kUnread;  ///< its number in the store of the zone

    static constexpr uint32_t kUnread = ~0U;

    bool IsWhole() const { return from == 0 && to == 100; }
    bool IsSameStreet(const SDTStreetPiece& other) const {
        return record == other.record && level == other.level;
    }
};

/// The streets of a zone, and their lines once these are read.
class CDTZoneDump {
public:
    /// Zones that have streets in common may keep the lines in one store.
    explicit CDTZoneDump(std::shared_ptr<CDTShapeStore> lines) : lines_(std::move(lines)) {}

    /// The lowest level must be added first. The portions must be in the order of their edges, with no more
    /// than one for each edge.
    void AddLevel(CNetworkLevelI& level, const std::vector<SEdgeStretch<float>>& portions);
    /// In the order of levels and streets. A piece that is a whole street comes after the others of that
    /// street.
    const std::vector<SDTStreetPiece>& GetPieces() const { return pieces_; }

    /// Takes over the lines of whole streets that another zone has in the same store.
    void TakeLines(const CDTZoneDump& other);
    /// Reads the line of a piece unless it is here. The lines of those before it must be.
    void ReadLine(size_t piece, CDTLineReader& reader);
    /// The line of a piece, as the record stores it.
    std::span<const SGeoPoint> GetLine(const SDTStreetPiece& piece) const {
        return lines_->GetLine(piece.line);
    }
    /// What the outline of the zone goes around: each street once.
    SDTLines ListLines() const;

    /// Drops of the lowest level's streets what is part of a road of the next one that is here, too. Reads
    /// the lines of what is left.
    void ListRoadsOnce(CNetworkLevelI& lowest, CDTLineReader& reader);

private:
    std::vector<SDTStreetPiece> pieces_{};
    std::shared_ptr<CDTShapeStore> lines_;
};
