#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"
#include "platform/guid.h"

/// What a directory says of a block, besides the positions of its columns.
struct SBlockEntry {
    GUID id = kNoGuid;
    uint32_t recordCount = 0;
};

/// Where a file keeps the directory of its blocks, and in which form.
struct SDirectoryPlace {
    /// Reads an entry with the position of each column.
    using ReadEntry = SBlockEntry (*)(CCompStream& stream, std::span<uint32_t> positions);

    ReadEntry readEntry = nullptr;
    uint32_t start = 0;                    ///< 0: there are no blocks
    std::optional<uint32_t> blockCount{};  ///< none: the directory begins with it
};

/// Where the columns of every block begin. Positions are kept in pages of blocks by columns, of which only so
/// many stay in memory as the budget allows; the others are read again from the directory when they are asked
/// for.
class CKtMiniblockPosCache {
public:
    /// Positions that stay in memory for each way to keep them.
    enum class Kind : uint32_t { all = 0, paged = 1 };

    CKtMiniblockPosCache() = default;
    CKtMiniblockPosCache(Kind kind, uint32_t blocks, uint32_t columns, SDirectoryPlace::ReadEntry readEntry);

    /// Takes the entries of the directory, block after block, with the byte at which each begins.
    void Add(uint32_t block, uint32_t entryStart, std::span<const uint32_t> positions);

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
    /// Puts the positions that belong to a page into its slot.
    void Keep(size_t slot, uint32_t block, uint32_t firstColumn, std::span<const uint32_t> positions);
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
    SDirectoryPlace::ReadEntry readEntry_ = nullptr;
};

/// The blocks of a database file.
class CKtBlockInfoI {
public:
    struct Tables {
        std::vector<GUID> blockIds;
        std::vector<uint32_t> recordCounts;
    };
    Tables Read(CCompStream& stream, const SDirectoryPlace& place, uint32_t columns,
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
