#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "values/records/record.h"

/// The records of all blocks, numbered through.
class CRecordTable {
public:
    CRecordTable() = default;
    /// CNotSupportedException when there are more records than numbers.
    explicit CRecordTable(std::span<const uint32_t> recordCounts);

    uint32_t GetBlockCount() const { return static_cast<uint32_t>(firstRecords_.size() - 1); }
    uint32_t GetRecordCount() const { return firstRecords_.back(); }
    /// The block must exist.
    uint32_t GetRecordCount(uint32_t block) const { return firstRecords_[block + 1] - firstRecords_[block]; }
    uint32_t GetFirstRecord(uint32_t block) const { return firstRecords_[block]; }

    /// `hint` is the block found last; consecutive records cost one comparison each.
    std::optional<SRecordPlace> Find(uint32_t record, uint32_t& hint) const;

private:
    std::vector<uint32_t> firstRecords_{0};  ///< of each block, and behind the last one the count of records
};
