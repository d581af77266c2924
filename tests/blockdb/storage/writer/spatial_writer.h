#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "blockdb/storage/writer/container_writer.h"
#include "blockdb/storage/writer/shape_writer.h"

namespace writer {

/// What a spatial index tells of the shapes of one block: that there are none, that they may lie anywhere, or
/// where they lie.
struct BlockExtent {
    enum class Kind { none, anywhere, within };

    Kind kind = Kind::within;
    Extent extent{};
};

struct SpatialIndex {
    GUID field;
    std::vector<BlockExtent> entries;
};

/// The file of spatial indexes beside a table.
struct SpatialFile {
    ContainerHeader header{.magic = kSpatialIndexFile};
    GUID tableId = kNoGuid;
    std::vector<GUID> blockIds{};  ///< which block each entry describes; none: they follow the blocks
    std::vector<SpatialIndex> indexes{};
};

std::vector<std::byte> WriteSpatialFile(const SpatialFile& file);

/// The entries for a column of shapes.
std::vector<BlockExtent> BlockExtents(std::span<const Shape> shapes, std::span<const uint32_t> recordCounts);

}  // namespace writer
