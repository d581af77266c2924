/*
 * Finds a numbered block in a stream and how many items it holds.
 */
#include "network/maps/item_blocks.h"

#include <algorithm>

#include "framework/object/error.h"

ItemBlocks::ItemBlocks(CCompStream& stream, uint32_t items, uint32_t itemsPerBlock, uint32_t blocks)
    : items_(items), itemsPerBlock_(itemsPerBlock), starts_(stream.ReadU32s(blocks)) {
    // Widened to 64 bits so that the product cannot wrap.
    if (itemsPerBlock == 0 || items > uint64_t{blocks} * itemsPerBlock) ThrowStreamOverrun();
}

uint32_t ItemBlocks::Seek(CCompStream& stream, uint32_t block) const {
    stream.SeekAnew(starts_[block]);
    const uint64_t first = uint64_t{block} * itemsPerBlock_;
    // Of 10 items, 4 per block, block 2 holds 2 and block 3 none.
    return first < items_ ? std::min(itemsPerBlock_, static_cast<uint32_t>(items_ - first)) : 0;
}
