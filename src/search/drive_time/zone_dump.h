#pragma once

#include <cstdint>
#include <span>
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
    bool isRepeated = false;  ///< whether the zone has the whole street, too
    uint32_t line = kUnread;  ///< the number of its first point among the lines of the zone

    static constexpr uint32_t kUnread = ~0U;

    bool IsWhole() const { return from == 0 && to == 100; }
    bool IsSameStreet(const SDTStreetPiece& other) const {
        return record == other.record && level == other.level;
    }
};

/// The streets of a zone, and their lines once these are read.
class CDTZoneDump {
public:
    /// The lowest level must be added first. The portions must be in the order of their edges, with no more
    /// than one for each edge.
    void AddLevel(CNetworkLevelI& level, const std::vector<SEdgeStretch<float>>& portions);
    /// In the order of levels and streets. A piece that is a whole street comes after the others of that
    /// street.
    const std::vector<SDTStreetPiece>& GetPieces() const { return pieces_; }

    /// Makes room for the lines of all pieces. Most streets were reached in both directions.
    void ReserveLines() { lines_.Reserve(pieces_.size() / 2); }
    /// Reads the line of a piece unless it is here.
    void ReadLine(size_t piece, CDTLineReader& reader);
    /// The line of a piece, as the record stores it.
    std::span<const SGeoPoint> GetLine(const SDTStreetPiece& piece) const {
        return (piece.isRepeated ? repeated_ : lines_).GetLine(piece.line);
    }
    /// What the outline of the zone goes around: each street once.
    const CDTShapeStore& GetLines() const { return lines_; }

    /// Drops of the lowest level's streets what is part of a road of the next one that is here, too. Reads
    /// the lines of what is left.
    void ListRoadsOnce(CNetworkLevelI& lowest, CDTLineReader& reader);

private:
    std::vector<SDTStreetPiece> pieces_{};
    CDTShapeStore lines_{};
    CDTShapeStore repeated_{};  ///< of pieces that are a part of these
};
