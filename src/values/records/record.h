#pragma once

#include <cstdint>

#include "framework/object/counted.h"

class CRDataType;

/// A record by its block and its place in it.
struct SRecordPlace {
    uint32_t block = 0;
    uint32_t index = 0;

    friend bool operator==(const SRecordPlace&, const SRecordPlace&) = default;
    friend auto operator<=>(const SRecordPlace&, const SRecordPlace&) = default;
};

namespace XJ {

/// A record of a table, or what computes one, with the fields that its reader asked for.
class CSTRecordI {
public:
    virtual uint32_t GetFieldCount() const = 0;
    /// The value of the field at a position; null when there is none or it cannot be read. It belongs to the
    /// record and holds until the field is read again.
    virtual const CRDataType* GetValue(uint32_t position) = 0;
    /// Keeps the record alive, and with it the block it was read from.
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CSTRecordI() = default;
};

}  // namespace XJ
