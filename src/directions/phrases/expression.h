#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The phrases of directions are written in a small language:
//
//     {Turn right} ({ onto } NAME)                 texts, attributes, and groups that vanish with their
//     values #TurnWord #Distance.Start(LENGTH, {m}, 1)    tokens, perhaps with an origin and parameters
//     @Unit @@Sign @Names(NAME)                    other phrases, and tables that replace a value

/// A term of a phrase with the terms in it.
struct CLngExpressionTokenI {
    enum class Kind : uint8_t { text, variable, token, attribute, group, root, number };

    Kind kind = Kind::root;
    std::u16string text{};    ///< the words of a text; for other terms their name
    std::u16string origin{};  ///< of a token; empty without one
    bool isDoubleAt = false;  ///< a variable written with "@@"
    std::vector<CLngExpressionTokenI> parameters{};
};

struct SExpressionError {
    std::u16string message;
    std::u16string position;  ///< what follows from the wrong place on
};

/// Reads a phrase into a root with its terms. None when it is faulty; then `error` says why.
std::optional<CLngExpressionTokenI> ParseExpression(std::u16string_view text, SExpressionError& error);
