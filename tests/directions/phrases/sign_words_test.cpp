#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "values/memory_table.h"

namespace {

constexpr int kNoSign = -1;

/// From A to D, with a sign at B and a roundabout street before C.
class SignWords : public testing::Test {
protected:
    SignWords() {
        for (const char16_t* name : {u"Destination", u"Branch", u"SignpostExit"}) {
            CDirConfigTokenI& word = bench_.style.tokens[name];
            word.phrases[0] = u"Join";
            word.parameters[static_cast<uint32_t>(TokenParam::signIdAttribute)] = u"SIGN_ID";
        }
        bench_.language.strings[u"Join"] = u"#Select(#String(0), {somewhere}) ({ / } #String(1))";
    }
    void SetSigns(const std::vector<std::u16string>& fields, std::vector<CRDataType> row) {
        std::vector<CAttField> columns;
        for (const std::u16string& name : fields)
            columns.push_back({CMyString(name), static_cast<uint32_t>(columns.size()), {}});
        bench_.sources.sources = {
            {.name = u"SignPosts",
             .table = MakeCounted<MemoryTable>(columns, std::vector<MemoryTable::Rows>{{row}})}};
    }

    bench::PhraseBench bench_{{{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}, {'D', {3, 0}}, {'E', {4, 0}}},
                              {{"AB", u"", {{u"SIGN_ID", kNoSign}}},
                               {"BC", u"", {{u"SIGN_ID", 0}, {u"ROADGROUP", 4}}},
                               {"CD", u"", {{u"SIGN_ID", 0}}},
                               {"DE", u"", {{u"SIGN_ID", 1}}}},
                              "AB BC CD DE"};
};

CRDataType Text(const char16_t* text) {
    return CRDataType(CMyString(text));
}

TEST_F(SignWords, TellWhereASignPoints) {
    EXPECT_EQ(bench_.Write(u"{Go} ({ to } #Destination)"), "Go") << "without a table of signs";
    SetSigns({u"Toward1", u"Toward2", u"Toward4"}, {Text(u" York "), Text(u"Leeds"), Text(u"Hull")});
    EXPECT_EQ(bench_.Write(u"#Destination"), "York / Leeds");
    EXPECT_EQ(bench_.Write(u"{Go} ({ to } #Destination)", 0), "Go") << "without a sign";
    EXPECT_EQ(bench_.Write(u"{Go} ({ to } #Destination)", 3), "Go") << "the table lacks the sign";
    SetSigns({u"Toward0", u"Toward2"}, {Text(u"  "), Text(u"Leeds")});
    EXPECT_EQ(bench_.Write(u"#Destination"), "somewhere");
    bench_.items[0].values.sequenceEndRoad = 2;
    EXPECT_EQ(bench_.Write(u"#Destination", 0), "somewhere") << "behind a roundabout";
    bench_.items[1].position.fraction = 0.5;
    EXPECT_EQ(bench_.Write(u"#Destination"), "") << "within a street";
}

TEST_F(SignWords, TellRoadsWithTheirDirections) {
    SetSigns({u"Branch0", u"Branch0Dir", u"Branch1", u"Branch1Dir", u"Branch2"},
             {Text(u"A1"), Text(u"North"), Text(u"M62"), CRDataType(7), Text(u"B6")});
    EXPECT_EQ(bench_.Write(u"#Branch"), "A1 North / M62");
    EXPECT_EQ(bench_.Write(u"#SignpostExit"), "");
    SetSigns({u"ExitName"}, {Text(u"12a")});
    EXPECT_EQ(bench_.Write(u"#SignpostExit"), "12a");
    EXPECT_EQ(bench_.Write(u"#SignpostExit", 3), "");
}

}  // namespace
