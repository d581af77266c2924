#include "blockdb/storage/database/direct_access.h"

#include "blockdb/storage/database/database.h"

std::optional<SRecordPlace> CKTIDCrackerI::Crack(uint32_t id) {
    return database_.GetRecords().Find(id, lastBlock_);
}

std::optional<uint32_t> CKTIDCrackerI::MakeId(SRecordPlace place) {
    const CRecordTable& records = database_.GetRecords();
    if (place.block >= records.GetBlockCount()) return std::nullopt;
    return records.GetFirstRecord(place.block) + place.index;
}

uint32_t CKTDirectAccessXI::GetRecordCount() {
    return database_.GetRecords().GetRecordCount();
}

uint32_t CKTDirectAccessXI::GetBlockCount() {
    return database_.GetRecords().GetBlockCount();
}

std::optional<uint32_t> CKTDirectAccessXI::GetBlockRecordCount(uint32_t block) {
    if (!HasBlock(block)) return std::nullopt;
    return database_.GetRecords().GetRecordCount(block);
}
