#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "directions/network/record_reader.h"

/// A stretch of a street that belongs to a sign, as a table of signs lists it.
struct SSignpostRow {
    int32_t sign;
    int32_t sequence;
    uint32_t level;
    uint32_t street;
    // In fractions of the street's length as its record stores it. The sign points from one to the other.
    double from;
    double to;
};

/// Finds the rows of a table of signs: by its field indexes when it has them, else the table is read once.
class CSignRows {
public:
    /// Code -16 for a table that lacks one of the fields.
    explicit CSignRows(CMyUnkPtr<CCommonDatabaseI> table);

    bool IsIndexed() const { return streetIndex_ && signIndex_; }
    // In the order of the table. Code -16 for a row that cannot be read.
    std::vector<SSignpostRow> FindStreetRows(uint32_t street);
    std::vector<SSignpostRow> FindSignRows(int32_t sign);

private:
    SSignpostRow ReadRow(uint32_t record);
    std::vector<SSignpostRow> Lookup(CCommonDBFieldIndexI& index, const CRDataType& value);
    void ReadTable();

    CRouteDSTable records_;
    // Either both or none.
    CMyUnkPtr<CCommonDBFieldIndexI> streetIndex_{};
    CMyUnkPtr<CCommonDBFieldIndexI> signIndex_{};
    // Without indexes, once somebody asks.
    std::unordered_map<uint32_t, std::vector<SSignpostRow>> streets_{};
    std::unordered_map<int32_t, std::vector<SSignpostRow>> signs_{};
};
