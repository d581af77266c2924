#pragma once

#include <cstdint>
#include <optional>

#include "blockdb/storage/database/record_table.h"

class CKTLLDatabaseXI;

// Both are parts of their database.

/// Makes object ids of the places of records and back. In files of the first generation an id is made of
/// block and place, in the second it is the number of the record.
class CKTIDCrackerI {
public:
    explicit CKTIDCrackerI(CKTLLDatabaseXI& database) : database_(database) {}

    /// None when there is no such record.
    std::optional<SRecordPlace> Crack(uint32_t id);
    /// None when there is no such block; the index is not tested.
    std::optional<uint32_t> MakeId(SRecordPlace place);

private:
    CKTLLDatabaseXI& database_;
    uint32_t lastBlock_ = 0;
};

/// The counts of a database, and the way between object ids and record numbers.
class CKTDirectAccessXI {
public:
    explicit CKTDirectAccessXI(CKTLLDatabaseXI& database) : database_(database) {}

    uint32_t GetRecordCount();
    uint32_t GetBlockCount();
    bool HasBlock(uint32_t block) { return block < GetBlockCount(); }
    std::optional<uint32_t> GetBlockRecordCount(uint32_t block);
    /// None when there is no such record.
    std::optional<SRecordPlace> FindRecord(uint32_t record);
    // The same. Where both are one number, it is not tested.
    std::optional<uint32_t> RecordNumberToId(uint32_t record);
    std::optional<uint32_t> IdToRecordNumber(uint32_t id);

private:
    CKTLLDatabaseXI& database_;
    uint32_t lastBlock_ = 0;
};
