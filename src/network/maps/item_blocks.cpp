#include "network/maps/item_blocks.h"

#include <algorithm>

#include "framework/object/error.h"

std::vector<uint32_t> ReadWords(CCompStream& stream, uint32_t count) {
    stream.ExpectItems(count, 32);
    std::vector<uint32_t> words(count);
    std::ranges::generate(words, [&] { return stream.ReadU32(); });
    return words;
}

ItemBlocks::ItemBlocks(CCompStream& stream, uint32_t items, uint32_t itemsPerBlock, uint32_t blocks)
    : items_(items), itemsPerBlock_(itemsPerBlock), starts_(ReadWords(stream, blocks)) {
    if (itemsPerBlock == 0 || items > uint64_t{blocks} * itemsPerBlock) ThrowStreamOverrun();
}

uint32_t ItemBlocks::Seek(CCompStream& stream, uint32_t block) const {
    stream.SeekAnew(starts_[block]);
    const uint64_t first = uint64_t{block} * itemsPerBlock_;
    return first < items_ ? std::min(itemsPerBlock_, static_cast<uint32_t>(items_ - first)) : 0;
}
