#pragma once

#include <cstdint>
#include <optional>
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

/// Finds the rows of a table of signs: by its field indexes when it has them, else by lists of all its rows.
class CSignRows {
public:
    /// Code -16 for a table that lacks one of the fields.
    explicit CSignRows(CMyUnkPtr<CCommonDatabaseI> table);

    bool IsIndexed() const { return isIndexed_; }
    // In the order of the table. Code -16 for a row that cannot be read.
    std::vector<SSignpostRow> FindStreetRows(uint32_t street);
    std::vector<SSignpostRow> FindSignRows(int32_t sign);
    /// Releases what was read of the table.
    void Reset();

private:
    /// Where rows are found by an integer that they have in a field.
    struct Finder {
        uint32_t field;
        CMyUnkPtr<CCommonDBFieldIndexI> index{};
        /// Without an index, once somebody asks.
        std::optional<std::unordered_map<int32_t, std::vector<SRecordPlace>>> rows{};
    };

    std::vector<SSignpostRow> Find(Finder& finder, int32_t value);
    SSignpostRow ReadRow(uint32_t record);

    CRouteDSTable records_;
    bool isIndexed_ = true;
    Finder streets_;
    Finder signs_;
};
