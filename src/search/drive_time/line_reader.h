#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "network/source/data_source.h"
#include "search/outline/shape_store.h"
#include "search/waves/block_array.h"

/// A part of a street that belongs to a zone, in percent of its length from where the driver enters it.
struct SDTStreetPiece {
    uint32_t edge;
    float from;
    float to;
    uint16_t level = 0;
    bool isAgainstStreet = false;  ///< whether it is driven against the order of the record's points
    uint32_t line = 0;             ///< its number in the store of the zone, once it is read

    bool IsWhole() const { return from == 0 && to == 100; }
    bool IsSameStreet(const SDTStreetPiece& other) const {
        return edge / 2 == other.edge / 2 && level == other.level;
    }
};

/// Reads the lines of streets and their pieces into a store, that of each whole street once. It keeps the
/// last block of streets, so those that follow each other cost little.
class CDTLineReader {
public:
    /// The network and the store must outlive this. All lines lie around the centre, also where the map has a
    /// seam between them.
    CDTLineReader(CStreetsNetDataSourceI& network, SGeoPoint centre, CDTShapeStore& lines);

    /// Answers the number of the line, which has its points in the order of the record. kXJMissing when the
    /// street cannot be read.
    uint32_t Read(const SDTStreetPiece& piece);

private:
    static constexpr uint32_t kUnread = ~0U;

    uint32_t AddLine(const SDTStreetPiece& piece);
    const SBlockLines& ReadBlock(uint32_t level, uint32_t number);

    CStreetsNetDataSourceI& network_;
    SGeoPoint centre_;
    CDTShapeStore& lines_;
    std::vector<CBlockArray<uint32_t>> wholeStreets_{};  ///< their lines, by level and street
    std::optional<SBlockLines> block_{};
    uint32_t blockLevel_ = 0;
    uint32_t blockNumber_ = 0;
};
