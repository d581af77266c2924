#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "blockdb/storage/streams/byte_source.h"

/// From which junctions of a level a search may go on in the next higher one, read from the level's file
/// (.xts):
///
///     "EXIT", count of junctions      32 bits each
///     a bit for each junction, those of a byte from the lowest one on
class CExitsManager {
public:
    /// Throws CArchiveException for another file, and CFileException for one that ends too early.
    explicit CExitsManager(ByteSource& file);

    /// False for junctions of which the file says nothing.
    bool GetJunctionExit(uint32_t junction) const {
        return junction < junctions_ && (std::to_integer<uint32_t>(bits_[junction / 8]) >> junction % 8 & 1);
    }

private:
    uint32_t junctions_;
    std::vector<std::byte> bits_;
};
