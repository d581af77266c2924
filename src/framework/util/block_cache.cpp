/*
 * Enters blocks at the end of the usage list and evicts from its front.
 */
#include "framework/util/block_cache.h"

#include <utility>

void CBlockCache::Add(Slot& slot, std::shared_ptr<const void> block, size_t bytes) {
    slot.place = order_.insert(order_.end(), &slot);
    slot.block = std::move(block);
    slot.bytes = bytes;
    bytes_ += bytes;
    // Stops at the new slot, so a block larger than the whole budget stays alone.
    while (bytes_ > budget_ && order_.front() != &slot)
        Drop(*order_.front());
}

void CBlockCache::Drop(Slot& slot) {
    order_.erase(slot.place);
    bytes_ -= slot.bytes;
    slot.block.reset();
}
