#pragma once

#include <cstdint>
#include <vector>

#include "directions/network/street_rows.h"

/// A stretch of a street that belongs to a sign, as a table of signs lists it.
struct SSignpostRow {
    int32_t sign;
    int32_t sequence;
    SStreetStretch stretch;  ///< the sign points along it
};

/// The rows of a table of signs.
class CSignRows {
public:
    /// kXJMissing for a table that lacks one of the fields.
    explicit CSignRows(CMyUnkPtr<CCommonDatabaseI> table);

    /// Whether the table has indexes for all fields by which signs are found.
    bool IsIndexed() const { return isIndexed_; }
    // In the order of the table. kXJMissing for a row that cannot be read.
    std::vector<SSignpostRow> FindStreetRows(uint32_t street);
    std::vector<SSignpostRow> FindSignRows(int32_t sign);
    /// Releases what was read of the table.
    void Reset() { rows_.Reset(); }

private:
    std::vector<SSignpostRow> Find(uint32_t field, uint32_t value);

    CStreetRows rows_;
    bool isIndexed_;
};
