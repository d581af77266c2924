#include "blockdb/storage/database/block_directory.h"

#include <algorithm>

#include "framework/object/error.h"

CKtMiniblockPosCache::CKtMiniblockPosCache(Kind kind, uint32_t blocks, uint32_t columns,
                                           SDirectoryPlace::ReadEntry readEntry)
    : blocks_(blocks), columns_(columns), readEntry_(readEntry) {
    constexpr uint64_t kLowerBudget = 50 * 1024;
    constexpr uint64_t kUpperBudget = 500 * 1024;
    if (blocks == 0 || columns == 0) return;

    pageBlocks_ = kind == Kind::all ? blocks : std::min(blocks, kBlocksPerPage);
    pageColumns_ = kind == Kind::all ? columns : std::min(columns, kColumnsPerPage);
    pagesAcross_ = (columns - 1) / pageColumns_ + 1;
    const uint64_t pagesDown = (blocks - 1) / pageBlocks_ + 1;
    const uint64_t pages = pagesDown * pagesAcross_;
    const uint64_t pageBytes = sizeof(uint32_t) * pageBlocks_ * pageColumns_;

    const uint64_t most = std::min((kUpperBudget - 1) / pageBytes + 1, pages);
    const uint64_t least = std::max((kLowerBudget - 1) / pageBytes + 1, (pages - 1) / 10 + 1);
    const uint64_t resident = std::min(least, most);
    positions_.assign(AllocationSize(resident * pageBytes) / sizeof(uint32_t), kNone);
    if (resident == pages) return;
    slots_.resize(static_cast<size_t>(resident));
    rowStarts_.assign(static_cast<size_t>(pagesDown), kNone);
}

uint32_t CKtMiniblockPosCache::PageOf(uint32_t block, uint32_t column) const {
    return block / pageBlocks_ * pagesAcross_ + column / pageColumns_;
}

uint32_t& CKtMiniblockPosCache::Entry(size_t slot, uint32_t block, uint32_t column) {
    return positions_[(slot * pageBlocks_ + block % pageBlocks_) * pageColumns_ + column % pageColumns_];
}

size_t CKtMiniblockPosCache::FindSlot(uint32_t page) const {
    if (!IsPaged()) return page;
    return static_cast<size_t>(std::ranges::find(slots_, page, &Slot::page) - slots_.begin());
}

void CKtMiniblockPosCache::Add(uint32_t block, uint32_t entryStart, std::span<const uint32_t> positions) {
    if (IsPaged() && block % pageBlocks_ == 0) rowStarts_[block / pageBlocks_] = entryStart;
    for (uint32_t column = 0; column < columns_; column += pageColumns_) {
        const uint32_t page = PageOf(block, column);
        size_t slot = FindSlot(page);
        if (IsPaged() && slot == slots_.size()) {
            slot = FindSlot(kNone);
            if (slot == slots_.size()) continue;  // read again when it is asked for
            slots_[slot].page = page;
        }
        Keep(slot, block, column, positions);
    }
}

void CKtMiniblockPosCache::Keep(size_t slot, uint32_t block, uint32_t firstColumn,
                                std::span<const uint32_t> positions) {
    const uint32_t count = std::min(columns_ - firstColumn, pageColumns_);
    std::ranges::copy(positions.subspan(firstColumn, count), &Entry(slot, block, firstColumn));
}

std::optional<uint32_t> CKtMiniblockPosCache::GetPosition(CCompStream& stream, uint32_t block,
                                                          uint32_t column) {
    if (block >= blocks_ || column >= columns_) return std::nullopt;
    const uint32_t page = PageOf(block, column);
    size_t slot = FindSlot(page);
    if (IsPaged()) {
        if (slot == slots_.size() && !TryRun([&] { slot = LoadPage(stream, page); })) return std::nullopt;
        slots_[slot].lastUse = ++clock_;
    }
    const uint32_t position = Entry(slot, block, column);
    return position == kNone ? std::nullopt : std::optional(position);
}

size_t CKtMiniblockPosCache::LoadPage(CCompStream& stream, uint32_t page) {
    const auto oldest = std::ranges::min_element(slots_, {}, &Slot::lastUse);
    const auto slot = static_cast<size_t>(oldest - slots_.begin());
    *oldest = {};
    ReadPage(stream, page, slot);
    oldest->page = page;
    return slot;
}

void CKtMiniblockPosCache::ReadPage(CCompStream& stream, uint32_t page, size_t slot) {
    const uint32_t row = page / pagesAcross_;
    const uint32_t firstBlock = row * pageBlocks_;
    const uint32_t firstColumn = page % pagesAcross_ * pageColumns_;
    const uint32_t endBlock = std::min(blocks_ - firstBlock, pageBlocks_) + firstBlock;

    const auto begin = positions_.begin() + static_cast<ptrdiff_t>(slot * pageBlocks_ * pageColumns_);
    std::fill_n(begin, pageBlocks_ * pageColumns_, kNone);
    std::vector<uint32_t> positions(columns_);
    stream.Seek(rowStarts_[row]);
    for (uint32_t block = firstBlock; block < endBlock; ++block) {
        readEntry_(stream, positions);
        Keep(slot, block, firstColumn, positions);
    }
}

CKtBlockInfoI::Tables CKtBlockInfoI::Read(CCompStream& stream, const SDirectoryPlace& place, uint32_t columns,
                                          CKtMiniblockPosCache::Kind cacheKind) {
    const uint64_t leastEntryBytes = 4 + uint64_t{4} * columns;
    Tables tables;
    if (place.start == 0) return tables;
    stream.Seek(place.start);
    const uint32_t count = place.blockCount ? *place.blockCount : stream.ReadVarUInt(7);
    stream.ExpectItems(count, 8 * leastEntryBytes);
    positions_ = CKtMiniblockPosCache(cacheKind, count, columns, place.readEntry);
    tables.blockIds.reserve(count);
    tables.recordCounts.reserve(count);
    std::vector<uint32_t> positions(columns);
    for (uint32_t block = 0; block < count; ++block) {
        const auto entryStart = static_cast<uint32_t>(stream.GetBytePosition());
        const SBlockEntry entry = place.readEntry(stream, positions);
        positions_.Add(block, entryStart, positions);
        tables.blockIds.push_back(entry.id);
        tables.recordCounts.push_back(entry.recordCount);
    }
    blocks_ = count;
    return tables;
}
