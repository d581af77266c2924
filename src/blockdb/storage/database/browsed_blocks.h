#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

class CKTDirectAccessXI;

/// A block of a search's result, with all its records or some.
struct CKTBrowsedBlock {
    uint32_t blockId = 0;
    bool isFull = false;
    std::span<const uint32_t> records{};  ///< of a block that is not full: their places in it, ascending
};

/// What a search selects: blocks in ascending order, each with all its records or some. Every search of a
/// database answers with one of these, so that any two results can be combined.
class CKTBrowsedBlocks {
public:
    // Blocks, and the records of a block, are added in ascending order.
    void AddBlock(uint32_t block) { Append(block, true); }
    void AddRecord(uint32_t block, uint32_t index) {
        if (blocks_.empty() || blocks_.back().id != block) Append(block, false);
        records_.push_back(index);
        ++blocks_.back().recordsEnd;
    }

    size_t GetCount() const { return blocks_.size(); }
    bool IsEmpty() const { return blocks_.empty(); }
    CKTBrowsedBlock operator[](size_t position) const {
        const uint32_t start = position == 0 ? 0 : blocks_[position - 1].recordsEnd;
        const Block& block = blocks_[position];
        return {block.id, block.isFull, std::span(records_).subspan(start, block.recordsEnd - start)};
    }
    /// The position of the first selected block from `block` on.
    size_t Find(uint32_t block) const;

private:
    struct Block {
        uint32_t id;
        uint32_t recordsEnd;  ///< behind the block's part of the records
        bool isFull;
    };

    void Append(uint32_t block, bool isFull) {
        blocks_.push_back({block, static_cast<uint32_t>(records_.size()), isFull});
    }

    std::vector<Block> blocks_;
    std::vector<uint32_t> records_;
};

// What both select, what either selects, and what only `a` selects.
CKTBrowsedBlocks Intersect(const CKTBrowsedBlocks& a, const CKTBrowsedBlocks& b);
CKTBrowsedBlocks Unite(const CKTBrowsedBlocks& a, const CKTBrowsedBlocks& b);
CKTBrowsedBlocks Subtract(const CKTBrowsedBlocks& a, const CKTBrowsedBlocks& b,
                          const CKTDirectAccessXI& records);
