/*
 * Checks the expression language at its three stages: the token list read from a text, the program
 * with operators behind their operands, and the whole number that running it gives. Program and
 * Evaluate reduce a text to something that compares with ==, so most tests are tables of a text
 * beside its outcome. An empty program or an empty optional stands for refusal. The later tests
 * run one expression object through several calls, where the order of Parse, Evaluate and
 * EvaluateNext matters, and the last one checks the calendar arithmetic below date constants.
 */
#include "values/expressions/expression.h"

#include <gtest/gtest.h>

#include "platform/utf8.h"
#include "values/expressions/date_seconds.h"
#include "values/expressions/program.h"
#include "values/expressions/tokenizer.h"

using namespace expressions;

namespace {

/// The program of an expression: names and constants as written, operators after their operands, functions
/// with the number of their arguments.
std::string Program(std::u16string_view text) {
    // A text refused here and one refused by ToProgram both end as an empty string, so the cases
    // below do not tell which stage objected.
    std::optional<STokenList> list = Tokenize(text);
    if (!list) return {};
    std::string words;
    for (const CToken& token : ToProgram(std::move(list->tokens))) {
        if (!words.empty()) words += ' ';
        // A negation has the same sign as a subtraction, so it gets a 0 in front: -a * b becomes
        // "a 0- b *".
        if (token.op == Op::negate) words += '0';
        // The token's own text does not tell whether NOT stood before it, so the mark is added
        // here: a NOT IN (1, 2) becomes "a 1 2 !IN/2".
        if (token.op == Op::notLike || token.op == Op::notBetween || token.op == Op::notNull ||
            (token.op == Op::function && token.function == Function::notIn))
            words += '!';
        words += platform::ToUtf8(token.text);
        if (token.op == Op::function) words += '/' + std::to_string(token.argumentCount);
    }
    return words;
}

// The result of Parse is ignored because a refused text evaluates to nullopt too. A case that
// expects nullopt thus covers both refusal and a run without a whole-number result.
std::optional<int64_t> Evaluate(std::u16string_view text) {
    CExpression expression;
    expression.Parse(text);
    return expression.Evaluate();
}

}  // namespace

TEST(Tokenizer, ListsEachNameOnceAsFirstWritten) {
    const auto list = Tokenize(u"Speed > $limit AND speed < 20 OR \"order\" = $LIMIT");
    ASSERT_TRUE(list);
    EXPECT_EQ(list->fields, (std::vector<std::u16string>{u"Speed", u"order"}));
    EXPECT_EQ(list->parameters, (std::vector<std::u16string>{u"$limit"}));
    // Token 4 is the second, lower-case speed, after Speed, >, $limit and AND. It takes the first
    // spelling, and its name 0 is the place of Speed in the fields.
    EXPECT_EQ(list->tokens[4].text, u"Speed");
    EXPECT_EQ(list->tokens[4].name, 0u);
}

TEST(Tokenizer, ReadsTextsAndQuotedNames) {
    struct Case {
        std::u16string_view written, read;
    };
    // A doubled quote and a backslash before a quote both give one quote, and two backslashes give
    // one. A backslash before another character stays, as in temp\x, and so does one before the
    // quote that ends the text: without that exception 'Main\' would never be closed.
    for (const auto& [written, read] : {
             Case{u"'it''s'", u"it's"},
             Case{uR"('it\'s')", u"it's"},
             Case{uR"('C:\\temp\x')", uR"(C:\temp\x)"},
             Case{u"''", u""},
             Case{uR"('Main\')", uR"(Main\)"},
             Case{uR"("a \"b\" c")", u"a \"b\" c"},
         }) {
        const auto list = Tokenize(written);
        ASSERT_TRUE(list) << platform::ToUtf8(written);
        EXPECT_EQ(list->tokens.at(0).text, read) << platform::ToUtf8(written);
    }
}

TEST(Tokenizer, RefusesWhatIsNoExpression) {
    // 18446744073709551616 is 2^64, one more than an unsigned 64-bit number can hold.
    for (std::u16string_view text : {u"'open", u"\"open", u"'", u"a # b", u"x = TRUE", u"ABS x", u"- AND",
                                     u"18446744073709551616", u"HouseRange(1,2,3,4) + Combine(1,2)"})
        EXPECT_FALSE(Tokenize(text)) << platform::ToUtf8(text);
    // A 1 with 400 zeros exceeds the range of a double, which ends near 1.8e308.
    EXPECT_FALSE(Tokenize(u"1" + std::u16string(400, u'0') + u".0"));
    EXPECT_FALSE(Tokenize(u"a = 1", false));
    EXPECT_TRUE(Tokenize(u"x AND TRUE"));
    EXPECT_TRUE(Tokenize(u"  "));
}

TEST(Program, PutsOperatorsAfterTheirOperands) {
    struct Case {
        std::u16string_view text;
        std::string_view program;
    };
    // Operators of equal rank group from the left, and parentheses show only in the order of the
    // words. In a + b * c | d the | binds first, then *, then +. The first AND after a BETWEEN
    // separates its bounds, even where an inner BETWEEN inside a function has an AND of its own.
    for (const auto& [text, program] : {
             Case{u"a - b - c", "a b - c -"},
             Case{u"(a + b) - c", "a b + c -"},
             Case{u"-a * b", "a 0- b *"},
             Case{u"a * -b", "a b 0- *"},
             Case{u"a + b * c | d", "a b c d | * +"},
             Case{u"not a = b and c > d", "a b = not c d > and"},
             Case{u"p AND x BETWEEN 1 AND 5", "p x 1 5 between and"},
             Case{u"x not between a + 1 and b", "x a 1 + b !between"},
             Case{u"x BETWEEN ABS(y BETWEEN 1 AND 2) AND 3", "x y 1 2 between ABS/1 3 between"},
             Case{u"a NOT LIKE 'x%'", "a x% !like"},
             Case{u"a IS NOT NULL", "a !NULL is"},
             Case{u"a NOT IN (1, 2)", "a 1 2 !IN/2"},
             Case{u"CONCAT(ABS(x), 1)", "x ABS/1 1 CONCAT/2"},
             Case{u"CONCAT(1, ABS())", "1 ABS/0 CONCAT/2"},
             Case{u"isValid", ""},
             Case{u"IsEqualUncertain(a, 'b', 700)", "a b 700 IsEqualUncertain/3"},
         })
        EXPECT_EQ(Program(text), program) << platform::ToUtf8(text);
}

TEST(Program, RefusesWhatCannotRun) {
    for (std::u16string_view text :
         {u"", u"()", u"(a", u"a)", u"a b", u", a", u"(a, b)", u"ABS(a, )", u"ABS", u"x BETWEEN 1", u"a IN 1",
          u"IN (1)", u"(x BETWEEN 1) AND 5", u"order = 1", u"date '1899-12-31'", u"a +"})
        EXPECT_EQ(Program(text), "") << platform::ToUtf8(text);

    const auto nested = [](size_t depth) {
        std::u16string text(depth, u'(');
        text += u'1';
        return text.append(depth, u')');
    };
    // These two calls pin the limit: 1000 nested pairs leave just the constant, one more pair is
    // refused.
    EXPECT_EQ(Program(nested(1000)), "1");
    EXPECT_EQ(Program(nested(1001)), "");
}

TEST(Expression, Calculates) {
    struct Case {
        std::u16string_view text;
        std::optional<int64_t> result;
    };
    constexpr int64_t kSmallest = std::numeric_limits<int64_t>::min();
    // Whole numbers divide towards zero, so -7 / 2 is -3, while 7 / 2.0 * 2 passes through 3.5 and
    // gives 7. Division by zero gives 0. Constants above the signed range wrap when read as
    // int64_t: 2^64 - 1 becomes -1. & and | rank equally: 5 & 3 is 1, and 1 | 8 is 9. AND wants
    // truths, so 1 AND 2 has no result.
    for (const auto& [text, result] : {
             Case{u"7 / 2", 3},
             Case{u"-7 / 2", -3},
             Case{u"7 / 2.0 * 2", 7},
             Case{u"7 / 0", 0},
             Case{u"7.0 / 0", 0},
             Case{u"9223372036854775808 / -1", kSmallest},
             Case{u"18446744073709551615", -1},
             Case{u"5 & 3 | 8", 9},
             Case{u"5 ^ 1", 4},
             Case{u"~0", -1},
             Case{u"1.5 & 1", std::nullopt},
             Case{u"- (2 + 3)", -5},
             Case{u"1 = 1 AND 2 > 1", 1},
             Case{u"1 AND 2", std::nullopt},
             Case{u"NOT (1 = 2)", 1},
             Case{u"TRUE", 1},
             Case{u"0.1 + 0.2 = 0.3", 1},
             Case{u"4294967296 > 1", 1},
             Case{u"'abc' = 'abc'", 1},
             Case{u"'abc' = 'ABC'", 0},
             Case{u"'a' < 'b'", std::nullopt},
             Case{u"'abc'", std::nullopt},
             Case{u"date '2024-01-02' > date '2024-01-01 23:59:59'", 1},
             Case{u"date '2024-02-30' = date ' 2024 - 3 - 1 '", 1},
             Case{u"date '1960-01-01' < date '1959-12-31'", 0},
             Case{u"CURRENT_DATE > date '2024-01-01'", 1},
             Case{u"CURRENT_DATE < date '9999-12-31'", 1},
             Case{u"date '2024-01-01' = 1", std::nullopt},
         })
        EXPECT_EQ(Evaluate(text), result) << platform::ToUtf8(text);
}

TEST(Expression, HasNothingToRunAfterARefusedText) {
    CExpression expression;
    ASSERT_TRUE(expression.Parse(u"5"));
    EXPECT_EQ(expression.Evaluate(), 5);
    // A failed Parse has to drop the earlier program as well, or Evaluate would still give 5.
    EXPECT_FALSE(expression.Parse(u"5 +"));
    EXPECT_EQ(expression.Evaluate(), std::nullopt);
}

TEST(Expression, GivesTheResultsOfAGeneratorOneByOne) {
    class Keys : public CExpression {
        // Hands out one argument per run. moreResults_ tells the base class whether EvaluateNext
        // may run the program again, and each run repeats the multiplication, hence 10, 20, 30.
        // After the third argument next_ equals the size, so the fourth request gives nothing.
        SOperandValue EvalFunction(const CToken&, Operands arguments) override {
            const SOperandValue result = arguments[next_++];
            moreResults_ = next_ < arguments.size();
            return result;
        }
        size_t next_ = 0;
    };
    Keys keys;
    ASSERT_TRUE(keys.Parse(u"Combine(1, 2, 3) * 10"));
    EXPECT_EQ(keys.Evaluate(), 10);
    EXPECT_EQ(keys.EvaluateNext(), 20);
    EXPECT_EQ(keys.EvaluateNext(), 30);
    EXPECT_EQ(keys.EvaluateNext(), std::nullopt);
}

TEST(DateSeconds, CarriesWhatTheCalendarDoesNotHave) {
    EXPECT_EQ(DateSeconds(1970, 1, 1), 0);
    EXPECT_EQ(DateSeconds(1969, 12, 31), -kSecondsPerDay);
    // 30 years with 7 leap days make 10957 days, and January and February 2000 add 60, because
    // 2000 is a leap year: 11017 * 86400 seconds.
    EXPECT_EQ(DateSeconds(2000, 3, 1), 951868800);
    // Month 0 of 2024 is December 2023, and day 0 of that is the last day of November.
    EXPECT_EQ(DateSeconds(2024, 0, 0), DateSeconds(2023, 11, 30));
    EXPECT_EQ(DateSeconds(2023, 2, 29), DateSeconds(2023, 3, 1));
}
