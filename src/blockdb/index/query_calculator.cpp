/*
 * Evaluates a condition with sets of blocks and records in place of truth values. The base class
 * parses the text and calls the Eval methods, which run while fields have no value. A comparison
 * or list test goes through Search to an index, and its hits are put into `hits_` by Keep; the
 * operand handed on carries only their position, from which Take fetches them for the next
 * operator. Hits that are not exact may hold too many records but must not lack one that matches,
 * and each step here has to preserve that.
 */
#include "blockdb/index/query_calculator.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "blockdb/index/indexes.h"
#include "blockdb/storage/database/database.h"
#include "framework/object/error.h"
#include "values/expressions/comparison.h"
#include "values/expressions/functions.h"

using namespace expressions;

namespace {

bool IsKnown(const SOperandValue& operand) {
    return operand.type != ValueType::none;
}

bool AreKnown(std::span<const SOperandValue> operands) {
    return std::ranges::all_of(operands, IsKnown);
}

/// How the field is compared, on whichever side it stands. "Not equal" is looked up as "equal".
std::optional<ClauseKind> ClauseOf(Op comparison, bool isFieldRight) {
    // With the field on the right the comparison is mirrored: 5 < field is looked up as field > 5.
    // Operators without a clause give none, and the caller then keeps all blocks.
    switch (comparison) {
        case Op::equal:
        case Op::notEqual: return ClauseKind::equal;
        case Op::less: return isFieldRight ? ClauseKind::greater : ClauseKind::less;
        case Op::greater: return isFieldRight ? ClauseKind::less : ClauseKind::greater;
        case Op::lessOrEqual: return isFieldRight ? ClauseKind::greaterOrEqual : ClauseKind::lessOrEqual;
        case Op::greaterOrEqual: return isFieldRight ? ClauseKind::lessOrEqual : ClauseKind::greaterOrEqual;
        default: return std::nullopt;
    }
}

/// Computed numbers such as 0.29 * 100 count as equal to a whole number, but differ from it a little. Indexes
/// know only the whole number.
double RoundIfEqual(const SOperandValue& number) {
    // 0.29 * 100 yields 28.999999999999996, which becomes 29 here, while 28.5 stays as it is.
    const SOperandValue whole = SOperandValue::Real(std::round(number.real));
    return CompareNumbers(number, whole) == 0 ? whole.real : number.real;
}

}  // namespace

CQueryCalculator::CQueryCalculator(CKTLLDatabaseXI& database, const CKTIndexesI& indexes, bool caseSensitive)
    : database_(database),
      indexes_(indexes),
      caseSensitive_(caseSensitive),
      allBlocks_(database.GetAllBlocks()) {}

std::optional<SIndexHits> CQueryCalculator::Run(std::u16string_view condition) {
    if (!Parse(condition)) return std::nullopt;
    for (const SName& field : fields_) {
        const std::optional<uint32_t> number = database_.GetHeader().FindField(field.name);
        if (!number) return std::nullopt;
        // Appended in the order of `fields_`, so that the position a field token carries also
        // finds its number here. A second run would append behind the old numbers.
        fieldNumbers_.push_back(*number);
    }
    const std::optional<SOperandValue> result = CExpression::Run();
    // A number or text as the final result is no condition. A result without a value is one that
    // could not be computed without a record, so Take makes all blocks candidates.
    const bool isCondition = result && (result->type == ValueType::derived || !IsKnown(*result));
    return isCondition ? std::optional(Take(*result)) : std::nullopt;
}

SOperandValue CQueryCalculator::EvalArithmetic(const CToken& token, Operands operands) {
    // One unknown operand makes the result unknown. For field * 2 > 10 the comparison then gets an
    // operand that is no plain field, and Search answers with all blocks.
    return AreKnown(operands) ? CExpression::EvalArithmetic(token, operands) : SOperandValue();
}

SOperandValue CQueryCalculator::EvalUnary(const CToken& token, Operands operands) {
    return AreKnown(operands) ? CExpression::EvalUnary(token, operands) : SOperandValue();
}

SOperandValue CQueryCalculator::EvalLogical(const CToken& token, Operands operands) {
    const SIndexHits left = Take(operands[0]);
    const SIndexHits right = Take(operands[1]);
    const auto combine = token.op == Op::logicalAnd ? Intersect : Unite;
    // One inexact side makes the result inexact, but the sets still combine: an exact set
    // intersected with all blocks keeps its size and merely needs the test.
    return Keep({.blocks = combine(left.blocks, right.blocks), .isExact = left.isExact && right.isExact});
}

SOperandValue CQueryCalculator::EvalNot(const CToken&, Operands operands) {
    return Keep(Negate(Take(operands[0])));
}

SOperandValue CQueryCalculator::EvalCompare(const CToken& token, Operands operands) {
    const SOperandValue& left = operands[0];
    const SOperandValue& right = operands[1];
    // Left to the test of records: comparisons with a third operand, `is`, and those with a null.
    if (operands.size() == 3 || token.op == Op::is || left.null || right.null) return Keep(Candidates());
    // Without a field the outcome is the same for each record, so it is computed once and selects
    // everything or nothing.
    if (AreKnown(operands)) return Keep(AllOrNone(CompareValues(token.op, left, right, caseSensitive_)));

    // At least one side is unknown here. If both are, as in a comparison of two fields, the right
    // one is passed as the constant, ToFieldValue finds no match for its type, and all blocks stay
    // candidates.
    const bool isFieldRight = IsKnown(left);
    const std::optional<ClauseKind> clause = ClauseOf(token.op, isFieldRight);
    if (!clause) return Keep(Candidates());
    SIndexHits hits = isFieldRight ? Search(right, *clause, Operands(&left, 1))
                                   : Search(left, *clause, Operands(&right, 1));
    // The index was asked for "equal", so "not equal" takes the complement, which Negate forms
    // only from exact hits.
    return Keep(token.op == Op::notEqual ? Negate(hits) : std::move(hits));
}

SOperandValue CQueryCalculator::EvalFunction(const CToken& token, Operands operands) {
    if (token.TakesList()) return EvalIn(token, operands);
    return AreKnown(operands) ? CallFunction(token, operands, caseSensitive_, texts_) : SOperandValue();
}

SOperandValue CQueryCalculator::EvalIn(const CToken& token, Operands operands) {
    // The first operand is the value looked for, the rest are what it is compared with: either the
    // items themselves or a single operand that refers to a list of constants in `lists_`.
    const Operands values = operands.subspan(1);
    if (values.empty()) ThrowNotSupportedException();
    if (values.front().type != ValueType::list) {
        // A list of several types would fail in the test of records, sooner or later.
        const auto differs = [&](const SOperandValue& value) {
            // Items whose value is unknown are passed over, as their type shows only with a
            // record. A list such as (1, 'a') is refused.
            return IsKnown(value) && IsKnown(values.front()) && value.type != values.front().type;
        };
        if (std::ranges::any_of(values, differs)) ThrowNotSupportedException();
        return Keep(Candidates());
    }
    std::vector<SOperandValue> constants;
    for (const CToken& constant : lists_[static_cast<size_t>(values.front().integer)])
        constants.push_back(constant.GetValue());
    SIndexHits hits = Search(operands.front(), ClauseKind::equal, constants);
    return Keep(token.function == Function::notIn ? Negate(hits) : std::move(hits));
}

SIndexHits CQueryCalculator::Search(const SOperandValue& field, ClauseKind clause, Operands constants) {
    // Only a bare field can be looked up; a computed operand has no index.
    if (!field.source || field.source->op != Op::field) return Candidates();
    const uint32_t number = fieldNumbers_[field.source->name];
    CKTIndexI* index = indexes_.FindFieldIndex(number);
    if (!index) return Candidates();
    std::vector<CRDataType> values;
    for (const SOperandValue& constant : constants) {
        std::optional<CRDataType> value = ToFieldValue(number, constant);
        // One constant that does not suit the field gives up the whole lookup. Leaving it out
        // would let the index call its hits exact for a shorter list than was asked.
        if (!value) return Candidates();
        values.push_back(std::move(*value));
    }
    std::optional<SIndexHits> hits = index->Evaluate(clause, values);
    return hits ? std::move(*hits) : Candidates();
}

std::optional<CRDataType> CQueryCalculator::ToFieldValue(uint32_t field,
                                                         const SOperandValue& constant) const {
    const CDFieldType& type = database_.GetHeader().GetFields()[field].format.type;
    // Some indexes tell letter cases apart, so they only serve comparisons that do, too.
    if (constant.type == ValueType::text && type.type == CDFieldType::String && caseSensitive_)
        return CMyString(constant.text);
    if (constant.type == ValueType::integer && type.IsNumber()) return SFixedPoint{constant.integer, 0};
    // Rounding applies only to the value sent to the index; the operand itself is unchanged.
    if (constant.type == ValueType::real && type.IsNumber()) return RoundIfEqual(constant);
    return std::nullopt;
}

SIndexHits CQueryCalculator::AllOrNone(bool all) const {
    return {.blocks = all ? allBlocks_ : CKTBrowsedBlocks(), .isExact = true};
}

SIndexHits CQueryCalculator::Negate(const SIndexHits& hits) const {
    // Inexact hits may include records that fail the condition. Their complement would lack just
    // those records, although they meet the negated one, so all blocks are taken instead.
    if (!hits.isExact) return Candidates();
    return {.blocks = Subtract(allBlocks_, hits.blocks, database_.GetRecords()), .isExact = true};
}

SOperandValue CQueryCalculator::Keep(SIndexHits hits) {
    hits_.push_back(std::move(hits));
    return {.type = ValueType::derived, .integer = static_cast<int64_t>(hits_.size() - 1)};
}

SIndexHits CQueryCalculator::Take(const SOperandValue& condition) {
    switch (condition.type) {
        // Moves the hits out, so each kept result can be taken only once.
        case ValueType::derived: return std::move(hits_[static_cast<size_t>(condition.integer)]);
        case ValueType::truth: return AllOrNone(condition.integer != 0);
        case ValueType::none: return Candidates();
        // A number or text where a condition is needed, as in field = 1 and 5, ends the query.
        default: ThrowNotSupportedException();
    }
}
