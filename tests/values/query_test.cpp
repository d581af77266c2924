#include "values/queries/query.h"

#include <gtest/gtest.h>

#include "values/row.h"

namespace {

std::string Narrow(std::u16string_view text) {
    return {text.begin(), text.end()};
}

const std::vector<SQueryField> kFields{
    {u"NAME", 10, QueryKind::text},   {u"SPEED", 11, QueryKind::number}, {u"SPEED2", 12, QueryKind::number},
    {u"OPENED", 13, QueryKind::date}, {u"CLOSED", 14, QueryKind::date},  {u"ALIAS", 15, QueryKind::text},
    {u"SHAPE", 16, QueryKind::other},
};

Row MainStreet() {
    return Row({CMyString(u"Main Street"), int32_t{50}, SFixedPoint{605, 1}, SDate{2023, 8, 0},
                SDate{2024, 9, 0}, CMyString(u"MAIN STREET"), CRDataType(CRDataType::ShapeF64)});
}

std::string Answer(std::u16string_view text, Row row = MainStreet()) {
    std::optional<CQueryOperI> query = CompileQuery(text, kFields);
    if (!query) return "refused";
    EXPECT_TRUE(query->Bind(CID2Pos({10, 11, 12, 13, 14, 15, 16})));
    return query->Test(row) ? "yes" : "no";
}

}  // namespace

TEST(Query, Compares) {
    struct Case {
        std::u16string_view text;
        std::string_view answer;
    };
    for (const auto& [text, answer] : {
             Case{u"SPEED > \"40\"", "yes"},
             Case{u"\"40\" < SPEED", "yes"},
             Case{u"name = \"MAIN*\" and speed2=\"60.5\"", "yes"},
             Case{u"NAME = \"*ST?EET\"", "yes"},
             Case{u"NAME BEGIN \"main\" NOT_AND NAME CONTAIN_WORD \"street\"", "no"},
             Case{u"NOT NAME ISEMPTY \"\" AND (SPEED < \"1\" OR SPEED IN (\"40\",\"50\"))", "yes"},
             Case{u"SPEED BETWEEN \"50\" AND \"60\"", "yes"},
             Case{u"SPEED NOT_BETWEEN \"50\" AND \"60\"", "no"},
             Case{u"OPENED < CLOSED", "yes"},
             Case{u"NAME = ALIAS", "yes"},
             Case{u"SPEED >= SPEED2", "no"},
             Case{u"SPEED CONTAIN \"5\"", "yes"},
             Case{u"SPEED BEGIN \"5\"", "refused"},
             Case{u"", "refused"},
             Case{u"SPEED", "refused"},
             Case{u"SPEED = \"5\" AND", "refused"},
         })
        EXPECT_EQ(Answer(text), answer) << Narrow(text);
}
