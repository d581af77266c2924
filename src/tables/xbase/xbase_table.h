#pragma once

#include <string_view>

#include "framework/files/cached_file.h"
#include "tables/xbase/xbase_header.h"
#include "values/records/common_database.h"

/// An xBase table (".dbf"). Its records are read block by block, the deleted ones too. When one of
/// the requested values of a record cannot be read, the whole record cannot.
class CxBaseCommonDatabase : public CCommonDatabaseI {
public:
    /// Throws for a file that is malformed or has no records.
    explicit CxBaseCommonDatabase(CMyUnkPtr<CCachedFile> file);

    uint32_t GetFieldCount() const override { return static_cast<uint32_t>(fields_.size()); }
    std::optional<CAttField> GetFieldInfo(uint32_t field) const override;

    uint32_t GetBlockCount() const override { return (header_.recordCount - 1) / recordsPerBlock_ + 1; }
    bool IsBlockValid(uint32_t block) const override { return block < GetBlockCount(); }
    /// Also empty when no fields are asked for.
    CMyUnkPtr<CCommonDatabaseBlockI> GetBlock(uint32_t block, std::span<const uint32_t> fields) override;
    void ReleaseCaches() override { file_->WriteBack(); }

    uint32_t GetRecordCount() const override { return header_.recordCount; }
    std::optional<uint32_t> MakeRecordID(SRecordPlace place) const override {
        return place.block * recordsPerBlock_ + place.index;
    }
    std::optional<SRecordPlace> CrackRecordID(uint32_t id) const override {
        return SRecordPlace{id / recordsPerBlock_, id % recordsPerBlock_};
    }

    /// Searches by a condition only. Without one, it finds all records.
    CMyUnkPtr<CCommonRecordIDBrowserI> QueryRecords(const SRecordSearch& search) override;

protected:
    ~CxBaseCommonDatabase() = default;

private:
    class Block;

    std::vector<SRecordPlace> ListRecords() const;
    std::vector<SRecordPlace> FindRecords(std::u16string_view filter);

    CMyUnkPtr<CCachedFile> file_;
    SxBaseHeader header_;
    std::vector<CAttField> fields_;
    uint32_t recordsPerBlock_;
};
