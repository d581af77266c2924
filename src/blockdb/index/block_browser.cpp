/*
 * Walks through an ascending list of blocks with one cursor, which a binary search can move: among
 * 2, 5 and 9, skipping to 6 gives 9.
 */
#include "blockdb/index/block_browser.h"

#include <algorithm>

std::optional<CKTBrowsedBlock> CKTBlockIDBrowserIm::Next() {
    if (IsEnd()) return std::nullopt;
    return CKTBrowsedBlock{selected_[next_++]};
}

std::optional<CKTBrowsedBlock> CKTBlockIDBrowserIm::SkipTo(uint32_t blockId) {
    if (IsEnd() || blockId >= blockCount_) return std::nullopt;
    next_ = static_cast<size_t>(std::ranges::lower_bound(selected_, blockId) - selected_.begin());
    return Next();
}
