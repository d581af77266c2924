/*
 * Puts a small table of signs or exits into the sources of a bench, has the bench write a phrase
 * for one item of a route, and compares the text. The fixture gives its sign words one phrase and
 * one street attribute, whose value picks a record of the table. Changes to the tables and items
 * of a bench stay for the expectations below them, so the order of the lines within a test
 * matters. The test of exits has a bench of its own and gives it a new table for each set of
 * exits.
 */
#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "tables/record_list.h"
#include "values/memory_table.h"
#include "values/shapes/stored_shape.h"

namespace {

constexpr int kNoSign = -1;

/// From A to D, with a sign at B and a roundabout street before C.
class SignWords : public testing::Test {
protected:
    // The three words get the same phrase and parameter, so what sets them apart is the name of
    // the word: it decides which fields of the sign are read.
    SignWords() {
        for (const char16_t* name : {u"Destination", u"Branch", u"SignpostExit"}) {
            CDirConfigTokenI& word = bench_.style.tokens[name];
            word.phrases[0] = u"Join";
            word.parameters[static_cast<uint32_t>(TokenParam::signIdAttribute)] = u"SIGN_ID";
        }
        // There is room for two texts. The first falls back to "somewhere", and the second brings
        // its " / " along or vanishes with it.
        bench_.language.strings[u"Join"] = u"#Select(#String(0), {somewhere}) ({ / } #String(1))";
    }
    // Replaces the sources by one table with a single row, which has the record number 0. The
    // values of the row belong to the fields by position, so both lists need the same length and
    // order.
    void SetSigns(const std::vector<std::u16string>& fields, std::vector<CRDataType> row) {
        std::vector<CAttField> columns;
        // The size is read before the column is added, so the fields are numbered 0, 1, 2 and so
        // on.
        for (const std::u16string& name : fields)
            columns.push_back({CMyString(name), static_cast<uint32_t>(columns.size()), {}});
        bench_.sources.sources = {
            {.name = u"SignPosts",
             .table = MakeCounted<MemoryTable>(columns, std::vector<MemoryTable::Rows>{{row}})}};
    }

    // The number of a sign is a record number. AB has none, BC and CD share record 0, and DE asks
    // for record 1, which a table of one row lacks.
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
    // The part in parentheses goes away as a whole, with its " to ", when the word in it has no
    // text.
    EXPECT_EQ(bench_.Write(u"{Go} ({ to } #Destination)"), "Go") << "without a table of signs";
    SetSigns({u"Toward1", u"Toward2", u"Toward4"}, {Text(u" York "), Text(u"Leeds"), Text(u"Hull")});
    // Blanks around a town are cut off. Hull does not show, since the phrase has places for two
    // texts.
    EXPECT_EQ(bench_.Write(u"#Destination"), "York / Leeds");
    EXPECT_EQ(bench_.Write(u"{Go} ({ to } #Destination)", 0), "Go") << "without a sign";
    EXPECT_EQ(bench_.Write(u"{Go} ({ to } #Destination)", 3), "Go") << "the table lacks the sign";
    // Toward0 is blank and Toward1 is missing. Leeds behind that gap is not used, so the phrase
    // falls back to its own word.
    SetSigns({u"Toward0", u"Toward2"}, {Text(u"  "), Text(u"Leeds")});
    EXPECT_EQ(bench_.Write(u"#Destination"), "somewhere");
    // The end 2.0 is the start of CD, and the street just before it is the roundabout BC. With the
    // end 1.0 below, the street before the sign is AB, an ordinary road, and the sign is not told.
    bench_.items[0].data.Set(DataKey::sequenceEnd, 2.0);
    EXPECT_EQ(bench_.Write(u"#Destination", 0), "somewhere") << "behind a roundabout";
    bench_.items[0].data.Set(DataKey::sequenceEnd, 1.0);
    EXPECT_EQ(bench_.Write(u"#Destination", 0), "") << "behind another road";
    bench_.items[1].position.fraction = 0.5;
    EXPECT_EQ(bench_.Write(u"#Destination"), "") << "within a street";
}

TEST_F(SignWords, TellRoadsWithTheirDirections) {
    // The direction of A1 is a text and follows its road. That of M62 is a number and is left out.
    // B6 would be the third text.
    SetSigns({u"Branch0", u"Branch0Dir", u"Branch1", u"Branch1Dir", u"Branch2"},
             {Text(u"A1"), Text(u"North"), Text(u"M62"), CRDataType(7), Text(u"B6")});
    EXPECT_EQ(bench_.Write(u"#Branch"), "A1 North / M62");
    // Without the field ExitName the word writes nothing, not even the "somewhere" of its phrase.
    EXPECT_EQ(bench_.Write(u"#SignpostExit"), "");
    SetSigns({u"ExitName"}, {Text(u"12a")});
    EXPECT_EQ(bench_.Write(u"#SignpostExit"), "12a");
    EXPECT_EQ(bench_.Write(u"#SignpostExit", 3), "");
}

/// Exits of a motorway at places of a map. Every search finds all of them, as candidates.
class ExitTable : public MemoryTable {
public:
    // The field numbers 0 and 1 have to agree with shapeField and labelField of the source in the
    // test.
    explicit ExitTable(const std::map<std::u16string, SGeoPoint>& exits)
        : MemoryTable({{u"SHAPE", 0, {}}, {u"EXIT", 1, {}}}, {MakeRows(exits)}) {}

    // The search is ignored, so the word under test must measure the distances itself to find the
    // nearest exit.
    CMyUnkPtr<CCommonRecordIDBrowserI> QueryRecords(const SRecordSearch&) override {
        std::vector<SRecordPlace> places;
        for (uint32_t record = 0; record < GetRecordCount(); ++record)
            places.push_back(*CrackRecordID(record));
        return MakeCounted<CRecordList>(std::move(places));
    }

private:
    // The map sorts the exits by name, so 12 is the first row. A word that took the first
    // candidate would write 12 where 13 is expected.
    static Rows MakeRows(const std::map<std::u16string, SGeoPoint>& exits) {
        Rows rows;
        for (const auto& [name, place] : exits) {
            auto shape = MakeCounted<CStShpF64Im>();
            shape->AddPart({&place, 1});
            rows.push_back({CMyUnkPtr<CShapeF64I>(shape), CMyString(name)});
        }
        return rows;
    }
};

TEST(EnterPoints, AreTheNearestOfATable) {
    bench::PhraseBench bench;
    const auto write = [&](const std::map<std::u16string, SGeoPoint>& exits) {
        bench.sources.sources = {
            {.name = u"exits", .table = MakeCounted<ExitTable>(exits), .shapeField = 0, .labelField = 1}};
        return bench.Write(u"{Enter} ({ at } #EnterPoint)");
    };
    // A reference, so that the parameters added below reach the style that the bench uses.
    auto& parameters = bench.style.tokens[u"EnterPoint"].parameters;
    // The source is called "exits": its name is found whatever the case of the letters.
    parameters[static_cast<uint32_t>(TokenParam::dataSource)] = u"Exits";
    EXPECT_ANY_THROW(write({})) << "without a distance";
    parameters[static_cast<uint32_t>(TokenParam::maxDistance)] = u"0.25";
    // Measured from 0, 0, the exits are 0.1, 0.05 and 0.2 away. All are within 0.25, and 13 is the
    // nearest.
    EXPECT_EQ(write({{u"12", {0.1, 0}}, {u"13", {0, 0.05}}, {u"14", {-0.2, 0}}}), "Enter at 13");
    // An exit at exactly 0.25 is too far: the limit itself does not count.
    EXPECT_EQ(write({{u"12", {0.25, 0}}}), "Enter") << "as far as the distance";
    // A missing source leaves the word without text, while a missing distance is an error.
    bench.sources.sources.clear();
    EXPECT_EQ(bench.Write(u"{Enter} ({ at } #EnterPoint)"), "Enter");
}

}  // namespace
