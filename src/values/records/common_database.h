#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "framework/object/counted.h"
#include "framework/util/connect_source.h"
#include "values/records/field_list.h"
#include "values/records/record.h"

// A table of a routing dataset, whatever stores it: fields, and blocks of records. All operations answer
// whether there is such a field, block or record; none throws.

/// Hears that the data of a table has changed.
class CCmnDBMsgI {
public:
    virtual void OnDataChanged() = 0;

protected:
    ~CCmnDBMsgI() = default;
};

/// The records of one block, each with the fields for which the block was asked.
class CCommonDatabaseBlockI {
public:
    virtual uint32_t GetRecordCount() const = 0;
    /// Empty past the last record.
    virtual CMyUnkPtr<XJ::CSTRecordI> GetRecord(uint32_t index) = 0;
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CCommonDatabaseBlockI() = default;
};

class CCommonDatabaseI {
public:
    /// Connects a sink that hears of changes; tables that never change ignore it.
    virtual void Advise(CConnectSink<CCmnDBMsgI>& sink) = 0;
    virtual uint32_t GetFieldCount() const = 0;
    virtual std::optional<CAttField> GetFieldInfo(uint32_t field) const = 0;
    /// One more than the highest block number. A table may have gaps.
    virtual uint32_t GetBlockCount() const = 0;
    virtual bool IsBlockValid(uint32_t block) const = 0;
    /// Empty when the block does not exist or cannot be read.
    virtual CMyUnkPtr<CCommonDatabaseBlockI> GetBlock(uint32_t block, std::span<const uint32_t> fields) = 0;
    /// Drops cached data; what was handed out stays valid.
    virtual void ReleaseCaches() = 0;
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CCommonDatabaseI() = default;
};
