#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// The arithmetic of all formulas: "+", "-", "*", "/" and parentheses. What stands between them is up to each
// language of formulas.

namespace formulas {

/// 0 for whatever is no operator.
constexpr int Precedence(char16_t unit) {
    return unit == u'*' || unit == u'/' ? 2 : unit == u'+' || unit == u'-' ? 1 : 0;
}

/// Steps that compute with numbers and inputs. They need neither the text of their formula nor memory.
class CArithmetic {
public:
    /// What a run can put aside at once, far above what any real formula needs.
    static constexpr size_t kMaxWaiting = 64;

    void AddNumber(double number) { Load({.source = Source::number, .number = number}); }
    void AddInput(uint32_t input) { Load({.source = Source::input, .input = input}); }
    /// Joins the two values computed last.
    void AddOperator(char16_t unit);
    /// For a formula with a fault: it gives nothing, whatever the inputs.
    void GiveNothing() { givesNothing_ = true; }

    bool GivesNothing() const { return givesNothing_; }
    bool IsInput() const { return steps_.size() == 1 && steps_.front().source == Source::input; }
    bool HasRoom() const { return mostWaiting_ <= kMaxWaiting; }

    /// `read` tells the value of an input. Where it has none, there is no result either. Only for arithmetic
    /// that gives something and has room.
    template <class Read>
    std::optional<double> Run(Read read) const;

private:
    enum class Source : uint8_t { number, input, computed };
    /// Joins a value to the one computed last or, without an operator, puts that aside and loads another.
    /// Most operators take their right side from where it stands; one that was computed is joined to the
    /// value put aside last.
    struct SStep {
        char16_t op = 0;
        Source source{};
        uint32_t input = 0;
        double number = 0.0;
    };

    void Load(SStep step) {
        steps_.push_back(step);
        mostWaiting_ = std::max(mostWaiting_, values_++);
    }
    /// By zero the largest number of single precision with the sign of a, and 0 for 0 / 0.
    static double Divide(double a, double b) {
        constexpr double kLargest = std::numeric_limits<float>::max();
        if (b != 0.0) return a / b;
        return a == 0.0 ? 0.0 : a < 0.0 ? -kLargest : kLargest;
    }

    std::vector<SStep> steps_;
    size_t values_ = 0;  ///< after the last step
    size_t mostWaiting_ = 0;
    bool givesNothing_ = false;
};

/// Adds the operators of a text to its arithmetic, those of one precedence from the left. Whoever reads the
/// text adds the operands. Where these and the operators do not take turns, the arithmetic gives nothing.
class COperatorParser {
public:
    explicit COperatorParser(CArithmetic& arithmetic) : arithmetic_(arithmetic) {}

    /// Takes an operator or a parenthesis. False for any other unit.
    bool TakeOperator(char16_t unit);
    void TakeOperand() { TakeTurn(true, false); }
    /// At the end of the text. False when its parentheses do not match.
    bool End();

    bool IsOperandDue() const { return operandIsDue_; }

private:
    void TakeTurn(bool operandWasDue, bool operandIsDue);
    void AddOperators(int leastPrecedence);

    CArithmetic& arithmetic_;
    std::u16string waiting_;  // operators without their right side, and parentheses without their partner
    bool operandIsDue_ = true;
};

template <class Read>
std::optional<double> CArithmetic::Run(Read read) const {
    std::array<double, kMaxWaiting> waiting;
    double* next = waiting.data();
    double result = 0.0;
    for (const SStep& step : steps_) {
        double value = step.number;
        if (step.source == Source::computed) {
            value = std::exchange(result, *--next);
        } else if (step.source == Source::input) {
            const std::optional<double> input = read(step.input);
            if (!input) return std::nullopt;
            value = *input;
        }
        switch (step.op) {
            case u'+': result += value; break;
            case u'-': result -= value; break;
            case u'*': result *= value; break;
            case u'/': result = Divide(result, value); break;
            default: *next++ = std::exchange(result, value);
        }
    }
    return result;
}

}  // namespace formulas
