/*
 * Checks the parsing and computing of formulas with fixed texts of known result, with texts that
 * must be refused, and with random formulas that are also computed a second way. ParseFormula
 * turns a text into an optional formula, and Run takes one number per name, in the order in which
 * the names first occur. RandomFormula builds a text and its value in the same recursion, so the
 * expected value never passes through the parser.
 */
#include "costs/formulas/formula.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <random>

#include <gtest/gtest.h>

#include "platform/utf8.h"

namespace {

constexpr double kLargest = std::numeric_limits<float>::max();
constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

TEST(WeightFormula, Compute) {
    struct Case {
        const char16_t* text;
        double value;  // with 1 for the first name, 2 for the second and so on
    };
    // The case of a name does not matter: in b - A + B both b are 1 and A is 2, so the result is 1
    // - 2 + 1 = 0. Negative numbers appear as (0-1), since a leading sign is refused.
    for (const Case& c : {
             Case{u"60", 60},
             {u"2.50", 2.5},
             {u"5.", 5},
             {u"0.1", 0.1},
             {u"10-4-3", 3},
             {u"10 - 4*2", 2},
             {u"(10-4)*2", 12},
             {u"16/4/2", 2},
             {u"16/(4/2)", 8},
             {u"2*(3+4)*(5-(1+1))", 42},
             {u"((a))", 1},
             {u"\ta +\tb", 3},
             {u"Length/Speed*60", 30},
             {u"b - A + B", 0},  // b is the first name
             {u"Größe2+1", 2},
             {u"1/0", kLargest},
             {u"(0-1)/0", -kLargest},
             {u"0/0", 0},
         }) {
        const std::optional<SCompiledFormula> formula = ParseFormula(c.text);
        ASSERT_TRUE(formula) << platform::ToUtf8(c.text);
        EXPECT_EQ(formula->Run(std::vector<double>{1, 2}), c.value) << platform::ToUtf8(c.text);
    }
    // NaN is not equal to zero, so it must come out of the division as NaN and not as the largest
    // number.
    EXPECT_TRUE(std::isnan(ParseFormula(u"1/a")->Run(std::vector{kNaN})));
}

TEST(WeightFormula, RefuseOtherTexts) {
    for (const char16_t* text :
         {u"",     u" \t", u"()",  u"(",   u")",    u"(a",   u"a)",    u"a)(b",    u"(a))+(b", u"-5",
          u"a*-b", u"a+",  u"+a",  u"a b", u"2 3",  u"a(b)", u"(a)b",  u"a++b",    u".5",      u"1.2.3",
          u"1e3",  u"2a",  u"a.b", u"a%b", u"a\nb", u"a<b",  u"\"a\"", u"FT_Time", u"1,5",     u"a+$b"})
        EXPECT_FALSE(ParseFormula(text)) << platform::ToUtf8(text);
}

TEST(WeightFormula, TakeAnyLengthButBoundWhatWaits) {
    std::u16string sum = u"1";
    std::u16string nested = u"1";
    std::u16string names = u"a";
    for (int i = 0; i < 100'000; ++i) {
        sum += u"+1";
        // Adds a, aa, aaa and so on up to 100 letters, which makes 100 different names; i = 0 only
        // repeats the first a.
        if (i < 100) names += u"+a" + std::u16string(static_cast<size_t>(i), u'a');
    }
    EXPECT_EQ(ParseFormula(sum)->Run({}), 100'001);
    EXPECT_FALSE(ParseFormula(names));
    const std::u16string parentheses(100'000, u'(');
    EXPECT_EQ(ParseFormula(parentheses + u"7" + std::u16string(100'000, u')'))->Run({}), 7);
    constexpr size_t kMaxDepth = formulas::CArithmetic::kMaxWaiting;
    // Each 1+( leaves an addition waiting for its right side, so the depth is the number of
    // waiting operations. Bare parentheses leave none, which is why 100,000 of them are accepted
    // above.
    for (size_t depth : {kMaxDepth, kMaxDepth + 1}) {
        std::u16string text;
        for (size_t i = 0; i < depth; ++i)
            text += u"1+(";
        text += u"1" + std::u16string(depth, u')');
        EXPECT_EQ(ParseFormula(text).has_value(), depth <= kMaxDepth);
    }
}

/// Writes a random formula and computes it on the way.
class RandomFormula {
public:
    explicit RandomFormula(uint32_t seed) : random_(seed) {}

    static constexpr double kValues[] = {0.0, 1.5, 7.0, -3.25};  // of the names
    static constexpr const char16_t* kNames[] = {u"zero", u"Length", u"Speed", u"x4"};

    struct Part {
        std::u16string text;
        double value = 0.0;
        int precedence = 3;
    };

    Part Write(int depth) {
        if (depth == 0 || random_() % 4 == 0) return WriteOperand();
        const char16_t sign = u"+-*/"[random_() % 4];
        const int precedence = sign == u'+' || sign == u'-' ? 1 : 2;
        const Part left = Write(depth - 1);
        const Part right = Write(depth - 1);
        // Operators of equal precedence group from the left, so the right side needs parentheses
        // at equal precedence too: 7 - (5 - 2) is 4, but 7 - 5 - 2 is 0.
        return {.text = Enclose(left, left.precedence < precedence) + sign +
                        Enclose(right, right.precedence <= precedence),
                .value = Compute(left.value, sign, right.value),
                .precedence = precedence};
    }

private:
    Part WriteOperand() {
        const uint32_t number = random_() % 8;
        if (number < 4) return {.text = kNames[number], .value = kValues[number]};
        // The values 4.25 to 7.25 are exact in binary, so text and value cannot differ by
        // rounding.
        return {.text = std::u16string(1, static_cast<char16_t>(u'0' + number)) + u".25",
                .value = number + 0.25};
    }
    std::u16string Enclose(const Part& part, bool isNeeded) {
        const std::u16string blanks(random_() % 3, u' ');
        return isNeeded || random_() % 8 == 0 ? u"(" + blanks + part.text + u")"
                                              : blanks + part.text + blanks;
    }
    static double Compute(double a, char16_t sign, double b) {
        if (sign == u'+') return a + b;
        if (sign == u'-') return a - b;
        if (sign == u'*') return a * b;
        // b == 0 also holds for -0.0, which 0 * -3.25 gives, so the sign of the result comes from
        // a alone.
        if (b == 0 && a == 0) return 0;
        return b == 0 ? std::copysign(kLargest, a) : a / b;
    }

    std::mt19937 random_;
};

TEST(WeightFormula, ComputeLikeAPlainTree) {
    for (uint32_t seed = 0; seed < 5000; ++seed) {
        const RandomFormula::Part expected = RandomFormula(seed).Write(6);
        const std::optional<SCompiledFormula> formula = ParseFormula(expected.text);
        ASSERT_TRUE(formula) << seed << ": " << platform::ToUtf8(expected.text);
        std::vector<double> values;
        // The search compares exact spelling, so it relies on formula->names keeping each name as
        // the text has it.
        for (const std::u16string& name : formula->names)
            values.push_back(RandomFormula::kValues[std::ranges::find(RandomFormula::kNames, name) -
                                                    RandomFormula::kNames]);
        const double value = formula->Run(values);
        EXPECT_TRUE(value == expected.value || (std::isnan(value) && std::isnan(expected.value)))
            << seed << ": " << platform::ToUtf8(expected.text) << " is " << value << ", not "
            << expected.value;
    }
}

}  // namespace
