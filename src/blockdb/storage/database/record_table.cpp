/*
 * Maps a record number that runs through all blocks to a block and a place in it, using running
 * sums of the blocks' record counts.
 */
#include "blockdb/storage/database/record_table.h"

#include <algorithm>
#include <limits>

#include "framework/object/error.h"

CRecordTable::CRecordTable(std::span<const uint32_t> recordCounts) {
    uint64_t total = 0;
    firstRecords_.reserve(recordCounts.size() + 1);
    for (const uint32_t count : recordCounts) {
        total += count;
        // The sum has 64 bits, so it is checked before it is narrowed.
        if (total > std::numeric_limits<uint32_t>::max()) ThrowNotSupportedException();
        firstRecords_.push_back(static_cast<uint32_t>(total));
    }
}

std::optional<SRecordPlace> CRecordTable::Find(uint32_t record, uint32_t& hint) const {
    if (record >= GetRecordCount()) return std::nullopt;
    const bool isHintRight =
        hint < GetBlockCount() && firstRecords_[hint] <= record && record < firstRecords_[hint + 1];
    if (!isHintRight) {
        // With counts 3, 0 and 2 the sums are 0, 3, 3, 5. For record 3 the first greater sum is at
        // index 3, so the block is 2 and the empty block 1 is skipped.
        const auto after = std::ranges::upper_bound(firstRecords_, record);
        hint = static_cast<uint32_t>(after - firstRecords_.begin() - 1);
    }
    return SRecordPlace{hint, record - firstRecords_[hint]};
}
