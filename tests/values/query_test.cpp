/*
 * Compiles query and condition texts and asks the results about single rows. A refused text yields
 * no query; otherwise SetParameter supplies the values of a condition's parameters, Bind tells
 * where the fields stand in a row, and Test gives the answer. AnswerOf turns this path into a
 * word, and Check runs it for a list of texts on one row. Without Bind, a row has to hold the
 * fields in the order in which the text first names them.
 */
#include "values/queries/query.h"

#include <functional>

#include <gtest/gtest.h>

#include "platform/utf8.h"
#include "support/in_locale.h"
#include "values/row.h"

namespace {

// The IDs differ from the positions, so a query that mixes them up reads the wrong column or none.
// SPEED is a prefix of SPEED2, which makes the parser choose between the two names.
const std::vector<SQueryField> kFields{
    {u"NAME", 10, QueryKind::text},   {u"SPEED", 11, QueryKind::number}, {u"SPEED2", 12, QueryKind::number},
    {u"OPENED", 13, QueryKind::date}, {u"CLOSED", 14, QueryKind::date},  {u"ALIAS", 15, QueryKind::text},
    {u"SHAPE", 16, QueryKind::other},
};
const CID2Pos kPositions({10, 11, 12, 13, 14, 15, 16});

Row MainStreet() {
    // Months and days count from 0, so {2023, 8, 0} is 9/1/2023, and 605 with one decimal is 60.5.
    // The blanks around the name have to be ignored by the comparisons.
    return Row({CMyString(u" Main Street "), int32_t{50}, SFixedPoint{605, 1}, SDate{2023, 8, 0},
                SDate{2024, 0, 0}, CMyString(u"MAIN STREET"), CRDataType(CRDataType::ShapeF64)});
}

std::string AnswerOf(std::optional<CQueryOperI> query, Row row) {
    if (!query) return "refused";
    EXPECT_TRUE(query->Bind(kPositions));
    return query->Test(row) ? "yes" : "no";
}

struct Case {
    std::u16string_view text;
    std::string_view answer;
};

void Check(std::initializer_list<Case> cases, const Row& row = MainStreet()) {
    for (const auto& [text, answer] : cases)
        EXPECT_EQ(AnswerOf(CompileQuery(text, kFields), row), answer) << platform::ToUtf8(text);
}

Row Named(std::u16string_view name) {
    return Row({CMyString(name)});
}

}  // namespace

TEST(Query, ComparesNumbers) {
    // A constant with a trailing blank or a word refuses the query when it is compiled, not when
    // it is tested. Inside a constant, .. separates the bounds of a range and | the entries of a
    // list; a bound left out is open, as in "..50", and an empty entry matches nothing here. The
    // AND between two bounds has to be in capitals. CONTAIN looks at the digits as text.
    Check({
        {uR"(SPEED = "50.0")", "yes"},
        {uR"(SPEED <> "50")", "no"},
        {uR"(SPEED > "50")", "no"},
        {uR"(SPEED >= "50")", "yes"},
        {uR"(speed2 = "60.5")", "yes"},  // the longest name wins
        {uR"("40" < SPEED)", "yes"},     // and reads like SPEED > "40"
        {uR"("50" >= SPEED)", "yes"},
        {uR"(SPEED BETWEEN "50" AND "60")", "yes"},
        {uR"(SPEED NOT_BETWEEN "51" AND "60")", "yes"},
        {uR"("..50" BETWEEN SPEED)", "yes"},
        {uR"(SPEED IN ("1", "50"))", "yes"},
        {uR"("1||50" IN SPEED)", "yes"},
        {uR"(SPEED IN ("2|50", "9"))", "yes"},
        {uR"(SPEED IN (""))", "no"},
        {uR"(SPEED CONTAIN "5")", "yes"},
        {uR"(SPEED < SPEED2 AND SPEED <= SPEED2 AND SPEED <> SPEED2)", "yes"},
        {uR"(SPEED = "5 ")", "refused"},
        {uR"(SPEED = "fast")", "refused"},
        {uR"(SPEED IN ("1", " "))", "refused"},
        {uR"("1..2..3" BETWEEN SPEED)", "refused"},
        {uR"(SPEED BETWEEN "50" and "60")", "refused"},
        {uR"(SPEED BEGIN "5")", "refused"},
        {uR"(SPEED NOT_CONTAIN "5")", "refused"},
    });
}

TEST(Query, ComparesDatesByTheCalendar) {
    Check({
        {u"OPENED < CLOSED", "yes"},  // although 9/1/2023 stands behind 1/1/2024 in the alphabet
        {uR"(OPENED = "9/1/2023")", "yes"},
        {uR"(OPENED BETWEEN "8/31/2023" AND "9/1/2023")", "yes"},
        {uR"(OPENED > "someday")", "refused"},
    });
}

TEST(Query, ComparesTexts) {
    // Case and outer blanks don't count. A pattern has to cover the whole text, so "M*N" fails on
    // a name that ends in T, while "*ST?EET" fits. A text stands behind its own beginning, hence
    // NAME > "Main". An empty constant is contained in nothing, and ISEMPTY is refused without a
    // constant behind it.
    Check({
        {uR"(NAME = "main street")", "yes"},
        {uR"(NAME LIKE " MAIN* ")", "yes"},
        {uR"(NAME = "*ST?EET")", "yes"},
        {uR"(NAME = "M*N")", "no"},
        {uR"(NAME < "main t" AND NAME > "Main")", "yes"},
        {uR"(NAME BEGIN "main")", "yes"},
        {uR"(NAME CONTAIN "N S")", "yes"},
        {uR"(NAME CONTAIN "")", "no"},
        {uR"(NAME CONTAIN_WORD "street")", "yes"},
        {uR"(NAME CONTAIN_WORD "stree")", "no"},
        {uR"(NAME NOT_CONTAIN "road")", "yes"},
        {uR"(NAME ISEMPTY "")", "no"},
        {uR"(NAME NOTEMPTY "")", "yes"},
        {uR"(NAME IN ("Road", "*street"))", "yes"},
        {uR"(NAME IN ("Road|main street"))", "yes"},
        {uR"(NAME BETWEEN "M" AND "N")", "yes"},
        {uR"(NAME IN (""))", "no"},
        {uR"(NAME = ALIAS AND NAME >= ALIAS)", "yes"},
        {uR"(NAME = "open)", "refused"},
        {uR"(NAME = "\x")", "refused"},
        {uR"(NAME ISEMPTY)", "refused"},
        {uR"(SHAPE = "1")", "refused"},
    });
}

TEST(Query, FindsNamesInEveryLanguage) {
    const std::u16string longName = u"Straße " + std::u16string(300, u'x');
    for (const char* locale : {"en_US", "de_DE", "tr_TR"})
        InLocale(locale, [&] {
            // ß equals ss, so texts of different lengths can be equal, and comparing lengths first
            // can't rule out a match.
            Check({{u"name = \"Straße\" or speed like \"1\"", "yes"}, {u"NAME = \"STRASSE\"", "yes"}},
                  Named(u"Straße"));
            Check({{u"NAME BEGIN \"ß\" OR name in (\"İzmir\", \"Iğdır\", \"iki\")", "yes"}}, Named(u"iki"));
            Check({{u"NAME = \"highway\"", "yes"}, {u"NAME CONTAIN \"igh\"", "yes"}}, Named(u"HIGHWAY"));
            for (const char16_t* road : {u"İZMİR YOLU", u"Izmir Yolu", u"i\u0307zmi\u0307r yolu"})
                Check({{u"NAME = \"izmir yolu\" AND NAME IN (\"İzmir|ızmır yolu\")", "yes"},
                       {u"NAME LIKE \"IZ*İR ????\" AND NAME CONTAIN_WORD \"izmir\"", "yes"},
                       {u"NAME BETWEEN \"izmir\" AND \"izmit\" AND NAME BEGIN \"İZ\"", "yes"}},
                      Named(road));
            // The name has 307 units, more than a constant after = may have; that limit doesn't
            // hold for data.
            Check({{u"NAME BEGIN \"straße\"", "yes"}, {u"NAME = \"Straße*x\"", "yes"}}, Named(longName));
        });
}

TEST(Query, TakesStarsInTheDataForWhatTheyAre) {
    // A doubled star stands for one real star, a single one for any run of characters. So "A**"
    // fits A* but not AB, while "A*" fits both.
    Check({{uR"(NAME = "A*")", "yes"}, {uR"(NAME = "A**")", "yes"}, {uR"(NAME = "?**")", "yes"}},
          Named(u"A*"));
    Check({{uR"(NAME = "A*")", "yes"}, {uR"(NAME = "A**")", "no"}}, Named(u"AB"));
    // The second of two fields can be a pattern, too.
    Check({{u"ALIAS = NAME", "yes"},
           {u"ALIAS <> NAME", "no"},
           {u"NAME = ALIAS", "no"},
           {u"ALIAS < NAME", "no"}},
          Row({CMyString(u"M*"), 0.0, 0.0, SDate(), SDate(), CMyString(u"MAIN")}));
}

// A definition can show a column as what it is not.
TEST(Query, ComparesFieldsAsTheyAreDefined) {
    const std::vector<SQueryField> fields{
        {u"TEXT", 0, QueryKind::text}, {u"NUMBER", 1, QueryKind::number}, {u"CODE", 2, QueryKind::text}};
    // The claims of a case are joined with AND, so a single wrong one fails it. The kind rules how
    // a value is read: 9 in TEXT stands behind "10", 9 in NUMBER before it. Words in NUMBER read
    // as 0, but "09" in TEXT keeps its zero and differs from "9".
    const struct {
        CRDataType text, number;
        std::u16string_view holds;
    } cases[] = {
        {SFixedPoint{9000, 3}, 9.0,
         uR"(TEXT = "9" AND TEXT = "9.0" AND TEXT >= "9.0" AND TEXT LIKE "?" AND TEXT BEGIN "9")"},
        {9.0, 0.0, uR"(TEXT > "10" AND TEXT = CODE AND NUMBER CONTAIN "0" AND NOT NUMBER CONTAIN "e")"},
        {9.0, int32_t{9}, uR"(NUMBER = "9" AND NUMBER < "10" AND NUMBER = TEXT AND NUMBER = CODE)"},
        {int32_t{9}, 9.5, uR"(TEXT IN ("8", "9") AND NUMBER BETWEEN "9" AND "10")"},
        {2.5, 2.5, uR"(TEXT = "2.5" AND TEXT <> "2.6" AND TEXT <> "words")"},
        {CRDataType(CRDataType::INT32), CMyString(u" "), uR"(TEXT = "0" AND NUMBER = "0")"},
        {CMyString(u"09"), CMyString(u"Ferry"), uR"(TEXT <> "9" AND TEXT < "1" AND NUMBER = "0")"},
    };
    // German writes a decimal comma, yet 2.5 has to equal "2.5" there as well.
    for (const char* locale : {"en_US", "de_DE"})
        InLocale(locale, [&] {
            for (const auto& [text, number, holds] : cases) {
                Row row({text, number, CMyString(u"9")});
                std::optional<CQueryOperI> query = CompileQuery(holds, fields);
                EXPECT_TRUE(query && query->Bind(CID2Pos({0, 1, 2})) && query->Test(row))
                    << platform::ToUtf8(holds) << ' ' << locale;
            }
        });
}

TEST(Query, ReadsNullsAsNothingAndRefusesOtherTypes) {
    const Row nulls({CRDataType(CRDataType::String), CRDataType(CRDataType::INT32)});
    Check({{uR"(NAME ISEMPTY "" AND SPEED = "0" AND SPEED < "1")", "yes"}}, nulls);
    // What cannot be read meets no comparison, and so every negated one.
    Check({{uR"(SPEED = "5")", "no"},
           {uR"(SPEED <> "5")", "yes"},
           {uR"(SPEED >= "5" AND SPEED <= "5")", "yes"}},
          Row({1.0, SDate{2024, 0, 0}}));
    // SPEED2 lies beyond the end of this row. Unlike a value of the wrong type, which meets >= and
    // <=, a column that isn't there fails both.
    Check({{u"SPEED >= SPEED2 OR SPEED <= SPEED2", "no"}}, Row({1.0, 5.0}));
}

TEST(Query, JoinsComparisonsByPrecedence) {
    struct Rule {
        std::u16string_view text;
        std::function<bool(bool, bool, bool)> expected;
    };
    const std::vector<SQueryField> fields{
        {u"X", 0, QueryKind::number}, {u"Y", 1, QueryKind::number}, {u"Z", 2, QueryKind::number}};
    // NOT_AND and NOT_OR negate the whole rest of their chain: for X NOT_AND Y NOT_AND Z with
    // three true values, !(Y && !Z) is true and so is the result, whereas reading from the left
    // would give false. A parenthesis left open ends with the text, and a closing one without a
    // partner encloses what stands before it.
    for (const auto& [text, expected] : {
             Rule{u"X OR Y AND Z", [](bool a, bool b, bool c) { return a || (b && c); }},
             Rule{u"X AND Y OR Z", [](bool a, bool b, bool c) { return (a && b) || c; }},
             Rule{u"NOT X AND Y", [](bool a, bool b, bool) { return !a && b; }},
             Rule{u"NOT (X AND NOT Y) OR Z", [](bool a, bool b, bool c) { return !(a && !b) || c; }},
             Rule{u"X NOT_AND Y NOT_AND Z", [](bool a, bool b, bool c) { return a && !(b && !c); }},
             Rule{u"X NOT_OR Y NOT_OR Z", [](bool a, bool b, bool c) { return a || !(b || !c); }},
             Rule{u"(X OR Y) AND Z", [](bool a, bool b, bool c) { return (a || b) && c; }},
             Rule{u"X AND (Y OR Z", [](bool a, bool b, bool c) { return a && (b || c); }},
             Rule{u"X OR Y) AND Z", [](bool a, bool b, bool c) { return (a || b) && c; }},
         }) {
        std::u16string written;
        for (char16_t unit : text) {
            written += unit;
            if (unit >= u'X' && unit <= u'Z') written += u"=\"1\"";
        }
        std::optional<CQueryOperI> query = CompileQuery(written, fields);
        ASSERT_TRUE(query) << platform::ToUtf8(text);
        for (int bits = 0; bits < 8; ++bits) {
            const bool a = bits & 1, b = bits & 2, c = bits & 4;
            // No Bind is needed, as the rules name their fields in the order of these columns.
            Row row({a * 1.0, b * 1.0, c * 1.0});
            EXPECT_EQ(query->Test(row), expected(a, b, c)) << platform::ToUtf8(text) << " " << a << b << c;
        }
    }
}

TEST(Query, RefusesWhatIsNoCondition) {
    // Two conditions need an operator between them, and NOT alone isn't one. Single quotes are
    // refused here, although CompileCondition takes them.
    Check({
        {u"", "refused"},
        {u"  ", "refused"},
        {u"SPEED", "refused"},
        {u"SPEED AND NAME", "refused"},
        {u"()", "refused"},
        {uR"(SPEED = "5" AND)", "refused"},
        {uR"(SPEED = "5" AND) SPEED = "5")", "refused"},
        {uR"(SPEED = "5" SPEED = "5")", "refused"},
        {uR"(SPEED = "5" NOT SPEED = "5")", "refused"},
        {uR"(OR SPEED = "5")", "refused"},
        {uR"(SPEED IN ())", "refused"},
        {uR"(SPEED IN ("1" "2"))", "refused"},
        {uR"(COLOUR = "5")", "refused"},
        {u"SPEED = '5'", "refused"},
    });
}

TEST(Query, LimitsTextsAndDepth) {
    const auto compiles = [](std::u16string_view text) { return CompileQuery(text, kFields).has_value(); };
    const auto name = [](std::u16string_view comparison, size_t units) {
        return (u"NAME " + std::u16string(comparison) + u" \"").append(units, u'x') + u"\"";
    };
    EXPECT_TRUE(compiles(name(u"=", 255)));
    EXPECT_FALSE(compiles(name(u"=", 256)));
    EXPECT_TRUE(compiles(name(u">", 260)));
    EXPECT_FALSE(compiles(name(u">", 261)));

    // The parentheses can stay open, as the parser closes them at the end of the text.
    const auto nested = [](size_t depth) { return std::u16string(depth, u'(').append(u"SPEED = \"1\""); };
    EXPECT_TRUE(compiles(nested(1000)));
    EXPECT_FALSE(compiles(nested(1001)));

    std::u16string list = u"SPEED = \"1\"";
    for (int i = 0; i < 20000; ++i)
        list += u" OR SPEED = \"1\"";
    EXPECT_TRUE(compiles(list));
    // No operator joins the two lists, so the text is refused, but this shows just after 300,011
    // units and a million blanks.
    EXPECT_FALSE(compiles(list + std::u16string(1'000'000, u' ') + list));
}

TEST(Condition, ComparesParametersAsTheyAre) {
    const std::vector<SQueryField> parameters{{u"Streets.Name", 0}, {u"Streets.Speed", 1}};
    const auto answer = [&](std::u16string_view text, const CRDataType& name, const CRDataType& speed,
                            std::u16string_view recordName) -> std::string {
        std::optional<CQueryOperI> query = CompileCondition(text, kFields, parameters);
        if (!query) return "refused";
        if (!query->SetParameter(0, name) || !query->SetParameter(1, speed)) return "no value";
        return AnswerOf(std::move(query), Row({CMyString(recordName), int32_t{50}}));
    };
    const CMyString star(u"A*");
    // Written as a constant in double quotes, this would end at the quote, and | and .. would act
    // as separators; as the value of a parameter it stays one text.
    const CMyString tricky(u"A|B\" OR '..\\");
    EXPECT_EQ(answer(u"NAME = Streets.Name", star, 0.0, u"a*"), "yes");
    EXPECT_EQ(answer(u"NAME = Streets.Name", star, 0.0, u"AB"), "no");
    EXPECT_EQ(answer(u"streets.name = NAME", tricky, 0.0, tricky), "yes");
    EXPECT_EQ(answer(u"NAME IN (Streets.Name, 'C')", tricky, 0.0, tricky), "yes");
    EXPECT_EQ(answer(u"NAME BETWEEN Streets.Name AND Streets.Name", tricky, 0.0, tricky), "yes");
    EXPECT_EQ(answer(u"Streets.Speed < SPEED", star, 49.5, u""), "yes");
    EXPECT_EQ(answer(u"SPEED = Streets.Name", CMyString(u"50"), 0.0, u""), "yes");
    EXPECT_EQ(answer(u"SPEED = Streets.Name", star, 0.0, u""), "no value");
    EXPECT_EQ(answer(u"Streets.Speed = Streets.Name", star, 0.0, u""), "refused");
}

TEST(Condition, FindsValuesOfOtherTypesInTexts) {
    const std::vector<SQueryField> parameters{{u"Value", 0}};
    std::optional<CQueryOperI> query = CompileCondition(u"NAME = Value", kFields, parameters);
    ASSERT_TRUE(query);
    struct Case {
        CRDataType value;
        std::u16string_view text;
    };
    // 50 * 1.1 is 55.00000000000001 in double but has to read as 55, and minus zero loses its
    // sign. A fixed-point value keeps its decimals, so 1250 with two of them is 12.50.
    for (const auto& [value, text] : {
             Case{int32_t{-7}, u"-7"},
             Case{7.0, u"7"},
             Case{-0.0, u"0"},
             Case{50 * 1.1, u"55"},
             Case{SFixedPoint{7, 0}, u"7"},
             Case{SFixedPoint{1250, 2}, u"12.50"},
             Case{CRDataType(CRDataType::INT32), u"0"},
         }) {
        ASSERT_TRUE(query->SetParameter(0, value)) << platform::ToUtf8(text);
        Row row = Named(text);
        EXPECT_TRUE(query->Test(row)) << platform::ToUtf8(text);
    }
    EXPECT_FALSE(query->SetParameter(0, SDate{2024, 0, 0}));
    EXPECT_FALSE(query->SetParameter(0, CRDataType(CRDataType::Shape32)));
}

TEST(Condition, IsALookupWhenRecordsMustEqualAllParameters) {
    const std::vector<SQueryField> parameters{{u"Streets.Name", 0}, {u"Streets.Speed", 1}};
    struct Case {
        std::u16string_view text;
        bool isLookup;
    };
    // In a lookup, a record that fits must equal every parameter in the text. An OR that offers a
    // way around a parameter breaks this, and so does negation, unless it turns <> back into =:
    // NOT_AND before (SPEED <> a OR NAME <> b) demands SPEED = a and NAME = b. A text without
    // parameters has nothing to break and counts as a lookup. BETWEEN the same parameter twice
    // doesn't, although it comes to equality.
    for (const auto& [text, isLookup] : {
             Case{u"NAME = Streets.Name", true},
             Case{u"SPEED = Streets.Speed AND NAME = Streets.Name AND SPEED2 = Streets.Speed", true},
             Case{u"(SPEED < '5' OR NOT ALIAS = NAME) AND (NAME = Streets.Name AND SPEED IN ('1', '2'))",
                  true},
             Case{u"SPEED2 BETWEEN '1' AND '5' NOT_AND (SPEED <> Streets.Speed OR NAME <> Streets.Name)",
                  true},
             Case{u"NAME IN (Streets.Name)", true},
             Case{u"NAME = 'A'", true},
             Case{u"NAME <> Streets.Name", false},
             Case{u"NOT NAME = Streets.Name", false},
             Case{u"SPEED < Streets.Speed", false},
             Case{u"NAME BEGIN Streets.Name", false},
             Case{u"NAME IN ('A', Streets.Name)", false},
             Case{u"SPEED BETWEEN Streets.Speed AND Streets.Speed", false},
             Case{u"NAME = Streets.Name OR SPEED = '5'", false},
             Case{u"SPEED = '5' OR NAME = Streets.Name", false},
             Case{u"SPEED = '5' AND SPEED2 = '6' OR ALIAS = 'A' AND NAME = Streets.Name", false},
             Case{u"SPEED = Streets.Speed AND (SPEED2 = '6' OR NAME = Streets.Name)", false},
             Case{u"SPEED = Streets.Speed NOT_AND NAME = Streets.Name", false},
         }) {
        const std::optional<CQueryOperI> query = CompileCondition(text, kFields, parameters);
        ASSERT_TRUE(query) << platform::ToUtf8(text);
        EXPECT_EQ(query->IsLookup(), isLookup) << platform::ToUtf8(text);
    }
}

TEST(Condition, TakesConstantsInEitherQuotes) {
    // Both texts mean it's "A"; a quote needs a backslash just where it is of the kind that
    // encloses the constant.
    for (std::u16string_view text : {u"NAME = 'it\\'s \"A\"'", u"NAME = \"it's \\\"A\\\"\""})
        EXPECT_EQ(AnswerOf(CompileCondition(text, kFields, {}), Named(u"IT'S \"A\"")), "yes");
}

TEST(Query, ListsItsFieldsOnceInOrder) {
    std::optional<CQueryOperI> query =
        CompileQuery(uR"(ALIAS = NAME AND (SPEED > "5" OR ALIAS = "A"))", kFields);
    ASSERT_TRUE(query);
    // ALIAS comes first because the text names it first, and its second mention adds nothing.
    EXPECT_EQ(query->GetFields(), (std::vector<uint32_t>{15, 10, 11}));
    // Without Bind the records hold just these fields.
    Row row({CMyString(u"B"), CMyString(u"B"), 6.0});
    EXPECT_TRUE(query->Test(row));
    // SPEED, with ID 11, is not among the positions. After the failed Bind the query answers no
    // instead of going on with the order that worked before.
    EXPECT_FALSE(query->Bind(CID2Pos({15, 10})));
    EXPECT_FALSE(query->Test(row));
}
