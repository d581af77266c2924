#pragma once

#include <cstdint>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"

/// How a file lays out numbered items: in blocks of one size, of which the last one holds what remains.
class ItemBlocks {
public:
    /// Reads where each block begins. Throws CArchiveException when the blocks cannot hold the items.
    ItemBlocks(CCompStream& stream, uint32_t items, uint32_t itemsPerBlock, uint32_t blocks);

    uint32_t GetItemCount() const { return items_; }
    uint32_t GetItemsPerBlock() const { return itemsPerBlock_; }
    uint32_t GetBlockCount() const { return static_cast<uint32_t>(starts_.size()); }

    /// Goes to the first byte of a block and answers how many items it holds.
    uint32_t Seek(CCompStream& stream, uint32_t block) const;

private:
    uint32_t items_;
    uint32_t itemsPerBlock_;
    std::vector<uint32_t> starts_;
};
