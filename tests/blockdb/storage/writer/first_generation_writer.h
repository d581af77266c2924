#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "blockdb/storage/writer/spatial_writer.h"
#include "blockdb/storage/writer/table_writer.h"

namespace writer {

/// The table in a file of the first generation. The columns of all blocks come block after block.
std::vector<std::byte> WriteFirstDatabase(const Table& table, std::span<const BitWriter> columns);

/// The file beside it, with the extent of each block.
std::vector<std::byte> WriteFirstSpatialFile(std::span<const BlockExtent> blocks);

}  // namespace writer
