/*
 * Combines two search results into a new one by merging their ascending block lists in one pass.
 * Merge tells the blocks of one side from those of both, and Intersect, Unite and Subtract pass it
 * what to do in each case. The output is therefore written in ascending order too, which the
 * result's own methods rely on. A full block carries no list of records, so it is handled apart
 * from the set algorithms.
 */
#include "blockdb/storage/database/browsed_blocks.h"

#include <algorithm>
#include <numeric>

#include "blockdb/storage/database/direct_access.h"

namespace {

/// Appends to the result what the algorithms of the standard library write, record by record.
class RecordWriter {
public:
    using difference_type = std::ptrdiff_t;

    RecordWriter() = default;
    RecordWriter(CKTBrowsedBlocks& result, uint32_t block) : result_(&result), block_(block) {}

    RecordWriter& operator*() { return *this; }
    RecordWriter& operator++() { return *this; }
    RecordWriter operator++(int) { return *this; }
    // Only the assignment writes; dereferencing and incrementing do nothing. The block enters the
    // result with its first record, so an algorithm that writes nothing leaves no empty block
    // behind.
    RecordWriter& operator=(uint32_t index) {
        result_->AddRecord(block_, index);
        return *this;
    }

private:
    CKTBrowsedBlocks* result_ = nullptr;
    uint32_t block_ = 0;
};

void Add(CKTBrowsedBlocks& result, const CKTBrowsedBlock& block) {
    if (block.isFull) return result.AddBlock(block.blockId);
    for (const uint32_t index : block.records)
        result.AddRecord(block.blockId, index);
}

/// Walks two results side by side: `onlyA`, `onlyB` and `both` get the blocks in ascending order.
template <class OnlyA, class OnlyB, class Both>
void Merge(const CKTBrowsedBlocks& a, const CKTBrowsedBlocks& b, OnlyA onlyA, OnlyB onlyB, Both both) {
    size_t i = 0;
    size_t j = 0;
    while (i < a.GetCount() || j < b.GetCount()) {
        // The end checks come before the indexing. Blocks 1, 3 against 3, 5 give onlyA(1), both(3,
        // 3), onlyB(5).
        if (j == b.GetCount() || (i < a.GetCount() && a[i].blockId < b[j].blockId))
            onlyA(a[i++]);
        else if (i == a.GetCount() || b[j].blockId < a[i].blockId)
            onlyB(b[j++]);
        else
            both(a[i++], b[j++]);
    }
}

constexpr auto kDrop = [](const CKTBrowsedBlock&) {};

}  // namespace

size_t CKTBrowsedBlocks::Find(uint32_t block) const {
    return static_cast<size_t>(std::ranges::lower_bound(blocks_, block, {}, &Block::id) - blocks_.begin());
}

CKTBrowsedBlocks Intersect(const CKTBrowsedBlocks& a, const CKTBrowsedBlocks& b) {
    CKTBrowsedBlocks result;
    Merge(a, b, kDrop, kDrop, [&](const CKTBrowsedBlock& left, const CKTBrowsedBlock& right) {
        // A full block leaves the other side as it is; when both are full, `right` is added as a
        // full block.
        if (left.isFull || right.isFull) return Add(result, left.isFull ? right : left);
        std::ranges::set_intersection(left.records, right.records, RecordWriter(result, left.blockId));
    });
    return result;
}

CKTBrowsedBlocks Unite(const CKTBrowsedBlocks& a, const CKTBrowsedBlocks& b) {
    CKTBrowsedBlocks result;
    const auto add = [&](const CKTBrowsedBlock& block) { Add(result, block); };
    Merge(a, b, add, add, [&](const CKTBrowsedBlock& left, const CKTBrowsedBlock& right) {
        if (left.isFull || right.isFull) return result.AddBlock(left.blockId);
        std::ranges::set_union(left.records, right.records, RecordWriter(result, left.blockId));
    });
    return result;
}

CKTBrowsedBlocks Subtract(const CKTBrowsedBlocks& a, const CKTBrowsedBlocks& b,
                          const CKTDirectAccessXI& records) {
    CKTBrowsedBlocks result;
    const auto add = [&](const CKTBrowsedBlock& block) { Add(result, block); };
    Merge(a, b, add, kDrop, [&](const CKTBrowsedBlock& left, const CKTBrowsedBlock& right) {
        if (right.isFull) return;
        // A full left block is spelled out as 0, 1, 2 and so on: 4 records less {1, 2} leave 0 and
        // 3.
        std::vector<uint32_t> all(left.isFull ? records.GetRecordCount(left.blockId) : 0);
        std::iota(all.begin(), all.end(), 0u);
        std::ranges::set_difference(left.isFull ? all : left.records, right.records,
                                    RecordWriter(result, left.blockId));
    });
    return result;
}
