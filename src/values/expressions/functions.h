#pragma once

#include <deque>
#include <span>
#include <string>

#include "values/expressions/token.h"

namespace expressions {

/// The functions for tests of records: texts, lists and mathematics. Nulls take part as 0 or an empty text.
/// Texts that a function makes are kept in `texts`. Arguments that do not fit, and the functions for index
/// keys, throw CNotSupportedException.
SOperandValue CallFunction(const CToken& function, std::span<const SOperandValue> arguments,
                           bool caseSensitive, std::deque<std::u16string>& texts);

}  // namespace expressions
