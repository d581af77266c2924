/*
 * Lays out part of a file as a table of block offsets followed by the blocks, which are gathered
 * in a writer of their own because the table comes first.
 */
#include "network/writer/block_table.h"

#include <algorithm>

namespace writer {

void AppendBlocks(BitWriter& part, size_t items, uint32_t itemsPerBlock, const WriteItems& write,
                  uint32_t partStart) {
    // Five items, two to a block, make three blocks and four entries: 16 bytes.
    const uint32_t tableBytes = (CountBlocks(items, itemsPerBlock) + 1) * sizeof(uint32_t);
    const uint32_t start = partStart + part.GetByteCount() + tableBytes;
    BitWriter blocks;
    for (size_t first = 0; first < items; first += itemsPerBlock) {
        const uint32_t offset = start + blocks.GetByteCount();
        part.WriteU32(offset);
        blocks.Append(write(first, std::min<size_t>(itemsPerBlock, items - first), offset));
    }
    part.WriteU32(start + blocks.GetByteCount());
    part.Append(blocks);
}

uint32_t CountBlocks(size_t items, uint32_t itemsPerBlock) {
    return static_cast<uint32_t>((items + itemsPerBlock - 1) / itemsPerBlock);
}

}  // namespace writer
