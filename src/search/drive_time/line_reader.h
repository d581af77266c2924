#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "network/source/data_source.h"
#include "search/drive_time/zone_dump.h"

/// Reads the lines of streets and their pieces. It keeps the last block of streets, so those that follow each
/// other cost little.
class CDTLineReader {
public:
    /// The network must outlive this. All lines lie around the centre, also where the map has a seam between
    /// them.
    CDTLineReader(CStreetsNetDataSourceI& network, SGeoPoint centre) : network_(network), centre_(centre) {}

    /// The line as the record stores it; valid until the next one is read. kXJMissing when the street cannot
    /// be read.
    std::span<const SGeoPoint> Read(const SDTStreetPiece& piece);

private:
    const SBlockLines& ReadBlock(uint32_t level, uint32_t number);

    CStreetsNetDataSourceI& network_;
    SGeoPoint centre_;
    std::optional<SBlockLines> block_{};
    uint32_t blockLevel_ = 0;
    uint32_t blockNumber_ = 0;
    std::vector<SGeoPoint> cut_{};  ///< the part of a street that was read last
};
