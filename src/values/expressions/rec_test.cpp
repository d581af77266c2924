/*
 * Evaluates one condition against record after record. Prepare has to succeed first, then
 * ResolveFieldNames turns the field names into positions, and Test loads the values found there
 * and runs the program. EvalCompare and EvalFunction give the operators their meaning for records,
 * with nulls, LIKE, lists and case sensitivity. positions_ runs parallel to fields_, and sets_ to
 * lists_.
 */
#include "values/expressions/rec_test.h"

#include <algorithm>

#include "framework/object/error.h"
#include "values/expressions/comparison.h"
#include "values/expressions/functions.h"
#include "values/records/record.h"
#include "values/wildcards.h"

using namespace expressions;

namespace {

constexpr SWildcards kLikeWildcards{.run = u'%', .one = u'_', .wholeCharacters = true};

}  // namespace

bool CRecTest::Prepare(std::u16string_view text, bool caseSensitive, const ParameterSource& parameters) {
    if (prepared_ || !Parse(text) || !SetParameters(parameters)) return false;
    // A null parameter already stands for 0 or an empty text. With its mark cleared it is compared
    // as that value; otherwise the rule for nulls in EvalCompare would apply to it.
    for (SName& name : parameters_)
        name.value.null = false;  // only fields can be null
    caseSensitive_ = caseSensitive;
    // Kept in the order of lists_, because EvalFunction finds a set by the position of its list.
    for (const std::vector<CToken>& list : lists_)
        sets_.emplace_back(list, caseSensitive);
    return prepared_ = true;
}

bool CRecTest::ResolveFieldNames(const FieldResolver& positionOf) {
    // Cleared first and filled only at the end, so that after a failure Test gives no answer
    // instead of using old or partial positions.
    positions_.clear();
    if (!prepared_) return false;
    std::vector<uint32_t> positions;
    for (const SName& field : fields_) {
        const std::optional<uint32_t> position = positionOf(field.name);
        if (!position) return false;
        positions.push_back(*position);
    }
    positions_ = std::move(positions);
    // An expression without fields also gives false, and Test then has no answer for it.
    return !positions_.empty();
}

std::optional<bool> CRecTest::Test(XJ::CSTRecordI& record) {
    if (positions_.empty() || record.GetFieldCount() != positions_.size()) return std::nullopt;
    for (size_t i = 0; i < fields_.size(); ++i) {
        // One that expressions cannot work with only matters to what looks at it.
        const CRDataType* value = record.GetValue(positions_[i]);
        if (!value || !fields_[i].SetValue(*value)) fields_[i].value = {};
    }
    const std::optional<SOperandValue> result = Run();
    // A text or a date is no condition, and neither is a field alone.
    if (!result || result->source || !(result->IsNumeric() || result->type == ValueType::truth))
        return std::nullopt;
    // The decimals are dropped first, so a computed 0.5 counts as false and 1.5 as true.
    return result->AsInt64() != 0;
}

SOperandValue CRecTest::EvalCompare(const CToken& token, Operands operands) {
    const SOperandValue& left = operands[0];
    const SOperandValue& right = operands[1];
    const auto isUnknown = [](const SOperandValue& each) { return each.type == ValueType::none; };
    if (std::ranges::any_of(operands, isUnknown)) ThrowNotSupportedException();
    // Compares only the null marks, not the values, and has to come before the rule for nulls
    // below.
    if (token.op == Op::is) return SOperandValue::Truth(left.null == right.null);

    const bool anyNull = std::ranges::any_of(operands, &SOperandValue::null);
    const auto compare = [&](Op comparison, const SOperandValue& a, const SOperandValue& b) {
        if (a.type == ValueType::text && b.type == ValueType::text)
            return Satisfies(comparison, CompareTexts(a.text, b.text, caseSensitive_));
        return CompareValues(comparison, a, b, caseSensitive_);
    };
    // With a null, even "not equal" and NOT LIKE are false; only NOT BETWEEN is true.
    if (anyNull) return SOperandValue::Truth(token.op == Op::notBetween);
    if (operands.size() == 3) {
        // Both bounds are compared before either result counts. For 5 between 1 and 3 they give
        // true and false, so BETWEEN is false and NOT BETWEEN true.
        const bool notBelow = compare(Op::greaterOrEqual, left, right);
        const bool notAbove = compare(Op::lessOrEqual, left, operands[2]);
        return SOperandValue::Truth((notBelow && notAbove) == (token.op == Op::between));
    }
    if (token.op == Op::like || token.op == Op::notLike) {
        if (left.type != ValueType::text || right.type != ValueType::text) ThrowNotSupportedException();
        return SOperandValue::Truth(MatchWildcards(left.text, right.text, kLikeWildcards) ==
                                    (token.op == Op::like));
    }
    return SOperandValue::Truth(compare(token.op, left, right));
}

SOperandValue CRecTest::EvalFunction(const CToken& token, Operands operands) {
    // A list of constants arrives as one operand and is looked up in the set that Prepare made for
    // it. Other lists, such as the one in x IN (1, y), arrive as separate values and are compared
    // one by one in CallFunction.
    if (token.TakesList() && operands.back().type == ValueType::list) {
        const CValueSet& set = sets_[static_cast<size_t>(operands.back().integer)];
        return SOperandValue::Truth(set.Contains(operands.front()) == (token.function == Function::in));
    }
    return CallFunction(token, operands, caseSensitive_, texts_);
}
