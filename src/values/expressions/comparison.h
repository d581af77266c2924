#pragma once

#include <compare>
#include <string_view>

#include "values/expressions/token.h"

namespace expressions {

/// Whole numbers exactly; as soon as one has decimals, equal within a few units of the last place.
std::partial_ordering CompareNumbers(const SOperandValue& left, const SOperandValue& right);
std::partial_ordering CompareTexts(std::u16string_view left, std::u16string_view right, bool caseSensitive);

/// Whether an order is what "=", "<>", "<", "<=", ">" or ">=" asks for. Others throw CNotSupportedException.
bool Satisfies(Op comparison, std::partial_ordering order);

/// Compares two numbers, two dates or, for equality only, two texts. Everything else throws
/// CNotSupportedException.
bool CompareValues(Op comparison, const SOperandValue& left, const SOperandValue& right, bool caseSensitive);

}  // namespace expressions
