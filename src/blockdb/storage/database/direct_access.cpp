#include "blockdb/storage/database/direct_access.h"

#include "blockdb/storage/database/database.h"

std::optional<SRecordPlace> CKTIDCrackerI::Crack(uint32_t id) {
    const CRecordTable& records = database_.GetRecords();
    const uint32_t idsPerBlock = database_.GetGeneration().idsPerBlock;
    if (idsPerBlock == 0) return records.Find(id, lastBlock_);
    const SRecordPlace place{id / idsPerBlock, id % idsPerBlock};
    const bool exists =
        place.block < records.GetBlockCount() && place.index < records.GetRecordCount(place.block);
    return exists ? std::optional(place) : std::nullopt;
}

std::optional<uint32_t> CKTIDCrackerI::MakeId(SRecordPlace place) {
    const CRecordTable& records = database_.GetRecords();
    const uint32_t idsPerBlock = database_.GetGeneration().idsPerBlock;
    if (place.block >= records.GetBlockCount()) return std::nullopt;
    if (idsPerBlock == 0) return records.GetFirstRecord(place.block) + place.index;
    return place.block * idsPerBlock + place.index % idsPerBlock;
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

std::optional<SRecordPlace> CKTDirectAccessXI::FindRecord(uint32_t record) {
    return database_.GetRecords().Find(record, lastBlock_);
}

std::optional<uint32_t> CKTDirectAccessXI::RecordNumberToId(uint32_t record) {
    if (database_.GetGeneration().idsPerBlock == 0) return record;
    const std::optional<SRecordPlace> place = FindRecord(record);
    return place ? database_.GetIdCracker()->MakeId(*place) : std::nullopt;
}

std::optional<uint32_t> CKTDirectAccessXI::IdToRecordNumber(uint32_t id) {
    if (database_.GetGeneration().idsPerBlock == 0) return id;
    const std::optional<SRecordPlace> place = database_.GetIdCracker()->Crack(id);
    if (!place) return std::nullopt;
    return database_.GetRecords().GetFirstRecord(place->block) + place->index;
}
