/*
 * Finds a record through its block and remembers both, so that GetValue passes through GetRecord
 * and GetBlock only when another record is asked for. Blocks are loaded with the current list of
 * fields, so a newly listed field empties the cache. Using a block again does not renew its place
 * in the ring.
 */
#include "values/records/record_reader.h"

#include <algorithm>

#include "framework/object/error.h"

std::optional<uint32_t> CRouteDSTable::AddField(std::u16string_view name) {
    const std::optional<uint32_t> field = table_->FindField(name);
    if (!field) return std::nullopt;
    return AddField(*field);
}

uint32_t CRouteDSTable::AddField(uint32_t field) {
    const size_t known = fields_.size();
    const uint32_t position = AddOnce(fields_, field);
    if (position == known) Reset();
    return position;
}

bool CRouteDSTable::Open(uint32_t record) {
    if (recordId_ == record) return true;
    // Cleared first, so that a record that failed to open is looked up again next time.
    recordId_.reset();
    const std::optional<SRecordPlace> place = table_->CrackRecordID(record);
    record_ = place ? GetRecord(*place) : nullptr;
    if (!record_) return false;
    recordId_ = record;
    return true;
}

const CRDataType* CRouteDSTable::GetValue(uint32_t record, uint32_t position) {
    RequireFound(Open(record));
    return record_->GetValue(position);
}

CMyUnkPtr<XJ::CSTRecordI> CRouteDSTable::GetRecord(SRecordPlace place) {
    const CMyUnkPtr<CCommonDatabaseBlockI> block = GetBlock(place.block);
    CMyUnkPtr<XJ::CSTRecordI> record = block ? block->GetRecord(place.index) : nullptr;
    if (!record) blocks_.at(place.block) = {};  // the failure may pass
    return record;
}

CMyUnkPtr<CCommonDatabaseBlockI> CRouteDSTable::GetBlock(uint32_t number) {
    const auto [entry, isNew] = blocks_.try_emplace(number);
    if (isNew && numbers_.size() < mostBlocks_) {
        numbers_.push_back(number);
    } else if (isNew) {
        // With room for 3, block 8 after 5, 6 and 7 drops 5, and 9 then drops 6. `entry` stays
        // valid, since erasing invalidates only iterators to the erased element.
        blocks_.erase(std::exchange(numbers_[oldest_], number));
        oldest_ = (oldest_ + 1) % mostBlocks_;
    }
    if (!entry->second) entry->second = table_->GetBlock(number, fields_);
    return entry->second;
}

void CRouteDSTable::Reset() {
    blocks_.clear();
    numbers_.clear();
    oldest_ = 0;
    recordId_.reset();
    record_ = {};
}
