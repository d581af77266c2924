/*
 * Turns the tokens of an expression from their written order into the order of evaluation.
 * Operands go straight to the program, while operators wait in operators_ until a later operator
 * that binds no tighter, a comma, a closing parenthesis or the end sends them after their
 * operands. Each opening adds a Level, and expectOperand_ tells whether an operand or an operator
 * has to come next. Any refusal makes Build return an empty program. A builder serves one
 * expression, since nothing resets its state.
 */
#include "values/expressions/program.h"

#include <optional>
#include <utility>

namespace expressions {

namespace {

constexpr size_t kMaxDepth = 1000;  // of parentheses and calls
constexpr uint8_t kComparisonPriority = 6;

class ProgramBuilder {
public:
    std::vector<CToken> Build(std::vector<CToken> tokens) {
        for (size_t i = 0; i < tokens.size(); ++i) {
            const bool call = tokens[i].op == Op::function;
            if (!Take(tokens[i])) return {};
            i += call;  // the tokenizer has seen to its parenthesis
        }
        if (levels_.size() > 1 || !EndsLevel()) return {};
        if (!LeavesOneValue()) return {};
        return std::move(program_);
    }

private:
    /// The whole expression, or what stands within a pair of parentheses.
    struct Level {
        size_t start = 0;                 ///< of its part of the program
        uint32_t arguments = 0;           ///< of a call, as far as they have ended
        std::optional<CToken> between{};  ///< waits for the AND between its bounds
    };

    bool Take(CToken& token) {
        switch (token.tokenClass) {
            case TokenClass::openParenthesis: return Open(token);
            case TokenClass::closeParenthesis: return Close();
            case TokenClass::comma: return EndArgument();
            case TokenClass::truth: return TakeOperand(token);
            case TokenClass::operand: return token.op == Op::function ? Open(token) : TakeOperand(token);
            default: return TakeOperator(token);
        }
    }

    bool TakeOperand(CToken& token) {
        // Two operands in a row, as in "a b", are refused here.
        if (!std::exchange(expectOperand_, false)) return false;
        program_.push_back(std::move(token));
        return true;
    }

    bool Open(CToken& token) {
        // A parenthesis or an ordinary call stands where an operand is due, but IN stands after
        // the operand it tests, so the two flags have to differ. IN sends no waiting operator to
        // the program: NOT a IN (1) becomes a, 1, IN, NOT.
        if (expectOperand_ == token.TakesList() || levels_.size() > kMaxDepth) return false;
        operators_.push_back(std::move(token));
        levels_.push_back({.start = program_.size()});
        expectOperand_ = true;
        return true;
    }

    bool Close() {
        if (levels_.size() == 1) return false;
        // Only a call may be empty. "()" and "f(a,)" go on to EndsLevel, which refuses them
        // because an operand is still expected.
        const bool emptyCall = operators_.back().op == Op::function && levels_.back().arguments == 0 &&
                               program_.size() == levels_.back().start;
        if (!emptyCall && !EndsLevel()) return false;
        CToken opener = std::move(operators_.back());
        operators_.pop_back();
        if (opener.op == Op::function) {
            // One more than the commas. For IN this leaves out the tested value: x IN (1, 2, 3)
            // counts 3 arguments but takes 4 operands.
            opener.argumentCount = emptyCall ? 0 : levels_.back().arguments + 1;
            program_.push_back(std::move(opener));
        }
        levels_.pop_back();
        expectOperand_ = false;
        return true;
    }

    bool EndArgument() {
        // EndsLevel has to come first: it clears operators_ down to the opening, which then shows
        // whether the comma stands directly in a call.
        if (!EndsLevel() || levels_.size() == 1 || operators_.back().op != Op::function) return false;
        ++levels_.back().arguments;
        expectOperand_ = true;
        return true;
    }

    /// Whether the expression of the present level may end here; its last operators then go to the program.
    bool EndsLevel() {
        PopOperators(0);
        return !expectOperand_ && !levels_.back().between;
    }

    bool TakeOperator(CToken& token) {
        const bool unary = OperandCount(token) == 1;
        if (expectOperand_ != unary) return false;
        expectOperand_ = true;
        std::optional<CToken>& between = levels_.back().between;
        if (token.op == Op::between || token.op == Op::notBetween) {
            if (between) return false;
            PopOperators(kComparisonPriority);
            // Kept out of operators_ until its AND arrives, so a BETWEEN 1 AND 2 becomes a, 1, 2,
            // BETWEEN. The next AND on this level is an ordinary one again.
            between = std::move(token);
        } else if (between && token.op == Op::logicalAnd) {
            // This AND only separates the bounds.
            PopOperators(kComparisonPriority);
            operators_.push_back(*std::exchange(between, std::nullopt));
        } else {
            // A unary operator must not push out the one before it: in a * -b the * still lacks
            // its right operand. Among the others, equal priority goes out first, so 10 - 4 - 3 is
            // computed as (10 - 4) - 3.
            if (!unary) PopOperators(token.priority);
            operators_.push_back(std::move(token));
        }
        return true;
    }

    /// Down to an opening or to an operator that binds less.
    void PopOperators(uint8_t leastPriority) {
        while (!operators_.empty() && !IsOpening(operators_.back()) &&
               operators_.back().priority >= leastPriority) {
            program_.push_back(std::move(operators_.back()));
            operators_.pop_back();
        }
    }

    static bool IsOpening(const CToken& token) {
        // The parenthesis of a call is skipped in Build, so the function itself marks where its
        // level begins.
        return token.op == Op::openParenthesis || token.op == Op::function;
    }

    bool LeavesOneValue() const {
        size_t values = 0;
        for (const CToken& token : program_) {
            const size_t taken = OperandCount(token);
            if (values < taken) return false;
            // The unsigned difference may wrap, but the sum comes out right: BETWEEN meets 3
            // values, and 3 + 1 - 3 leaves 1.
            values += 1 - taken;
        }
        return values == 1;
    }

    std::vector<CToken> program_;
    std::vector<CToken> operators_;
    // Starts with the level of the whole expression. Close never removes it, so levels_.back() can
    // be used at any time.
    std::vector<Level> levels_{1};
    bool expectOperand_ = true;
};

}  // namespace

size_t OperandCount(const CToken& token) {
    switch (token.tokenClass) {
        case TokenClass::negation:
        case TokenClass::unary: return 1;
        case TokenClass::logical:
        case TokenClass::arithmetic: return 2;
        case TokenClass::comparison: return token.op == Op::between || token.op == Op::notBetween ? 3 : 2;
        default: return token.op == Op::function ? token.argumentCount + token.TakesList() : 0;
    }
}

std::vector<CToken> ToProgram(std::vector<CToken> tokens) {
    return ProgramBuilder().Build(std::move(tokens));
}

}  // namespace expressions
