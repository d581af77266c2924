#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "values/expressions/expression.h"
#include "values/expressions/value_set.h"
#include "values/types/value.h"

namespace XJ {
class CSTRecordI;
}

/// A condition on the fields of a table's records, written as an expression such as
/// `speed BETWEEN 30 AND $limit AND name LIKE 'Ma%'`. Prepared once, it is told where the fields stand in a
/// record, and then tests record after record.
class CRecTest : private expressions::CExpression {
public:
    using CExpression::ParameterSource;
    /// Tells at which position of a record a field stands, or nothing when there is no such field.
    using FieldResolver = std::function<std::optional<uint32_t>(std::u16string_view name)>;

    /// Case counts, or not, where texts are compared; in LIKE it always does. False for a second expression.
    bool Prepare(std::u16string_view text, bool caseSensitive, const ParameterSource& parameters = {});
    /// Asks for every field of the expression, in order of appearance. False when one is missing or when
    /// there is none to ask for; nothing can be tested then.
    bool ResolveFieldNames(const FieldResolver& positionOf);
    /// None when the record has not exactly the fields of the expression, or when the expression cannot work
    /// with their values.
    std::optional<bool> Test(XJ::CSTRecordI& record);

private:
    using CToken = expressions::CToken;
    using SOperandValue = expressions::SOperandValue;

    SOperandValue EvalCompare(const CToken& token, Operands operands) override;
    SOperandValue EvalFunction(const CToken& token, Operands operands) override;

    bool prepared_ = false;
    bool caseSensitive_ = true;
    std::vector<expressions::CValueSet> sets_;  ///< of the lists
    std::vector<uint32_t> positions_;           ///< of the fields; empty until they are resolved
};
