/*
 * Serves blocks from a cache of decoded columns, reading from the database what it lacks.
 */
#include "blockdb/storage/database/block_set.h"

#include <algorithm>

std::shared_ptr<CBlockDecomp> CKTBlockSetI::FindOrRead(uint32_t number) {
    const auto cached = std::ranges::find(cache_, number, &CachedBlock::number);
    if (cached != cache_.end()) return cached->columns;

    std::shared_ptr<CBlockDecomp> columns = database_->ReadBlock(number);
    // A full cache drops its oldest entry that nobody else holds. If every entry is in use, it
    // grows past the capacity instead.
    if (cache_.size() >= capacity_) {
        const auto unused = std::ranges::find_if(
            cache_, [](const CachedBlock& block) { return block.columns.use_count() == 1; });
        if (unused != cache_.end()) cache_.erase(unused);
    }
    cache_.push_back({number, columns});
    return columns;
}

CMyUnkPtr<CKTBlockI> CKTBlockSetI::GetBlock(uint32_t number) {
    return MakeCounted<CKTBlockI>(CMyUnkPtr<CKTBlockSetI>(this), FindOrRead(number), number);
}
