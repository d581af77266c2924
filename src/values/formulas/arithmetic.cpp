#include "values/formulas/arithmetic.h"

namespace formulas {

void CArithmetic::AddOperator(char16_t unit) {
    if (givesNothing_) return;  // its sides may be missing
    if (steps_.back().op == 0)
        steps_.back().op = unit;
    else
        steps_.push_back({.op = unit, .source = Source::computed});
    --values_;
}

bool COperatorParser::TakeOperator(char16_t unit) {
    if (unit == u'(') {
        TakeTurn(true, true);
    } else if (unit == u')') {
        TakeTurn(false, false);
        AddOperators(1);
        if (waiting_.ends_with(u'(')) {
            waiting_.pop_back();
            return true;
        }
    } else if (const int precedence = Precedence(unit)) {
        TakeTurn(false, true);
        AddOperators(precedence);
    } else {
        return false;
    }
    waiting_ += unit;
    return true;
}

bool COperatorParser::End() {
    TakeTurn(false, false);
    AddOperators(1);
    return waiting_.empty();
}

void COperatorParser::TakeTurn(bool operandWasDue, bool operandIsDue) {
    if (operandIsDue_ != operandWasDue) arithmetic_.GiveNothing();
    operandIsDue_ = operandIsDue;
}

void COperatorParser::AddOperators(int leastPrecedence) {
    for (; !waiting_.empty() && Precedence(waiting_.back()) >= leastPrecedence; waiting_.pop_back())
        arithmetic_.AddOperator(waiting_.back());
}

}  // namespace formulas
