#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "values/records/common_database.h"
#include "values/types/value.h"

/// Reads fields of a table's records one by one, in any order. Records near each other cost little: the
/// blocks that were read last are kept.
class CRouteDSTable {
public:
    static constexpr size_t kUsualBlocks = 32;

    /// The records have the fields in this order.
    explicit CRouteDSTable(CMyUnkPtr<CCommonDatabaseI> table, std::vector<uint32_t> fields = {},
                           size_t mostBlocks = kUsualBlocks)
        : table_(std::move(table)), fields_(std::move(fields)), mostBlocks_(mostBlocks) {}

    CCommonDatabaseI& GetTable() const { return *table_; }
    /// Makes a field readable. Answers its position, none when the table has no such field.
    std::optional<uint32_t> AddField(std::u16string_view name);
    uint32_t AddField(uint32_t field);
    /// Whether a record can be read.
    bool Open(uint32_t record);
    /// The value that a record has in the field at a position. Null when there is none; valid until another
    /// record is opened. kXJMissing for a record that cannot be read.
    const CRDataType* GetValue(uint32_t record, uint32_t position);
    /// The record at a place of the table. Empty when it cannot be read.
    CMyUnkPtr<XJ::CSTRecordI> GetRecord(SRecordPlace place);
    /// Empty when it cannot be read.
    CMyUnkPtr<CCommonDatabaseBlockI> GetBlock(uint32_t number);

    void Reset();

private:
    CMyUnkPtr<CCommonDatabaseI> table_;
    std::vector<uint32_t> fields_;
    size_t mostBlocks_;
    std::unordered_map<uint32_t, CMyUnkPtr<CCommonDatabaseBlockI>> blocks_{};  ///< by their numbers
    std::vector<uint32_t> numbers_{};                                          ///< of these, in a ring
    size_t oldest_ = 0;
    std::optional<uint32_t> recordId_{};
    CMyUnkPtr<XJ::CSTRecordI> record_{};
};
