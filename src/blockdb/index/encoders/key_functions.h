#pragma once

#include <deque>
#include <span>
#include <string>

#include "values/expressions/token.h"

/// Calls a function for formulas of index keys, except for those with several results. Texts that a function
/// makes are kept in `texts`. CNotSupportedException for arguments that do not fit and for functions that
/// only tests of records have.
expressions::SOperandValue CallKeyFunction(const expressions::CToken& function,
                                           std::span<const expressions::SOperandValue> arguments,
                                           std::deque<std::u16string>& texts);
