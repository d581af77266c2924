#pragma once

#include <cstdint>
#include <string>

#include "values/expressions/operand.h"

namespace expressions {

enum class Op : uint8_t {
    none,
    openParenthesis,
    closeParenthesis,
    comma,
    logicalOr,
    logicalAnd,
    logicalNot,
    equal,
    notEqual,
    lessOrEqual,
    greaterOrEqual,
    less,
    greater,
    like,
    notLike,
    between,
    notBetween,
    is,
    add,
    subtract,
    multiply,
    divide,
    bitOr,
    bitXor,
    bitAnd,
    complement,
    negate,
    null,
    notNull,
    constant,
    field,
    parameter,  ///< a name that begins with "$"
    function,
    list,  ///< in a program: the constants that IN looks through
};

/// These decide which tokens may stand next to each other.
enum class TokenClass : uint8_t {
    truth,  ///< TRUE and FALSE, which only logical operators combine
    operand,
    openParenthesis,
    closeParenthesis,
    comma,
    negation,
    logical,
    unary,
    arithmetic,
    comparison,
    end,
};

enum class Function : uint8_t {
    // Index keys.
    shiftLeft,
    shiftRight,
    minorBits,
    majorBits,
    strLeft,
    strRight,
    strMid,
    trimLeadSp,
    trimTailSp,
    trimAllSp,
    upper,
    lower,
    strToInt,
    charCode,
    fixSL,
    varSL,
    sndx,
    sndxFix,
    hash32,
    hash64,
    hashedSndx32,
    hashedSndx64,
    isEqualUncertain,
    house,
    houseRange,
    postalCode,
    combine,
    excludeSpaces,
    // Tests of records.
    in,
    notIn,
    charLength,
    concat,
    substring,
    abs,
    acos,
    asin,
    atan,
    ceiling,
    cos,
    floor,
    log,
    log10,
    mod,
    power,
    round,
    sign,
    sin,
    tan,
    truncate,
};

struct CToken {
    Op op = Op::none;
    TokenClass tokenClass = TokenClass::operand;
    uint8_t priority = 0;
    Function function{};         ///< of an Op::function
    uint32_t argumentCount = 0;  ///< of a function in a program; what IN tests is not counted
    uint32_t name = 0;           ///< of a field or parameter: its position among the names
    std::u16string text{};       ///< as written; a constant without its quotes and escapes
    SOperandValue value{};       ///< of a constant; the text of one stands in `text`

    /// Of a constant. It refers to this token.
    SOperandValue GetValue() const {
        SOperandValue complete = value;
        if (value.type == ValueType::text) complete.text = text;
        complete.source = this;
        return complete;
    }
    /// IN and NOT IN follow the operand that they test; other functions are operands themselves.
    bool TakesList() const {
        return op == Op::function && (function == Function::in || function == Function::notIn);
    }
};

}  // namespace expressions
