/*
 * Hands out the blocks of an index search one by one and, when there is a test, cuts each down to
 * the records that pass it. The constructor ties the field names of the test to columns, and
 * ReadRecords makes record sets with those columns in the same order. Next and SkipTo share one
 * cursor, next_, and one record list.
 */
#include "blockdb/index/filtered_browser.h"

#include <algorithm>
#include <utility>

#include "blockdb/storage/database/block_set.h"
#include "framework/object/error.h"
#include "values/expressions/rec_test.h"

CKTFltrBlockIDBrowser::CKTFltrBlockIDBrowser(CKTBrowsedBlocks found) : found_(std::move(found)) {}

CKTFltrBlockIDBrowser::CKTFltrBlockIDBrowser(CKTBrowsedBlocks candidates, std::unique_ptr<CRecTest> test,
                                             CMyUnkPtr<CKTBlockSetI> blocks)
    : found_(std::move(candidates)), test_(std::move(test)), blocks_(std::move(blocks)) {
    const CCfHeaderI& header = blocks_->GetDatabase().GetHeader();
    const bool isResolved =
        test_->ResolveFieldNames([&](std::u16string_view name) -> std::optional<uint32_t> {
            const std::optional<uint32_t> field = header.FindField(name);
            if (!field) return std::nullopt;
            fields_.push_back(*field);
            // The test gets the place in fields_, not the field's number in the table, because the
            // record sets are made from fields_. If its names resolve to fields 7 and 2, it uses 0
            // and 1.
            return static_cast<uint32_t>(fields_.size() - 1);
        });
    if (!isResolved) ThrowPlainException();

    // A test that cannot be done, such as a comparison of a name with a number, mostly fails on the first
    // record already.
    if (found_.IsEmpty()) return;
    const CMyUnkPtr<CKTRecSetI> records = ReadRecords(found_[0].blockId);
    if (records->GetRecordCount() > 0) Passes(*records, 0);
}

CKTFltrBlockIDBrowser::CKTFltrBlockIDBrowser(CKTFltrBlockIDBrowser&&) noexcept = default;
CKTFltrBlockIDBrowser& CKTFltrBlockIDBrowser::operator=(CKTFltrBlockIDBrowser&&) noexcept = default;
CKTFltrBlockIDBrowser::~CKTFltrBlockIDBrowser() = default;

std::optional<CKTBrowsedBlock> CKTFltrBlockIDBrowser::Next() {
    if (next_ == found_.GetCount()) return std::nullopt;
    // The cursor moves on before the block is read, so after an exception the next call continues
    // with the following block.
    const CKTBrowsedBlock found = found_[next_++];
    if (!test_) return found;

    const CMyUnkPtr<CKTRecSetI> records = ReadRecords(found.blockId);
    records_.clear();
    const auto test = [&](uint32_t index) {
        if (Passes(*records, index)) records_.push_back(index);
    };
    if (found.isFull) {
        for (uint32_t index = 0; index < records->GetRecordCount(); ++index)
            test(index);
    } else {
        std::ranges::for_each(found.records, test);
    }
    // A tested block is not marked full even if all its records passed, so the list alone says
    // what is selected.
    return CKTBrowsedBlock{.blockId = found.blockId, .isFull = false, .records = records_};
}

std::optional<CKTBrowsedBlock> CKTFltrBlockIDBrowser::SkipTo(uint32_t block) {
    // With the cursor at 5 and the block found at 3, it stays at 5.
    next_ = std::max(next_, found_.Find(block));
    return Next();
}

CMyUnkPtr<CKTRecSetI> CKTFltrBlockIDBrowser::ReadRecords(uint32_t block) {
    return blocks_->GetBlock(block)->CreateRecordSet(fields_);
}

bool CKTFltrBlockIDBrowser::Passes(CKTRecSetI& records, uint32_t index) {
    const CMyUnkPtr<XJ::CSTRecordI> record = records.GetRecord(index);
    const std::optional<bool> passes = record ? test_->Test(*record) : std::nullopt;
    if (!passes) ThrowNotSupportedException();
    return *passes;
}
