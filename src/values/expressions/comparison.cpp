/*
 * Compares operands in two steps: first the values are put in an order, then Satisfies tells
 * whether the operator accepts that order. CompareValues chooses the ordering by the types of both
 * sides and refuses pairs that have none.
 */
#include "values/expressions/comparison.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "framework/object/error.h"
#include "framework/text/compare.h"

namespace expressions {

namespace {

std::partial_ordering CompareDoubles(double left, double right) {
    // The tolerance is relative, about 8.9e-16 of the larger magnitude, so 0.1 + 0.2 equals 0.3.
    constexpr double kTolerance = 4 * std::numeric_limits<double>::epsilon();
    const double largest = std::max(std::abs(left), std::abs(right));
    // An infinite operand would make the tolerance infinite too and equal any finite number, so it
    // is compared exactly. NaN fails this test and comes out unordered.
    if (std::isfinite(largest) && std::abs(left - right) <= largest * kTolerance)
        return std::partial_ordering::equivalent;
    return left <=> right;
}

}  // namespace

std::partial_ordering CompareNumbers(const SOperandValue& left, const SOperandValue& right) {
    if (left.type == ValueType::real || right.type == ValueType::real)
        return CompareDoubles(left.AsDouble(), right.AsDouble());
    return left.integer <=> right.integer;
}

std::partial_ordering CompareTexts(std::u16string_view left, std::u16string_view right, bool caseSensitive) {
    return (caseSensitive ? left.compare(right) : StrCmpNoCase(left, right)) <=> 0;
}

bool Satisfies(Op comparison, std::partial_ordering order) {
    switch (comparison) {
        case Op::equal: return order == 0;
        // This is the only comparison that an unordered result, as from NaN, satisfies.
        case Op::notEqual: return order != 0;
        case Op::less: return order < 0;
        case Op::lessOrEqual: return order <= 0;
        case Op::greater: return order > 0;
        case Op::greaterOrEqual: return order >= 0;
        default: ThrowNotSupportedException();
    }
}

bool CompareValues(Op comparison, const SOperandValue& left, const SOperandValue& right, bool caseSensitive) {
    // Comes before the demand for equal types, because an integer may be compared with a real
    // number.
    if (left.IsNumeric() && right.IsNumeric()) return Satisfies(comparison, CompareNumbers(left, right));
    if (left.type != right.type) ThrowNotSupportedException();
    if (left.type == ValueType::date) return Satisfies(comparison, left.integer <=> right.integer);
    const bool equality = comparison == Op::equal || comparison == Op::notEqual;
    if (left.type != ValueType::text || !equality) ThrowNotSupportedException();
    return Satisfies(comparison, CompareTexts(left.text, right.text, caseSensitive));
}

}  // namespace expressions
