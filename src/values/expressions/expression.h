#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "values/expressions/token.h"

class CRDataType;

namespace expressions {

/// An expression, read once and evaluated as often as wanted. Alone it computes with numbers, texts, dates
/// and truths. Record tests, index queries and index keys derive from it: they supply the values of names and
/// the functions, and may give operators another meaning.
///
/// The operations that can be replaced get their operands in the order in which they are written and answer
/// the result; operands that they cannot work with end the evaluation by CNotSupportedException.
class CExpression {
public:
    /// Supplies the value of a name that begins with "$", or nothing to refuse it.
    using ParameterSource = std::function<std::optional<CRDataType>(std::u16string_view name)>;

    CExpression() = default;
    CExpression(const CExpression&) = delete;
    CExpression& operator=(const CExpression&) = delete;
    virtual ~CExpression() = default;

    /// A text that is no expression leaves nothing to evaluate.
    bool Parse(std::u16string_view text, bool allowComparisons = true);
    /// A number without its decimals, or a truth as 0 or 1. None when the evaluation fails or gives anything
    /// else.
    std::optional<int64_t> Evaluate();
    /// The further results of an expression that has several, one by one.
    std::optional<int64_t> EvaluateNext();

    const std::u16string& GetText() const { return text_; }

protected:
    using Operands = std::span<const SOperandValue>;

    /// A name of the expression with the value it stands for.
    struct SName {
        /// Takes over the value of a field or parameter; a null one counts as 0 or an empty text. False for
        /// what expressions cannot work with, such as shapes.
        bool SetValue(const CRDataType& typed);

        std::u16string name;
        SOperandValue value{};  ///< whose text, if it is one, stands in `text`
        std::u16string text{};
    };

    virtual SOperandValue EvalArithmetic(const CToken& token, Operands operands);
    virtual SOperandValue EvalUnary(const CToken& token, Operands operands);
    virtual SOperandValue EvalLogical(const CToken& token, Operands operands);
    virtual SOperandValue EvalNot(const CToken& token, Operands operands);
    /// "Between" has three operands. Here there are no records, so nothing "is" null.
    virtual SOperandValue EvalCompare(const CToken& token, Operands operands);
    /// IN gets what it tests, and then the values of its list or, when they are constants, the list as one
    /// operand. Here every function gives 0.
    virtual SOperandValue EvalFunction(const CToken& token, Operands operands);

    /// Takes over the values of all names that begin with "$". False when one is refused.
    bool SetParameters(const ParameterSource& source);
    /// The value that the program leaves; its texts live until the next run.
    std::optional<SOperandValue> Run();

    std::vector<SName> parameters_;
    std::vector<SName> fields_;
    std::vector<std::vector<CToken>> lists_;  ///< constants of one type each
    std::deque<std::u16string> texts_;        ///< what functions computed during this run
    bool moreResults_ = false;                ///< set by a function that has further results to give

private:
    /// Puts signs into the numbers that they stand before, and takes the lists out: they can be long, and a
    /// run has to meet each as a single operand.
    std::vector<CToken> Condense(std::vector<CToken> tokens);
    void TakeOutList(std::vector<CToken>& program, CToken& in);
    std::optional<int64_t> Result();
    void Step(const CToken& token);
    SOperandValue Operate(const CToken& token, Operands operands);

    std::u16string text_;
    std::vector<CToken> program_;  ///< operands before their operator
    std::vector<SOperandValue> stack_;
};

}  // namespace expressions
