#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>

#include "blockdb/storage/writer/bit_writer.h"

namespace writer {

/// Writes a run of items into a block that begins at a byte of the file.
using WriteItems = std::function<BitWriter(size_t first, size_t count, uint32_t offset)>;

/// Appends items in blocks of one size, after a table of where each block begins and the last one ends.
/// `partStart` is the byte of the file with which `part` begins.
void AppendBlocks(BitWriter& part, size_t items, uint32_t itemsPerBlock, const WriteItems& write,
                  uint32_t partStart = 0);

uint32_t CountBlocks(size_t items, uint32_t itemsPerBlock);

}  // namespace writer
