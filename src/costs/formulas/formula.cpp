#include "costs/formulas/formula.h"

#include <algorithm>
#include <array>
#include <utility>

#include <unicode/uchar.h>
#include <unicode/utf16.h>

#include "framework/text/compare.h"
#include "values/formulas/program.h"

namespace {

using Op = SCompiledFormula::Op;

constexpr char16_t kOpen = u'(';
constexpr char16_t kClose = u')';

/// 0 for whatever is no operator.
int Precedence(char16_t unit) {
    return unit == u'*' || unit == u'/' ? 2 : unit == u'+' || unit == u'-' ? 1 : 0;
}

Op GetOperator(char16_t unit) {
    return unit == u'+' ? Op::add : unit == u'-' ? Op::subtract : unit == u'*' ? Op::multiply : Op::divide;
}

/// An operator, a parenthesis, or all up to the next of these or a blank. Empty at the end of the text.
std::u16string_view TakeToken(std::u16string_view& rest) {
    rest.remove_prefix(std::min(rest.find_first_not_of(u" \t"), rest.size()));
    const size_t end = std::max<size_t>(rest.find_first_of(u" \t+-*/()"), 1);
    const std::u16string_view token = rest.substr(0, end);
    rest.remove_prefix(token.size());
    return token;
}

bool IsName(std::u16string_view token) {
    for (size_t at = 0; at < token.size();) {
        const bool isFirst = at == 0;
        UChar32 character = 0;
        U16_NEXT(token, at, token.size(), character);
        if (!(isFirst ? u_isalpha(character) : u_isalnum(character))) return false;
    }
    return true;
}

std::optional<double> ReadNumber(std::u16string_view token) {
    constexpr double kMostDivisor = 1e15;  // further digits would not fit into a double
    double whole = 0.0;
    double fraction = 0.0;
    double divisor = 1.0;
    const size_t point = token.find(u'.');
    if (point == 0) return std::nullopt;
    for (size_t at = 0; at < token.size(); ++at) {
        if (at == point) continue;
        const int32_t digit = u_charDigitValue(token[at]);
        if (digit < 0) return std::nullopt;
        if (at < point) {
            whole = whole * 10 + digit;
        } else if (divisor < kMostDivisor) {
            fraction = fraction * 10 + digit;
            divisor *= 10;
        }
    }
    return whole + fraction / divisor;
}

class CMathExpressionParser {
public:
    std::optional<SCompiledFormula> Parse(std::u16string_view text) {
        bool operandIsDue = true;
        for (std::u16string_view token; !(token = TakeToken(text)).empty();) {
            const char16_t unit = token.front();
            if (operandIsDue) {
                if (unit == kOpen)
                    operators_.push_back(unit);
                else if (AddOperand(token))
                    operandIsDue = false;
                else
                    return std::nullopt;
            } else if (const int precedence = Precedence(unit)) {
                AddOperators(precedence);
                operators_.push_back(unit);
                operandIsDue = true;
            } else {
                AddOperators(1);
                if (unit != kClose || operators_.empty()) return std::nullopt;
                operators_.pop_back();
            }
        }
        AddOperators(1);
        if (operandIsDue || !operators_.empty()) return std::nullopt;
        return std::move(formula_);
    }

private:
    bool AddOperand(std::u16string_view token) {
        if (IsName(token))
            formula_.steps.push_back({.op = Op::name, .name = UseName(token)});
        else if (const std::optional<double> number = ReadNumber(token))
            formula_.steps.push_back({.op = Op::number, .number = *number});
        else
            return false;
        return ++waiting_ <= SCompiledFormula::kMostWaiting &&
               formula_.names.size() <= SCompiledFormula::kMostNames;
    }

    uint32_t UseName(std::u16string_view name) {
        std::vector<std::u16string>& names = formula_.names;
        const auto known =
            std::ranges::find_if(names, [&](const auto& each) { return StrEqualNoCase(each, name); });
        const auto index = static_cast<uint32_t>(known - names.begin());
        if (known == names.end()) names.emplace_back(name);
        return index;
    }

    /// Those back to the last open parenthesis, as long as they bind at least so closely.
    void AddOperators(int leastPrecedence) {
        for (; !operators_.empty() && Precedence(operators_.back()) >= leastPrecedence;
             operators_.pop_back()) {
            formula_.steps.push_back({.op = GetOperator(operators_.back())});
            --waiting_;
        }
    }

    SCompiledFormula formula_;
    std::vector<char16_t> operators_;  // that wait for their right side, and open parentheses
    size_t waiting_ = 0;               // values put aside
};

}  // namespace

std::optional<SCompiledFormula> ParseFormula(std::u16string_view text) {
    return CMathExpressionParser().Parse(text);
}

double SCompiledFormula::Run(std::span<const double> values) const {
    std::array<double, kMostWaiting> waiting;
    double* next = waiting.data();
    double last = 0.0;
    for (const Step& step : steps) {
        switch (step.op) {
            case Op::number: *next++ = std::exchange(last, step.number); break;
            case Op::name: *next++ = std::exchange(last, values[step.name]); break;
            case Op::add: last = *--next + last; break;
            case Op::subtract: last = *--next - last; break;
            case Op::multiply: last = *--next * last; break;
            case Op::divide: last = formulas::Divide(*--next, last); break;
        }
    }
    return last;
}
