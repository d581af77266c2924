#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "values/records/record.h"

/// The records of a database, by their place in a block, by their number in the whole table and by their
/// object id.
class CKTDirectAccessXI {
public:
    CKTDirectAccessXI() = default;
    /// `idsPerBlock` object ids are set aside for each block; with 0, the id of a record is its number.
    /// CNotSupportedException when there are more records than numbers.
    explicit CKTDirectAccessXI(std::span<const uint32_t> recordCounts, uint32_t idsPerBlock = 0);

    uint32_t GetBlockCount() const { return static_cast<uint32_t>(firstRecords_.size() - 1); }
    uint32_t GetRecordCount() const { return firstRecords_.back(); }
    /// The block must exist.
    uint32_t GetRecordCount(uint32_t block) const { return firstRecords_[block + 1] - firstRecords_[block]; }
    uint32_t GetFirstRecord(uint32_t block) const { return firstRecords_[block]; }

    // None when there is no such record. But where ids are numbers, one is answered for the other without a
    // test.
    std::optional<SRecordPlace> FindRecord(uint32_t record) const;
    std::optional<SRecordPlace> Crack(uint32_t id) const;
    std::optional<uint32_t> RecordNumberToId(uint32_t record) const;
    std::optional<uint32_t> IdToRecordNumber(uint32_t id) const;
    /// None when there is no such block; the index is not tested.
    std::optional<uint32_t> MakeId(SRecordPlace place) const;

private:
    std::vector<uint32_t> firstRecords_{0};  ///< of each block, and behind the last one the count of records
    uint32_t idsPerBlock_ = 0;
    mutable uint32_t lastBlock_ = 0;  ///< found last, as records are often looked up in their order
};
