#pragma once

#include <vector>

#include "values/expressions/token.h"

namespace expressions {

/// How many operands a token takes off the stack.
size_t OperandCount(const CToken& token);

/// Puts the tokens of an expression into the order of evaluation, every operator after its operands. Empty
/// when they make no expression.
std::vector<CToken> ToProgram(std::vector<CToken> tokens);

}  // namespace expressions
