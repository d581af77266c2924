/*
 * Parses a formula or condition into a program in which operands precede their operators, and runs
 * it on a stack. Parse fills the program and the tables of names and lists, to which tokens refer
 * by index. Names then get their values, which they keep between runs, so one program can serve
 * many records. Evaluate goes through the tokens: Step either pushes a value or replaces the
 * topmost operands with what Operate makes of them. Errors are thrown inside and stop at TryRun,
 * so callers see false or no result.
 */
#include "values/expressions/expression.h"

#include <algorithm>
#include <utility>

#include "framework/object/error.h"
#include "values/expressions/comparison.h"
#include "values/expressions/date_seconds.h"
#include "values/expressions/program.h"
#include "values/expressions/tokenizer.h"
#include "values/types/value.h"

namespace expressions {

namespace {

/// Sums, differences and products keep their low 64 bits.
int64_t Calculate(Op op, int64_t left, int64_t right) {
    // Unsigned sums wrap round by definition, while signed overflow would be undefined. The
    // largest int64_t plus 1 thus becomes the smallest.
    const auto a = static_cast<uint64_t>(left);
    const auto b = static_cast<uint64_t>(right);
    switch (op) {
        case Op::add: return static_cast<int64_t>(a + b);
        case Op::subtract: return static_cast<int64_t>(a - b);
        case Op::multiply: return static_cast<int64_t>(a * b);
        case Op::divide:
            // A division by zero gives 0, as it does for doubles. Other quotients are cut towards
            // zero: -7 / 2 is -3.
            if (right == 0) return 0;
            return right == -1 ? static_cast<int64_t>(0 - a) : left / right;  // the smallest / -1 traps
        case Op::bitOr: return left | right;
        case Op::bitAnd: return left & right;
        case Op::bitXor: return left ^ right;
        default: ThrowNotSupportedException();
    }
}

double Calculate(Op op, double left, double right) {
    switch (op) {
        case Op::add: return left + right;
        case Op::subtract: return left - right;
        case Op::multiply: return left * right;
        case Op::divide: return right == 0.0 ? 0.0 : left / right;
        default: ThrowNotSupportedException();
    }
}

bool IsTrue(const SOperandValue& operand) {
    // Numbers do not count as truth values, not even 0 and 1.
    if (operand.type != ValueType::truth) ThrowNotSupportedException();
    return operand.integer != 0;
}

bool AreConstantsOfOneType(std::span<const CToken> tokens) {
    return std::ranges::all_of(tokens, [&](const CToken& token) {
        return token.op == Op::constant && token.value.type == tokens.front().value.type;
    });
}

}  // namespace

bool CExpression::Parse(std::u16string_view text, bool allowComparisons) {
    // Whatever an earlier parse left is dropped first. The program is assigned last, so it stays
    // empty after a failure and a run then has no result.
    program_.clear();
    parameters_.clear();
    fields_.clear();
    lists_.clear();
    text_.clear();
    return TryRun([&] {
        std::optional<STokenList> list = Tokenize(text, allowComparisons);
        if (!list) return false;
        std::vector<CToken> program = ToProgram(std::move(list->tokens));
        if (program.empty()) return false;

        text_ = text;
        for (std::u16string& name : list->parameters)
            parameters_.push_back({.name = std::move(name)});
        for (std::u16string& name : list->fields)
            fields_.push_back({.name = std::move(name)});
        program_ = Condense(std::move(program));
        return true;
    });
}

// Settles while parsing what no field can change. The tokens 5 and negate become the single
// constant -5, and lists of constants move into lists_, so that a run does not push their values
// one by one.
std::vector<CToken> CExpression::Condense(std::vector<CToken> tokens) {
    std::vector<CToken> program;
    for (CToken& token : tokens) {
        // Looking at the last token relies on the program having an operand before every negation.
        if (token.op == Op::negate && program.back().op == Op::constant && program.back().value.IsNumeric()) {
            SOperandValue& number = program.back().value;
            number = CExpression::EvalUnary(token, Operands(&number, 1));
            continue;
        }
        // The list has to be taken out before its operator is added, while its values are still
        // the last tokens.
        if (token.TakesList()) TakeOutList(program, token);
        program.push_back(std::move(token));
    }
    return program;
}

// Replaces constant arguments by one token with the index of their list: x, 1, 2, 3 and an
// operator with 3 arguments become x, list 0 and the operator with 1. An argument such as 2 + 3
// ends in its operator token, so when the last n tokens are all constants, they are exactly the n
// arguments. Otherwise, or with mixed types, the program stays as it is.
void CExpression::TakeOutList(std::vector<CToken>& program, CToken& in) {
    const std::span<CToken> values = std::span(program).last(in.argumentCount);
    if (values.empty() || !AreConstantsOfOneType(values)) return;
    const auto position = static_cast<int64_t>(lists_.size());
    // The tokens are moved out before the program is cut, because the span looks into it.
    lists_.emplace_back(std::move_iterator(values.begin()), std::move_iterator(values.end()));
    program.resize(program.size() - values.size());
    program.push_back({.op = Op::list, .value = {.type = ValueType::list, .integer = position}});
    in.argumentCount = 1;
}

bool CExpression::SName::SetValue(const CRDataType& typed) {
    typed.Visit(Overloaded{
        [&](double number) { value = SOperandValue::Real(number); },
        [&](int32_t number) { value = SOperandValue::Integer(number); },
        [&](uint32_t number) { value = SOperandValue::Integer(number); },
        [&](const SFixedPoint& number) {
            // A quotient would be another number for some: FLOOR(x * 100) of 1.15 then gives 114.
            const double unit = 1.0 / static_cast<double>(PowerOfTen64(number.decimals));
            // Without decimals the number stays an exact integer. With two, the mantissa 115 is
            // multiplied by 0.01.
            value = number.decimals == 0 ? SOperandValue::Integer(number.mantissa)
                                         : SOperandValue::Real(static_cast<double>(number.mantissa) * unit);
        },
        [&](const CMyString& string) {
            // The text is kept beside the value, and Step joins the two when it pushes the
            // operand.
            text = string.View();
            value = {.type = ValueType::text};
        },
        [&](const SDate& date) { value = {.type = ValueType::date, .integer = DateSeconds(date)}; },
        [&](const SDateTime& time) {
            // Fractions of a second are dropped: 12:00:30.900 adds 43230 seconds to the day.
            value = {.type = ValueType::date,
                     .integer = DateSeconds(time.date) + time.hour * 3600 + time.minute * 60 +
                                time.milliseconds / 1000};
        },
        [&](const auto&) { value = {}; },
    });
    // Has to follow the visit, since each branch assigns the value as a whole and would overwrite
    // the flag.
    value.null = typed.IsNull();
    return value.type != ValueType::none;
}

bool CExpression::SetParameters(const ParameterSource& source) {
    // Stops at the first parameter without a usable value, and those after it keep their old ones.
    // An expression without parameters succeeds even if there is no source.
    return std::ranges::all_of(parameters_, [&](SName& name) {
        const std::optional<CRDataType> value = source ? source(name.name) : std::nullopt;
        return value && name.SetValue(*value);
    });
}

std::optional<int64_t> CExpression::Evaluate() {
    moreResults_ = false;
    return Result();
}

std::optional<int64_t> CExpression::EvaluateNext() {
    if (!moreResults_) return std::nullopt;
    return Result();
}

std::optional<int64_t> CExpression::Result() {
    const std::optional<SOperandValue> result = Run();
    if (!result) return std::nullopt;
    // A date, a text or a list gives no result here, even if the run itself succeeded.
    switch (result->type) {
        case ValueType::integer:
        case ValueType::truth:
        case ValueType::derived:
        case ValueType::real: return result->AsInt64();
        default: return std::nullopt;
    }
}

std::optional<SOperandValue> CExpression::Run() {
    // A run that threw midway may have left operands behind.
    stack_.clear();
    texts_.clear();
    const bool done = TryRun([&] {
        for (const CToken& token : program_)
            Step(token);
    });
    if (!done || stack_.empty()) return std::nullopt;
    return stack_.back();
}

// For 2 + 3 * 4 the tokens 2, 3, 4, multiply, add turn the stack from 2, 3, 4 into 2, 12 and then
// 14.
void CExpression::Step(const CToken& token) {
    const size_t count = OperandCount(token);
    // A function may have no operands and must still be computed, not pushed as a value.
    if (count > 0 || token.op == Op::function) {
        // The operands are a view into the stack, so the result is made before they are removed.
        const SOperandValue result = Operate(token, Operands(stack_).last(count));
        stack_.resize(stack_.size() - count);
        stack_.push_back(result);
        return;
    }
    const SName* name = token.op == Op::field       ? &fields_[token.name]
                        : token.op == Op::parameter ? &parameters_[token.name]
                                                    : nullptr;
    if (!name) return stack_.push_back(token.GetValue());
    SOperandValue& operand = stack_.emplace_back(name->value);
    if (operand.type == ValueType::text) operand.text = name->text;
    // Lets a later operator tell a field or parameter from a computed value. It points into the
    // program and so holds until the next Parse.
    operand.source = &token;
}

SOperandValue CExpression::Operate(const CToken& token, Operands operands) {
    switch (token.tokenClass) {
        case TokenClass::negation: return EvalNot(token, operands);
        case TokenClass::logical: return EvalLogical(token, operands);
        case TokenClass::unary: return EvalUnary(token, operands);
        case TokenClass::arithmetic: return EvalArithmetic(token, operands);
        case TokenClass::comparison: return EvalCompare(token, operands);
        default: return EvalFunction(token, operands);
    }
}

SOperandValue CExpression::EvalArithmetic(const CToken& token, Operands operands) {
    // The left side was pushed first, which matters for subtraction and division.
    const SOperandValue& left = operands[0];
    const SOperandValue& right = operands[1];
    if (!left.IsNumeric() || !right.IsNumeric()) ThrowNotSupportedException();
    // Two integers stay integers: 7 / 2 gives 3, but 7 / 2.0 gives 3.5. Bit operations work only
    // here, as the version for doubles throws for them.
    if (left.type == ValueType::integer && right.type == ValueType::integer)
        return SOperandValue::Integer(Calculate(token.op, left.integer, right.integer));
    return SOperandValue::Real(Calculate(token.op, left.AsDouble(), right.AsDouble()));
}

SOperandValue CExpression::EvalUnary(const CToken& token, Operands operands) {
    const SOperandValue& operand = operands[0];
    // Negation goes through Calculate so that it wraps: the smallest int64_t stays itself.
    if (operand.type == ValueType::integer)
        return SOperandValue::Integer(token.op == Op::complement
                                          ? ~operand.integer
                                          : Calculate(Op::subtract, int64_t{0}, operand.integer));
    if (operand.type != ValueType::real || token.op != Op::negate) ThrowNotSupportedException();
    return SOperandValue::Real(-operand.real);
}

SOperandValue CExpression::EvalLogical(const CToken& token, Operands operands) {
    // Both sides are already computed and both are checked, so a right side that is no truth value
    // throws even where the left one would decide.
    const bool left = IsTrue(operands[0]);
    const bool right = IsTrue(operands[1]);
    return SOperandValue::Truth(token.op == Op::logicalAnd ? left && right : left || right);
}

SOperandValue CExpression::EvalNot(const CToken&, Operands operands) {
    return SOperandValue::Truth(!IsTrue(operands[0]));
}

SOperandValue CExpression::EvalCompare(const CToken& token, Operands operands) {
    // Texts are compared with regard to case: 'a' = 'A' is false.
    if (token.op != Op::is)
        return SOperandValue::Truth(CompareValues(token.op, operands[0], operands[1], true));
    const auto isFrom = [](const SOperandValue& operand, Op first, Op second) {
        return operand.source && (operand.source->op == first || operand.source->op == second);
    };
    if (!isFrom(operands[0], Op::field, Op::parameter) || !isFrom(operands[1], Op::null, Op::notNull))
        ThrowNotSupportedException();
    return SOperandValue::Truth(false);
}

SOperandValue CExpression::EvalFunction(const CToken&, Operands) {
    return SOperandValue::Integer(0);
}

}  // namespace expressions
