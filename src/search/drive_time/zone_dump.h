#pragma once

#include <cstdint>
#include <vector>

#include "framework/util/geo_extent.h"
#include "network/level/network_level.h"
#include "projections/distance.h"
#include "search/drive_time/drive_time_wave.h"

/// A part of a street that belongs to a zone, in percent of its length from where the driver enters it.
struct SDTStreetPiece {
    uint32_t edge;
    uint32_t record;  ///< of the street, in the table of the level
    float from;
    float to;
    bool isAgainstStreet;  ///< whether it is driven against the order of the record's points
    uint32_t level;

    bool IsWhole() const { return from == 0 && to == 100; }
    bool IsSameStreet(const SDTStreetPiece& other) const {
        return record == other.record && level == other.level;
    }
};

/// The streets of a zone. They are read from the network, which must outlive it.
class CDTZoneDump {
public:
    /// All lines lie around the start, also where the map has a seam between them.
    CDTZoneDump(SGeoPoint start, const CPrjDistance& lineMeasure)
        : start_(start), lineMeasure_(lineMeasure) {}

    /// The lowest level must be added first. The portions must be in the order of their edges, with no more
    /// than one for each edge. kXJMissing for a level whose streets have no shapes.
    void AddLevel(CNetworkLevelI& level, const std::vector<SEdgeStretch<float>>& portions);
    /// Drops of the lowest level's streets what is part of a road of the next one that is here, too.
    void ListRoadsOnce(CNetworkLevelI& lowest);

    /// In the order of levels and streets. A piece that is a whole street comes after the others of that
    /// street.
    const std::vector<SDTStreetPiece>& GetPieces() const { return pieces_; }
    /// The line of a piece, as the record stores it. It is valid until the next one is read. Throws when the
    /// street cannot be read.
    std::span<const SGeoPoint> ReadLine(const SDTStreetPiece& piece);

private:
    /// The streets of a level, with the block that was read last.
    struct SStreets {
        CCommonDatabaseI* table;
        uint32_t shapeField;
        uint32_t blockNumber = 0;
        std::optional<SBlockLines> block{};
    };

    const SBlockLines& ReadBlock(SStreets& streets, uint32_t block);

    SGeoPoint start_;
    CPrjDistance lineMeasure_;
    std::vector<SStreets> levels_{};
    std::vector<SDTStreetPiece> pieces_{};
    std::vector<SGeoPoint> cut_{};  ///< the part of a street that was read last
};
