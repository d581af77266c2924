#pragma once

#include <cstdint>
#include <optional>

#include "blockdb/storage/database/record_table.h"

/// Makes object ids of the places of records and back. In files of the second generation an object's id is
/// the number of its record.
class CKTIDCrackerI {
public:
    explicit CKTIDCrackerI(const CRecordTable& records) : records_(records) {}

    std::optional<SRecordPlace> Crack(uint32_t id) const { return records_.Find(id, lastBlock_); }
    /// None when there is no such block; the index is not tested.
    std::optional<uint32_t> MakeId(SRecordPlace place) const {
        if (place.block >= records_.GetBlockCount()) return std::nullopt;
        return records_.GetFirstRecord(place.block) + place.index;
    }

private:
    const CRecordTable& records_;
    mutable uint32_t lastBlock_ = 0;
};

/// The counts of a database, and the way between object ids and record numbers.
class CKTDirectAccessXI {
public:
    explicit CKTDirectAccessXI(const CRecordTable& records) : records_(records) {}

    uint32_t GetRecordCount() const { return records_.GetRecordCount(); }
    uint32_t GetBlockCount() const { return records_.GetBlockCount(); }
    bool HasBlock(uint32_t block) const { return block < GetBlockCount(); }
    std::optional<uint32_t> GetBlockRecordCount(uint32_t block) const {
        if (!HasBlock(block)) return std::nullopt;
        return records_.GetRecordCount(block);
    }
    std::optional<uint32_t> RecordNumberToId(uint32_t record) const { return record; }
    std::optional<uint32_t> IdToRecordNumber(uint32_t id) const { return id; }

private:
    const CRecordTable& records_;
};
