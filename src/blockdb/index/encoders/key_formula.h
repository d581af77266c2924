#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "values/expressions/expression.h"
#include "values/records/field_list.h"
#include "values/types/value.h"

namespace XJ {
class CSTRecordI;
}

/// Computes the keys under which an index files the values of a field, by a formula such as
/// `StrToInt("$Input")`. Its one parameter is the value; formulas with several serve stored queries. A
/// formula may also name fields, such as `HouseRange(FromLeft, ToLeft, FromRight, ToRight)`: then it makes
/// the keys of whole records.
class CEncFormula : private expressions::CExpression {
public:
    using CExpression::ParameterSource;
    /// Answers the number of a field of the table; none when there is no such field.
    using FieldResolver = std::function<std::optional<uint32_t>(std::u16string_view name)>;

    /// `field` is the one whose values the formula takes; none when it has parameters of its own.
    explicit CEncFormula(std::optional<uint32_t> field = {}) : field_(field) {}

    /// The formula of keys that are the values themselves. It needs no evaluation.
    static constexpr std::u16string_view kInput = uR"("$Input")";

    bool Parse(std::u16string_view text);
    using CExpression::GetText;
    std::optional<uint32_t> GetFieldIndex() const { return field_; }

    /// Appends the keys of a value of the field: one, unless the formula gives several. False when it has
    /// none for this value.
    bool AddKeys(const CRDataType& value, std::vector<uint64_t>& keys);
    /// The keys for named parameters. None when one is refused or there are no keys.
    std::optional<std::vector<uint64_t>> CalcKeys(const ParameterSource& parameters);

    // The keys of records, for formulas that name fields. The two functions above have no keys for these.

    /// Asks for the number of every field that the formula names. False when one is missing.
    bool ResolveFieldNames(const FieldResolver& numberOf);
    /// The numbers of these fields, in order of appearance.
    const std::vector<uint32_t>& GetFields() const { return fieldNumbers_; }
    /// Asks for the position of each of these fields in the records. False when one is missing.
    bool BindFields(const CID2Pos& positions);
    /// None when a value is refused or there are no keys, and as long as no fields are bound.
    std::optional<std::vector<uint64_t>> CalcRecordKeys(XJ::CSTRecordI& record,
                                                        const ParameterSource& parameters = {});

private:
    using CToken = expressions::CToken;
    using SOperandValue = expressions::SOperandValue;

    /// Divides whole numbers without a sign, as the keys in files were made.
    SOperandValue EvalArithmetic(const CToken& token, Operands operands) override;
    SOperandValue EvalFunction(const CToken& token, Operands operands) override;

    bool AddResults(std::vector<uint64_t>& keys);

    std::optional<uint32_t> field_;
    std::vector<uint32_t> fieldNumbers_;  ///< of the fields that the formula names
    std::vector<uint32_t> positions_;     ///< of the same in records; empty until they are bound
    std::vector<uint64_t> results_;       ///< what a function still has to give, the last result first
};
