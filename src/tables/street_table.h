#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "blockdb/index/indexes.h"
#include "blockdb/storage/database/block_set.h"
#include "projections/unit.h"
#include "values/formulas/formula_field.h"
#include "values/records/common_database.h"

namespace street_table {
struct SField;
struct SRequest;
}  // namespace street_table

/// A field of a table as a dataset describes it, see field_description.h.
struct SDerivedField {
    std::u16string name;
    CFormulaFieldI value;
};

/// What all tables over a street database have in common: the records are the database's own, and each field
/// is computed from the fields of the database. Users see shapes of double coordinates only.
class CCommonDbKTBaseImp : public CCommonDatabaseI {
public:
    std::u16string_view GetPath() const override { return GetDatabase().GetPath(); }
    uint32_t GetFieldCount() const override { return static_cast<uint32_t>(fields_.size()); }
    std::optional<CAttField> GetFieldInfo(uint32_t field) const override;

    uint32_t GetBlockCount() const override;
    bool IsBlockValid(uint32_t block) const override;
    CMyUnkPtr<CCommonDatabaseBlockI> GetBlock(uint32_t block, std::span<const uint32_t> fields) override;
    SBlockNumbers ReadNumbers(uint32_t block, uint32_t field) override;
    SBlockLines ReadLines(uint32_t block, uint32_t field) override;
    void ReleaseCaches() override;

    uint32_t GetRecordCount() const override;
    std::optional<uint32_t> MakeRecordID(SRecordPlace place) const override;
    std::optional<SRecordPlace> CrackRecordID(uint32_t id) const override;
    std::optional<uint32_t> PositionToRecordID(uint32_t position) const override;
    std::optional<uint32_t> RecordIDToPosition(uint32_t id) const override;
    std::optional<SRecordPlace> FindRecord(uint32_t position) const override;

    std::optional<SGeoExtent> GetFieldExtent(uint32_t field) const override;
    std::optional<SGeoExtent> GetBlockExtent(uint32_t block, uint32_t field) const override;
    std::optional<std::vector<uint32_t>> BrowseBlocksInRect(uint32_t field,
                                                            const SGeoExtent& rectangle) override;

protected:
    explicit CCommonDbKTBaseImp(CMyUnkPtr<CKTBlockSetI> blocks);
    ~CCommonDbKTBaseImp();

    void AddField(std::u16string_view name, CFormulaFieldI value);
    void AddFields(std::vector<SDerivedField> fields);
    CKTLLDatabaseXI& GetDatabase() const { return blocks_->GetDatabase(); }
    /// Where the shapes of a field lie in the database. None for a field without shapes.
    std::optional<CKTShapeInfo> GetShapeInfo(uint32_t field) const;
    /// The blocks that can hold shapes in a rectangle: all where no index tells. None for a field without
    /// shapes and a rectangle that is none.
    std::optional<CKTBrowsedBlocks> FindBlocks(uint32_t field, const SGeoExtent& rectangle) const;

    CMyUnkPtr<CKTBlockSetI> blocks_;

private:
    std::shared_ptr<const street_table::SRequest> FindOrMakeRequest(std::span<const uint32_t> fields);

    std::vector<std::shared_ptr<street_table::SField>> fields_;
    std::vector<std::shared_ptr<const street_table::SRequest>> requests_;  ///< the last ones, used again
};

/// A street database as a table with the fields that a dataset describes.
class CKTDB2CommonDBWrapExt : public CCommonDbKTBaseImp {
public:
    CKTDB2CommonDBWrapExt(CMyUnkPtr<CKTBlockSetI> blocks, std::vector<SDerivedField> fields);

protected:
    ~CKTDB2CommonDBWrapExt() = default;
};

/// A street database as a table with the database's own fields, in which records can be searched for. Fields
/// that a dataset describes may follow them.
class CKTDB2CommonDBWrap : public CCommonDbKTBaseImp {
public:
    explicit CKTDB2CommonDBWrap(CMyUnkPtr<CKTBlockSetI> blocks, std::vector<SDerivedField> described = {});

    CMyUnkPtr<CCommonRecordIDBrowserI> QueryRecords(const SRecordSearch& search) override;
    CMyUnkPtr<CCommonDBFieldIndexI> GetFieldIndex(uint32_t field) override;
    void ReleaseCaches() override;

protected:
    ~CKTDB2CommonDBWrap() = default;

private:
    const CKTIndexesI& GetIndexes();

    std::optional<CKTIndexesI> indexes_;  ///< read when they are first needed
};

/// The unit in which databases of the first generation store coordinates: so many make up one degree or mile.
double ComputeKTUnit(const SCSUnitInfo& unit);
/// Shows a field of a database in a table: unchanged, except that shapes get double coordinates.
CFormulaFieldI ShowField(const CAttField& field);
