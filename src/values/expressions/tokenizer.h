#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "values/expressions/token.h"

namespace expressions {

/// An expression cut into tokens. Every name is listed once, as first written and in order of appearance;
/// further mentions refer to it, whatever their letter case.
struct STokenList {
    std::vector<CToken> tokens;
    std::vector<std::u16string> parameters;  ///< names that begin with "$"
    std::vector<std::u16string> fields;
};

/// None when the text is no expression. The order of the tokens is checked, but not parentheses and
/// arguments. Without comparisons "=", "<>", "<=", ">=", "<" and ">" are refused.
std::optional<STokenList> Tokenize(std::u16string_view text, bool allowComparisons = true);

}  // namespace expressions
