/*
 * Compiles the text of a formula into arithmetic that can run many times. One loop takes token
 * after token: the operator parser gets the first look, and what it leaves becomes an input or a
 * number. A token that is neither, or a formula that is incomplete at the end, gives none.
 */
#include "costs/formulas/formula.h"

#include <algorithm>

#include <unicode/uchar.h>
#include <unicode/utf16.h>

#include "framework/text/compare.h"

namespace {

/// An operator, a parenthesis, or all up to the next of these or a blank. Empty at the end of the text.
std::u16string_view TakeToken(std::u16string_view& rest) {
    rest.remove_prefix(std::min(rest.find_first_not_of(u" \t"), rest.size()));
    // An operator in front is found at 0 and raised to 1, so it forms its own token: "Length/2"
    // gives "Length", "/" and "2".
    const size_t end = std::max<size_t>(rest.find_first_of(u" \t+-*/()"), 1);
    const std::u16string_view token = rest.substr(0, end);
    rest.remove_prefix(token.size());
    return token;
}

bool IsName(std::u16string_view token) {
    for (size_t at = 0; at < token.size();) {
        const bool isFirst = at == 0;
        UChar32 character = 0;
        // Moves `at` past a whole character, even one of two units, so `isFirst` must be set
        // before it.
        U16_NEXT(token, at, token.size(), character);
        if (!(isFirst ? u_isalpha(character) : u_isalnum(character))) return false;
    }
    return true;
}

std::optional<double> ReadNumber(std::u16string_view token) {
    constexpr double kMaxDivisor = 1e15;  // further digits would not fit into a double
    double whole = 0.0;
    double fraction = 0.0;
    double divisor = 1.0;
    // Without a point this is npos, so all digits count as whole. A second point has no digit
    // value and is refused. For "2.5", whole is 2, fraction 5 and divisor 10.
    const size_t point = token.find(u'.');
    if (point == 0) return std::nullopt;
    for (size_t at = 0; at < token.size(); ++at) {
        if (at == point) continue;
        const int32_t digit = u_charDigitValue(token[at]);
        if (digit < 0) return std::nullopt;
        if (at < point) {
            whole = whole * 10 + digit;
        } else if (divisor < kMaxDivisor) {
            fraction = fraction * 10 + digit;
            divisor *= 10;
        }
    }
    return whole + fraction / divisor;
}

uint32_t UseName(std::vector<std::u16string>& names, std::u16string_view name) {
    // "Length" and "length" share one index, under the spelling that came first.
    const auto known =
        std::ranges::find_if(names, [&](const auto& each) { return StrEqualNoCase(each, name); });
    const auto index = static_cast<uint32_t>(known - names.begin());
    if (known == names.end()) names.emplace_back(name);
    return index;
}

}  // namespace

std::optional<SCompiledFormula> ParseFormula(std::u16string_view text) {
    SCompiledFormula formula;
    formulas::COperatorParser operators(formula.arithmetic);
    for (std::u16string_view token; !(token = TakeToken(text)).empty();) {
        if (operators.TakeOperator(token.front())) continue;
        operators.TakeOperand();
        if (IsName(token))
            formula.arithmetic.AddInput(UseName(formula.names, token));
        else if (const std::optional<double> number = ReadNumber(token))
            formula.arithmetic.AddNumber(*number);
        else
            return std::nullopt;
        if (formula.names.size() > SCompiledFormula::kMaxNames) return std::nullopt;
    }
    if (!operators.End() || formula.arithmetic.GivesNothing() || !formula.arithmetic.HasRoom())
        return std::nullopt;
    return formula;
}
