/*
 * Computes one function call of a record test from operand values that are already evaluated.
 * CallFunction first deals with the list tests, then checks the number of arguments, then tries
 * the plain functions of one double, and only after that turns to the functions that need code of
 * their own. Arguments reads an operand by its index and throws when the type does not fit. New
 * texts are moved into the caller's deque, because an operand value only views its text.
 */
#include "values/expressions/functions.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "framework/object/error.h"
#include "framework/text/letter_case.h"
#include "framework/text/number_text.h"
#include "framework/text/utf16.h"
#include "framework/util/truncate.h"
#include "values/expressions/comparison.h"

namespace expressions {

namespace {

/// Checks the types of arguments as they are read.
class Arguments {
public:
    // Indexes are not checked against the number of values, so that number has to be verified
    // before anything is read.
    explicit Arguments(std::span<const SOperandValue> values) : values_(values) {}

    std::u16string_view Text(size_t index) const { return OfType(index, ValueType::text).text; }
    int64_t Integer(size_t index) const { return OfType(index, ValueType::integer).integer; }
    const SOperandValue& Number(size_t index) const {
        // A truth or a date is no number here, although it is held in the same integer field.
        if (!values_[index].IsNumeric()) ThrowNotSupportedException();
        return values_[index];
    }

private:
    const SOperandValue& OfType(size_t index, ValueType type) const {
        // The type has to match exactly: a real is not cut to an integer, so mod of 7.5 and 2
        // throws.
        if (values_[index].type != type) ThrowNotSupportedException();
        return values_[index];
    }

    std::span<const SOperandValue> values_;
};

/// The part that begins at character `start`, counted from 1. 0 means the first character too, and a start
/// past the end the last one.
std::u16string_view Substring(std::u16string_view text, uint32_t start, uint32_t length) {
    // For "abc" and start 5, `first` is 3, two characters are dropped and "c" remains. An empty
    // text makes it 0, which drops nothing.
    const uint32_t first = std::min(start, CharCount(text));
    text.remove_prefix(CharsToUnits(text, first > 0 ? first - 1 : 0));
    return text.substr(0, CharsToUnits(text, length));
}

/// Applies `step` to a number whose last digit of interest stands before the decimal point.
template <class Step>
double AtDigit(double value, int32_t digits, Step step) {
    constexpr int32_t kMaxDigits = 308;  // of a double
    // The clamp keeps the power of ten finite and spares std::abs the smallest int32_t, which has
    // no positive counterpart. PowInt takes the exponent before the base.
    const double scale = PowInt(std::abs(std::clamp(digits, -kMaxDigits, kMaxDigits)), 10.0);
    // Rounding 2.125 to 2 digits goes through 212.5 and 213 to 2.13; rounding 1250 to -2 digits
    // goes through 12.5 and 13 to 1300.
    const double scaled = digits >= 0 ? value * scale : value / scale;
    // When the product overflows, the number comes back unchanged; so do NaN and infinity.
    if (!std::isfinite(scaled)) return value;
    return digits >= 0 ? step(scaled) / scale : step(scaled) * scale;
}

/// From 2^63 on the value keeps its bits as an unsigned number.
int64_t ToInteger(double whole) {
    // 2^63 itself thus comes out as the smallest int64_t.
    return whole < 0 ? TruncateTo<int64_t>(whole) : static_cast<int64_t>(TruncateTo<uint64_t>(whole));
}

int64_t Remainder(int64_t dividend, int64_t divisor) {
    // For other divisors the sign follows the dividend, so -7 and 3 give -1.
    return divisor == 0 || divisor == -1 ? 0 : dividend % divisor;  // the smallest % -1 traps
}

/// The list is searched from its end; what stands before the match is not looked at.
bool IsIn(const SOperandValue& value, std::span<const SOperandValue> list, bool caseSensitive) {
    if (list.empty()) ThrowNotSupportedException();
    return std::any_of(list.rbegin(), list.rend(), [&](const SOperandValue& element) {
        return CompareValues(Op::equal, value, element, caseSensitive);
    });
}

bool IsNotIn(const SOperandValue& value, std::span<const SOperandValue> list, bool caseSensitive) {
    if (list.empty()) ThrowNotSupportedException();
    // Every element counts: one that cannot be compared makes the test fail.
    return std::count_if(list.begin(), list.end(), [&](const SOperandValue& element) {
               return CompareValues(Op::equal, value, element, caseSensitive);
           }) == 0;
}

size_t ArgumentCount(Function function) {
    switch (function) {
        case Function::concat:
        case Function::mod:
        case Function::power:
        case Function::round:
        case Function::truncate: return 2;
        case Function::substring: return 3;
        // Functions that CallFunction does not know end here too: with one argument they pass the
        // count and throw in its last switch.
        default: return 1;
    }
}

using MathFunction = double (*)(double);

MathFunction FindMathFunction(Function function) {
    switch (function) {
        case Function::abs: return std::fabs;
        case Function::acos: return std::acos;
        case Function::asin: return std::asin;
        case Function::atan: return std::atan;
        case Function::cos: return std::cos;
        case Function::log: return std::log;
        case Function::log10: return std::log10;
        case Function::sin: return std::sin;
        case Function::tan: return std::tan;
        // Tells CallFunction to go on to its own switch.
        default: return nullptr;
    }
}

}  // namespace

SOperandValue CallFunction(const CToken& function, std::span<const SOperandValue> values, bool caseSensitive,
                           std::deque<std::u16string>& texts) {
    // A list may have any number of elements, so these tests are answered before the arguments are
    // counted. values[0] is what is tested; OperandCount adds it to the arguments in the
    // parentheses.
    if (function.TakesList()) {
        const auto isIn = function.function == Function::in ? IsIn : IsNotIn;
        return SOperandValue::Truth(isIn(values[0], values.subspan(1), caseSensitive));
    }
    if (values.size() != ArgumentCount(function.function)) ThrowNotSupportedException();
    const Arguments arguments(values);
    // These give a real even for an integer, so abs of -3 is 3.0. Outside its domain a function
    // gives NaN or infinity, as log of 0 does, and does not throw.
    if (const MathFunction calculate = FindMathFunction(function.function))
        return SOperandValue::Real(calculate(arguments.Number(0).AsDouble()));

    // A deque leaves its elements in place when one is appended, so the texts of earlier calls in
    // the same run stay valid. A vector could move them, and the view of a short text, which is
    // stored inside its string object, would dangle.
    const auto keep = [&](std::u16string text) {
        return SOperandValue::Text(texts.emplace_back(std::move(text)));
    };
    const auto atDigit = [&](MathFunction step) {
        // Read only for its check: AsInt32 alone would accept a real as the number of digits.
        arguments.Integer(1);
        return SOperandValue::Real(AtDigit(arguments.Number(0).AsDouble(), values[1].AsInt32(), step));
    };
    switch (function.function) {
        case Function::upper: return keep(UpperCase(arguments.Text(0)));
        case Function::lower: return keep(LowerCase(arguments.Text(0)));
        case Function::concat: return keep(std::u16string(arguments.Text(0)).append(arguments.Text(1)));
        case Function::charLength:
            return SOperandValue::Integer(static_cast<int64_t>(arguments.Text(0).size()));
        case Function::substring:
            // The result views a part of the argument's own text, so nothing is added to `texts`.
            // Start and length may be reals, which lose their decimals; negative ones from -1 down
            // throw.
            return SOperandValue::Text(
                Substring(arguments.Text(0), arguments.Number(1).AsUInt32(), arguments.Number(2).AsUInt32()));
        case Function::ceiling:
            return SOperandValue::Integer(ToInteger(std::ceil(arguments.Number(0).AsDouble())));
        case Function::floor:
            return SOperandValue::Integer(ToInteger(std::floor(arguments.Number(0).AsDouble())));
        case Function::sign: {
            const double value = arguments.Number(0).AsDouble();
            // -0.0 gives 0; NaN fails both tests and gives 1.
            return SOperandValue::Integer(value < 0 ? -1 : value == 0 ? 0 : 1);
        }
        case Function::mod:
            return SOperandValue::Integer(Remainder(arguments.Integer(0), arguments.Integer(1)));
        case Function::power:
            // The second argument is the exponent, which PowInt wants first: power of 2 and 10 is
            // 1024.
            return SOperandValue::Real(
                PowInt(static_cast<int32_t>(arguments.Integer(1)), arguments.Number(0).AsDouble()));
        case Function::round: return atDigit(RoundHalfAway);
        case Function::truncate: return atDigit(std::trunc);
        default: ThrowNotSupportedException();
    }
}

}  // namespace expressions
