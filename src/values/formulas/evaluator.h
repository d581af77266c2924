#pragma once

#include <cstdint>

#include "values/records/record.h"
#include "values/types/value.h"

namespace formulas {

/// The record that a formula runs on. Formulas number the fields that they read; `positions` tells where the
/// record has them.
struct SFormulaInput {
    XJ::CSTRecordI& record;
    const uint32_t* positions;

    const CRDataType* GetValue(uint32_t field) const { return record.GetValue(positions[field]); }
};

/// A part of a formula that is more than numbers, fields and arithmetic.
class CFormulaEvaluatorI {
public:
    virtual ~CFormulaEvaluatorI() = default;

    /// The value is one of the record's own or lies in `room`. Null when it cannot be computed.
    virtual const CRDataType* Evaluate(SFormulaInput input, CRDataType& room) = 0;
    /// Forgets what is remembered of other tables.
    virtual void Reset() {}
};

}  // namespace formulas
