/*
 * Converts between a record's number in the table, its block and index, and its object id. The
 * constructor turns the record counts of the blocks into running sums, and the lookups work on
 * these sums alone. Lookups by number also remember the block they found, so they change state
 * although they are const.
 */
#include "blockdb/storage/database/direct_access.h"

#include <algorithm>
#include <limits>

#include "framework/object/error.h"

CKTDirectAccessXI::CKTDirectAccessXI(std::span<const uint32_t> recordCounts, uint32_t idsPerBlock)
    : idsPerBlock_(idsPerBlock) {
    uint64_t total = 0;
    firstRecords_.reserve(recordCounts.size() + 1);
    for (const uint32_t count : recordCounts) {
        total += count;
        if (total > std::numeric_limits<uint32_t>::max()) ThrowNotSupportedException();
        // The vector already holds a 0, so counts of 3, 0 and 2 give 0, 3, 3, 5: one entry more
        // than there are blocks.
        firstRecords_.push_back(static_cast<uint32_t>(total));
    }
}

std::optional<SRecordPlace> CKTDirectAccessXI::FindRecord(uint32_t record) const {
    if (record >= GetRecordCount()) return std::nullopt;
    // Two reads suffice while records stay in one block. The test above keeps lastBlock_ + 1
    // within the vector even when there are no blocks.
    if (record < firstRecords_[lastBlock_] || record >= firstRecords_[lastBlock_ + 1]) {
        // The first sum beyond the record ends its block, which skips empty blocks: in 0, 3, 3, 5,
        // record 3 belongs to block 2.
        const auto after = std::ranges::upper_bound(firstRecords_, record);
        lastBlock_ = static_cast<uint32_t>(after - firstRecords_.begin() - 1);
    }
    return SRecordPlace{lastBlock_, record - firstRecords_[lastBlock_]};
}

std::optional<SRecordPlace> CKTDirectAccessXI::Crack(uint32_t id) const {
    if (idsPerBlock_ == 0) return FindRecord(id);
    const SRecordPlace place{id / idsPerBlock_, id % idsPerBlock_};
    // The block is tested first, because GetRecordCount indexes without a test. With 100 ids per
    // block, id 205 is index 5 of block 2.
    const bool exists = place.block < GetBlockCount() && place.index < GetRecordCount(place.block);
    return exists ? std::optional(place) : std::nullopt;
}

std::optional<uint32_t> CKTDirectAccessXI::RecordNumberToId(uint32_t record) const {
    if (idsPerBlock_ == 0) return record;
    const std::optional<SRecordPlace> place = FindRecord(record);
    return place ? MakeId(*place) : std::nullopt;
}

std::optional<uint32_t> CKTDirectAccessXI::IdToRecordNumber(uint32_t id) const {
    if (idsPerBlock_ == 0) return id;
    const std::optional<SRecordPlace> place = Crack(id);
    return place ? std::optional(firstRecords_[place->block] + place->index) : std::nullopt;
}

std::optional<uint32_t> CKTDirectAccessXI::MakeId(SRecordPlace place) const {
    if (place.block >= GetBlockCount()) return std::nullopt;
    if (idsPerBlock_ == 0) return firstRecords_[place.block] + place.index;
    return place.block * idsPerBlock_ + place.index % idsPerBlock_;
}
