#pragma once

#include <deque>
#include <span>
#include <string>

#include "values/expressions/token.h"

/// The functions for formulas of index keys, but for those with several results. Texts that a function makes
/// are kept in `texts`. Arguments that do not fit, and the functions for tests of records, throw
/// CNotSupportedException.
expressions::SOperandValue CallKeyFunction(const expressions::CToken& function,
                                           std::span<const expressions::SOperandValue> arguments,
                                           std::deque<std::u16string>& texts);
