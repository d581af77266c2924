#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "blockdb/storage/database/column_decoder.h"
#include "blockdb/storage/database/direct_access.h"
#include "framework/object/counted.h"
#include "framework/util/ref_count_cache.h"
#include "values/records/record.h"

class CKTBlockSetI;
class CKTRecSetI;

/// A block of records in use. While anybody holds it, or a record or shape of it, its columns stay decoded
/// and its database open.
class CKTBlockI {
public:
    CKTBlockI(CMyUnkPtr<CKTBlockSetI> set, std::shared_ptr<CBlockDecomp> columns, uint32_t number);
    ~CKTBlockI();

    virtual CMyUnknownI* GetUnknown() = 0;

    uint32_t GetRecordCount() const { return columns_->GetRecordCount(); }
    /// Records of the block with the listed fields. Empty when there is no such field.
    CMyUnkPtr<CKTRecSetI> CreateRecordSet(std::span<const uint32_t> fields);

    CBlockDecomp& GetColumns() { return *columns_; }
    const CCfHeaderI& GetHeader() const;
    std::optional<uint32_t> MakeRecordId(uint32_t index) const;

private:
    CMyUnkPtr<CKTBlockSetI> set_;
    std::shared_ptr<CBlockDecomp> columns_;
    uint32_t number_;
};

/// Hands out the records of a block. Records that nobody holds any more are used again.
class CKTRecSetI {
public:
    CKTRecSetI(CMyUnkPtr<CKTBlockI> block, std::span<const uint32_t> fields);
    ~CKTRecSetI();

    uint32_t GetRecordCount() const { return block_->GetRecordCount(); }
    /// Empty past the last record.
    CMyUnkPtr<XJ::CSTRecordI> GetRecord(uint32_t index);

private:
    class Record;

    static constexpr size_t kSpareRecords = 3;

    CMyUnkPtr<CKTBlockI> block_;
    std::shared_ptr<const std::vector<uint32_t>> fields_;
    CRefCountCache<Record> spare_{kSpareRecords};
};
