#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "blockdb/storage/database/container.h"
#include "blockdb/storage/streams/comp_stream.h"

/// Where the columns of every block begin. Positions are kept in pages of blocks by columns, of which only so
/// many stay in memory as the budget allows; the others are read again from the directory when they are asked
/// for.
class CKtMiniblockPosCache {
public:
    /// Positions that stay in memory for each way to keep them.
    enum class Kind : uint32_t { all = 0, paged = 1 };

    CKtMiniblockPosCache() = default;
    CKtMiniblockPosCache(Kind kind, uint32_t blocks, uint32_t columns);

    // While the directory is read, block after block.
    void SetBlockStart(uint32_t block, uint32_t byteOffset);
    void SetPosition(uint32_t block, uint32_t column, uint32_t position);

    /// None when there is no such column. May move the stream.
    std::optional<uint32_t> GetPosition(CCompStream& stream, uint32_t block, uint32_t column);

    size_t GetResidentBytes() const { return positions_.size() * sizeof positions_[0]; }

private:
    static constexpr uint32_t kNone = 0xFFFFFFFF;
    static constexpr uint32_t kBlocksPerPage = 500;
    static constexpr uint32_t kColumnsPerPage = 10;

    struct Slot {
        uint32_t page = kNone;
        uint64_t lastUse = 0;
    };

    bool IsPaged() const { return !slots_.empty(); }
    uint32_t PageOf(uint32_t block, uint32_t column) const;
    uint32_t& Entry(size_t slot, uint32_t block, uint32_t column);
    /// The slot that holds a page; the number of slots when none does.
    size_t FindSlot(uint32_t page) const;
    size_t LoadPage(CCompStream& stream, uint32_t page);
    void ReadPage(CCompStream& stream, uint32_t page, size_t slot);

    uint32_t blocks_ = 0;
    uint32_t columns_ = 0;
    uint32_t pageBlocks_ = 0;          ///< blocks of one page
    uint32_t pageColumns_ = 0;         ///< columns of one page
    uint32_t pagesAcross_ = 0;         ///< pages that hold the columns of one block
    std::vector<uint32_t> positions_;  ///< slot after slot, block after block
    std::vector<Slot> slots_;          ///< empty while every page has its place
    std::vector<uint32_t> rowStarts_;  ///< the directory entry of the first block of each row of pages
    uint64_t clock_ = 0;
};

/// The blocks of a database file. For each block the directory holds its id, its count of records and the
/// position of each column.
class CKtBlockInfoI {
public:
    struct Tables {
        std::vector<GUID> blockIds;
        std::vector<uint32_t> recordCounts;
    };
    /// Reads the directory of a second-generation file. A file without one has no blocks.
    Tables Read(CCompStream& stream, const CKtTagAddressIm& tags, uint32_t columns,
                CKtMiniblockPosCache::Kind cacheKind);

    uint32_t GetBlockCount() const { return blocks_; }
    /// The byte at which a column of a block begins. May move the stream.
    std::optional<uint32_t> GetMiniblockPosition(CCompStream& stream, uint32_t block, uint32_t column) {
        return positions_.GetPosition(stream, block, column);
    }

private:
    uint32_t blocks_ = 0;
    CKtMiniblockPosCache positions_;
};
