#include <gtest/gtest.h>

#include "values/expressions/rec_test.h"
#include "values/row.h"

namespace {

std::string Narrow(std::u16string_view text) {
    return {text.begin(), text.end()};
}

struct Field {
    std::u16string_view name;
    CRDataType value;
};

const std::vector<Field> kFields{
    {u"name", CMyString(u"Main")},
    {u"speed", int32_t{50}},
    {u"length", 2.5},
    {u"lanes", CRDataType(CRDataType::UINT32)},
    {u"width", SFixedPoint{325, 2}},
    {u"opened", SDate{2024, 11, 30}},
    {u"closed", SDateTime{{2024, 11, 30}, 23, 59, 59999}},
    {u"shape", CRDataType(CRDataType::ShapeF64)},
};

/// Tests a record that has exactly the fields which the text names, with the values above. $limit is 40.
std::string Answer(std::u16string_view text, bool caseSensitive = true) {
    CRecTest test;
    const auto parameter = [](std::u16string_view name) -> std::optional<CRDataType> {
        if (name != u"$limit") return std::nullopt;
        return int32_t{40};
    };
    if (!test.Prepare(text, caseSensitive, parameter)) return "refused";

    std::vector<CRDataType> values;
    const bool resolved = test.ResolveFieldNames([&](std::u16string_view name) -> std::optional<uint32_t> {
        for (const Field& field : kFields) {
            if (field.name != name) continue;
            values.push_back(field.value);
            return static_cast<uint32_t>(values.size() - 1);
        }
        return std::nullopt;
    });
    if (!resolved) return "unresolved";
    Row row(values);
    const std::optional<bool> answer = test.Test(row);
    return !answer ? "fails" : *answer ? "yes" : "no";
}

}  // namespace

TEST(RecTest, TestsRecords) {
    struct Case {
        std::u16string_view text;
        std::string_view answer;
    };
    for (const auto& [text, answer] : {
             Case{u"name = 'main'", "no"},
             Case{u"name LIKE 'Ma%'", "yes"},
             Case{u"name LIKE 'M__n'", "yes"},
             Case{u"name NOT LIKE 'main'", "yes"},
             Case{u"lanes IS NULL", "yes"},
             Case{u"speed IS NOT NULL", "yes"},
             Case{u"lanes < 10", "no"},
             Case{u"lanes NOT BETWEEN 10 AND 20", "yes"},
             Case{u"lanes + 1 = 1", "yes"},
             Case{u"$limit < speed", "yes"},
             Case{u"length > 2.4", "yes"},
             Case{u"-speed < 0", "yes"},
             Case{u"name < 'N'", "yes"},
             Case{u"name = 5", "fails"},
             Case{u"speed BETWEEN 10 AND 'x'", "fails"},
             Case{u"speed", "fails"},
             Case{u"NOT speed", "fails"},
             Case{u"colour = 5", "unresolved"},
             Case{u"width = 3.25", "yes"},
             Case{u"opened = date '2024-12-31' AND closed > opened", "yes"},
             Case{u"closed = date '2024-12-31 23:59:59'", "yes"},
             Case{u"shape IS NULL", "fails"},
             Case{u"$other < speed", "refused"},
             Case{u"speed <", "refused"},
             Case{u"1 = 1", "unresolved"},
             Case{u"speed IN ('a', 50)", "yes"},
             Case{u"speed IN (50, 'a')", "fails"},
             Case{u"speed NOT IN (1, 2)", "yes"},
             Case{u"speed NOT IN ('a', 50)", "fails"},
         })
        EXPECT_EQ(Answer(text), answer) << Narrow(text);
    EXPECT_EQ(Answer(u"name = 'MAIN'", false), "yes");
    EXPECT_EQ(Answer(u"name LIKE 'ma%'", false), "no");
}

TEST(RecTest, CallsFunctions) {
    struct Case {
        std::u16string_view text;
        std::string_view answer;
    };
    for (const auto& [text, answer] : {
             Case{u"UPPER(name) = 'MAIN'", "yes"},
             Case{u"CHAR_LENGTH(name) = 4", "yes"},
             Case{u"CONCAT('ab', LOWER(name)) = 'abmain'", "yes"},
             Case{u"CONCAT(name, 1) = ''", "fails"},
             Case{u"SUBSTRING(name, 2, 2) = 'ai'", "yes"},
             Case{u"SUBSTRING(name, 0, 2) = 'Ma'", "yes"},
             Case{u"SUBSTRING(name, 10, 2) = 'n'", "yes"},
             Case{u"SUBSTRING(name, 3, 10) = 'in'", "yes"},
             Case{u"SUBSTRING(name, -1, 1) = 'M'", "fails"},
             Case{u"ROUND(speed / 20.0, 0) = 3 AND ROUND(-2.5, 0) = -3", "yes"},
             Case{u"ROUND(speed + 1184.5678, 2) = 1234.57", "yes"},
             Case{u"ROUND(speed + 1184, -2) = 1200", "yes"},
             Case{u"ROUND(length, 400) = 2.5", "yes"},
             Case{u"ROUND(speed, 1.0) = 50", "fails"},
             Case{u"TRUNCATE(length + 0.289, 2) = 2.78 AND TRUNCATE(-length, 0) = -2", "yes"},
             Case{u"MOD(speed, 7) = 1 AND MOD(-speed, 7) = -1 AND MOD(speed, 0) = 0", "yes"},
             Case{u"MOD(length, 2) = 0", "fails"},
             Case{u"POWER(speed, -1) = 0.02", "yes"},
             Case{u"POWER(speed, 0.5) = 0", "fails"},
             Case{u"CEILING(length) = 3 AND FLOOR(-length) = -3 AND SIGN(-length) = -1", "yes"},
             Case{u"ABS(-speed) = 50", "yes"},
             Case{u"LOG(speed - speed) = speed", "no"},
             Case{u"StrLeft(name, 2) = 'Ma'", "fails"},
         })
        EXPECT_EQ(Answer(text), answer) << Narrow(text);
}

TEST(RecTest, HasNothingToTestAfterAFailure) {
    CRecTest test;
    Row row({int32_t{5}});
    const auto first = [](std::u16string_view) { return std::optional<uint32_t>(0); };
    const auto none = [](std::u16string_view) { return std::optional<uint32_t>(); };

    EXPECT_FALSE(test.ResolveFieldNames(first));
    ASSERT_TRUE(test.Prepare(u"speed = 5", true));
    EXPECT_FALSE(test.Prepare(u"speed = 6", true));
    EXPECT_EQ(test.Test(row), std::nullopt);
    ASSERT_TRUE(test.ResolveFieldNames(first));
    EXPECT_EQ(test.Test(row), true);
    EXPECT_FALSE(test.ResolveFieldNames(none));
    EXPECT_EQ(test.Test(row), std::nullopt);

    ASSERT_TRUE(test.ResolveFieldNames(first));
    Row wider({int32_t{5}, int32_t{5}});
    EXPECT_EQ(test.Test(wider), std::nullopt);
}
