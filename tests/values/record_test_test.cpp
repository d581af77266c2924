/*
 * Runs conditions given as text against one small record and compares the outcome with a table of
 * expected words. A text passes through three steps in a fixed order: Prepare reads it,
 * ResolveFieldNames ties its field names to column numbers, and Test evaluates it on a Row. Answer
 * turns the step at which a text stops, or its final result, into a word, so that a table row can
 * expect a failure as easily as a yes or no. The last test drives the same steps by hand to pin
 * down what remains after one of them fails.
 */
#include <gtest/gtest.h>

#include "values/expressions/rec_test.h"
#include "values/row.h"

namespace {

struct Field {
    std::u16string_view name;
    CRDataType value;
};

// Months and days count from zero: {2024, 11, 30} is the date that the conditions write as
// 2024-12-31. A CRDataType made from a type alone is null, so lanes is a null number, and shape
// has a type that the conditions below cannot compare.
const std::vector<Field> kFields{
    {u"name", CMyString(u"Main")},
    {u"speed", int32_t{50}},
    {u"length", 2.5},
    {u"lanes", CRDataType(CRDataType::UINT32)},
    {u"width", SFixedPoint{325, 2}},
    {u"toll", SFixedPoint{115, 2}},
    {u"opened", SDate{2024, 11, 30}},
    {u"closed", SDateTime{{2024, 11, 30}, 23, 59, 59999}},
    {u"shape", CRDataType(CRDataType::ShapeF64)},
};

/// Tests a record that has exactly the fields which the text names, with the values above. $limit is 40.
std::string Answer(std::u16string_view text, bool caseSensitive = true) {
    CRecTest test;
    // Parameters are asked for while the text is prepared, so an unknown one such as $other ends
    // as "refused", not as "unresolved".
    const auto parameter = [](std::u16string_view name) -> std::optional<CRDataType> {
        if (name != u"$limit") return std::nullopt;
        return int32_t{40};
    };
    if (!test.Prepare(text, caseSensitive, parameter)) return "refused";

    std::vector<CRDataType> values;
    // Each name that is asked for gets the next free column, and its value is appended at that
    // same position. Column numbers and row therefore agree whatever the order of names in the
    // text. A text without any field, such as 1 = 1, also ends as "unresolved".
    const bool resolved = test.ResolveFieldNames([&](std::u16string_view name) -> std::optional<uint32_t> {
        for (const Field& field : kFields) {
            if (field.name != name) continue;
            values.push_back(field.value);
            return static_cast<uint32_t>(values.size() - 1);
        }
        return std::nullopt;
    });
    if (!resolved) return "unresolved";
    // The row is built only after the names are resolved, because it must be exactly as wide as
    // the number of resolved columns; a wider one makes Test fail.
    Row row(values);
    const std::optional<bool> answer = test.Test(row);
    // An empty optional means that the condition could not be evaluated, which is kept apart from
    // a condition that is false.
    return !answer ? "fails" : *answer ? "yes" : "no";
}

void Check(std::initializer_list<std::pair<std::u16string_view, std::string_view>> cases) {
    // The message narrows the text character by character, which is readable only while the
    // conditions stay plain ASCII.
    for (const auto& [text, answer] : cases)
        EXPECT_EQ(Answer(text), answer) << std::string(text.begin(), text.end());
}

}  // namespace

TEST(RecTest, TestsRecords) {
    // A null number takes part in sums and IN lists as 0, yet lanes < 10 is "no". The order of an
    // IN list matters: ('a', 50) finds 50, while (50, 'a') fails on the text. Decimals are
    // compared with a small tolerance, so 50 matches 50.00000000000001. FLOOR(toll * 100) must
    // give 115, where binary floating point would yield 114.99999999999999 and thus 114.
    Check({
        {u"name = 'main'", "no"},
        {u"name LIKE 'Ma%'", "yes"},
        {u"name LIKE 'M__n'", "yes"},
        {u"name NOT LIKE 'main'", "yes"},
        {u"lanes IS NULL", "yes"},
        {u"speed IS NOT NULL", "yes"},
        {u"lanes < 10", "no"},
        {u"lanes NOT BETWEEN 10 AND 20", "yes"},
        {u"lanes + 1 = 1", "yes"},
        {u"$limit < speed", "yes"},
        {u"length > 2.4", "yes"},
        {u"-speed < 0", "yes"},
        {u"name < 'N'", "yes"},
        {u"name = 5", "fails"},
        {u"speed BETWEEN 10 AND 'x'", "fails"},
        {u"speed", "fails"},
        {u"NOT speed", "fails"},
        {u"colour = 5", "unresolved"},
        {u"width = 3.25", "yes"},
        {u"toll = 1.15 AND FLOOR(toll * 100) = 115", "yes"},
        {u"opened = date '2024-12-31' AND closed > opened", "yes"},
        {u"closed = date '2024-12-31 23:59:59'", "yes"},
        {u"shape IS NULL", "fails"},
        {u"$other < speed", "refused"},
        {u"speed <", "refused"},
        {u"1 = 1", "unresolved"},
        {u"speed IN ('a', 50)", "yes"},
        {u"speed IN (50, 'a')", "fails"},
        {u"speed IN (shape, 50)", "yes"},
        {u"speed IN (50, shape)", "fails"},
        {u"lanes BETWEEN 1 AND shape", "fails"},
        {u"speed NOT IN (1, 2)", "yes"},
        {u"speed NOT IN ('a', 50)", "fails"},
        {u"speed IN (70, -60, 50, 10, 50)", "yes"},
        {u"speed IN (70, -50, 10)", "no"},
        {u"speed NOT IN (70, 60)", "yes"},
        {u"speed IN (49.9, 50.00000000000001, 50.1)", "yes"},
        {u"length IN (1, 2, 3)", "no"},
        {u"length IN (2.500000000000001, 1.0)", "yes"},
        {u"lanes IN (0)", "yes"},
        {u"name IN ('West', 'Main', 'East')", "yes"},
        {u"name IN ('West', 'MAIN', 'East')", "no"},
        {u"name IN (1, 2)", "fails"},
        {u"opened IN (date '2024-12-31')", "yes"},
        {u"speed IN (speed, 1)", "yes"},
        {u"speed IN ()", "fails"},
    });
    // Ignoring case affects = and IN, but LIKE still tells 'ma%' from 'Main'.
    EXPECT_EQ(Answer(u"name IN ('West', 'MAIN', 'East')", false), "yes");
    EXPECT_EQ(Answer(u"name = 'MAIN'", false), "yes");
    EXPECT_EQ(Answer(u"name LIKE 'ma%'", false), "no");
}

TEST(RecTest, CallsFunctions) {
    // SUBSTRING counts from 1, treats 0 as 1 and moves a start beyond the end to the last
    // character, but fails on a negative start. Halves round away from zero: 50 / 20.0 is 2.5 and
    // gives 3. MOD keeps the sign of its first argument and yields 0 for a zero divisor.
    Check({
        {u"UPPER(name) = 'MAIN'", "yes"},
        {u"CHAR_LENGTH(name) = 4", "yes"},
        {u"CONCAT('ab', LOWER(name)) = 'abmain'", "yes"},
        {u"CONCAT(name, 1) = ''", "fails"},
        {u"SUBSTRING(name, 2, 2) = 'ai'", "yes"},
        {u"SUBSTRING(name, 0, 2) = 'Ma'", "yes"},
        {u"SUBSTRING(name, 10, 2) = 'n'", "yes"},
        {u"SUBSTRING(name, 3, 10) = 'in'", "yes"},
        {u"SUBSTRING(name, -1, 1) = 'M'", "fails"},
        {u"ROUND(speed / 20.0, 0) = 3 AND ROUND(-2.5, 0) = -3", "yes"},
        {u"ROUND(speed + 1184.5678, 2) = 1234.57", "yes"},
        {u"ROUND(speed + 1184, -2) = 1200", "yes"},
        {u"ROUND(length, 400) = 2.5", "yes"},
        {u"ROUND(speed, 1.0) = 50", "fails"},
        {u"TRUNCATE(length + 0.289, 2) = 2.78 AND TRUNCATE(-length, 0) = -2", "yes"},
        {u"MOD(speed, 7) = 1 AND MOD(-speed, 7) = -1 AND MOD(speed, 0) = 0", "yes"},
        {u"MOD(length, 2) = 0", "fails"},
        {u"POWER(speed, -1) = 0.02", "yes"},
        {u"POWER(speed, 0.5) = 0", "fails"},
        {u"CEILING(length) = 3 AND FLOOR(-length) = -3 AND SIGN(-length) = -1", "yes"},
        {u"ABS(-speed) = 50", "yes"},
        {u"LOG(speed - speed) = speed", "no"},
        {u"StrLeft(name, 2) = 'Ma'", "fails"},
    });
}

TEST(RecTest, HasNothingToTestAfterAFailure) {
    CRecTest test;
    Row row({int32_t{5}});
    const auto first = [](std::u16string_view) { return std::optional<uint32_t>(0); };
    const auto none = [](std::u16string_view) { return std::optional<uint32_t>(); };

    EXPECT_FALSE(test.ResolveFieldNames(first));
    ASSERT_TRUE(test.Prepare(u"speed = 5", true));
    // The second text is turned down although it is well formed, because the object already holds
    // one. The first text stays in force: after resolving, the row with 5 answers true, which
    // speed = 6 would not.
    EXPECT_FALSE(test.Prepare(u"speed = 6", true));
    EXPECT_EQ(test.Test(row), std::nullopt);
    ASSERT_TRUE(test.ResolveFieldNames(first));
    EXPECT_EQ(test.Test(row), true);
    // A failed attempt also discards the columns found earlier, so the row that was just accepted
    // can no longer be tested.
    EXPECT_FALSE(test.ResolveFieldNames(none));
    EXPECT_EQ(test.Test(row), std::nullopt);

    // Resolving again makes sure that the next failure comes from the row's extra column and not
    // from the failed attempt above.
    ASSERT_TRUE(test.ResolveFieldNames(first));
    Row wider({int32_t{5}, int32_t{5}});
    EXPECT_EQ(test.Test(wider), std::nullopt);
}
