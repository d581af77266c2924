/*
 * Answers reads from a vector filled once, at construction, so pointers from GetValue hold as long
 * as the record lives. GetUnknown is left to a derived class.
 */
#pragma once

#include <utility>
#include <vector>

#include "framework/object/counted.h"
#include "values/records/record.h"
#include "values/types/value.h"

/// A record that holds its values itself.
class CValueRecord : public XJ::CSTRecordI {
public:
    explicit CValueRecord(std::vector<CRDataType> values) : values_(std::move(values)) {}

    uint32_t GetFieldCount() const override { return static_cast<uint32_t>(values_.size()); }
    const CRDataType* GetValue(uint32_t position) override {
        return position < values_.size() ? &values_[position] : nullptr;
    }

protected:
    ~CValueRecord() = default;

private:
    std::vector<CRDataType> values_;
};
