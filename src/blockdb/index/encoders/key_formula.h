#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "values/expressions/expression.h"
#include "values/types/value.h"

/// Computes the keys under which an index files the values of a field, by a formula such as
/// `StrToInt("$Input")`. Its one parameter is the value; formulas with several serve stored queries.
class CEncFormula : private expressions::CExpression {
public:
    using CExpression::ParameterSource;

    /// `field` is the one whose values the formula takes; none when it has parameters of its own.
    explicit CEncFormula(std::optional<uint32_t> field = {}) : field_(field) {}

    /// The formula of keys that are the values themselves. It needs no evaluation.
    static constexpr std::u16string_view kInput = uR"("$Input")";

    bool Parse(std::u16string_view text) { return CExpression::Parse(text, false); }
    using CExpression::GetText;
    /// Names that are no parameters. With any of them there are no keys: only a record has their values.
    std::vector<std::u16string> GetFieldNames() const;
    std::optional<uint32_t> GetFieldIndex() const { return field_; }

    /// Appends the keys of a value of the field: one, unless the formula gives several. False when it has
    /// none for this value.
    bool AddKeys(const CRDataType& value, std::vector<uint64_t>& keys);
    /// The keys for named parameters. None when one is refused or there are no keys.
    std::optional<std::vector<uint64_t>> CalcKeys(const ParameterSource& parameters);

private:
    using CToken = expressions::CToken;
    using SOperandValue = expressions::SOperandValue;

    SOperandValue EvalFunction(const CToken& token, Operands operands) override;

    bool AddResults(std::vector<uint64_t>& keys);

    std::optional<uint32_t> field_;
    std::vector<uint64_t> results_;  ///< those still to come of a function that has several
};
