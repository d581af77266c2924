/*
 * Checks the words that look at the roads around a junction: the names that meet there, what the
 * road connects to, the restriction on it and the number of an exit. The tests place the numbers
 * that a recognizer would supply directly into the data of an item, then write a phrase for that
 * item. Crossing shares one small town between its tests, while the roundabout brings its own.
 */
#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "framework/object/error.h"

namespace {

using bench::PhraseBench;

/// A word of the style with one phrase and one parameter.
CDirConfigTokenI MakeWord(const std::u16string& phrase, TokenParam parameter = {},
                          const std::u16string& value = {}) {
    CDirConfigTokenI word;
    word.phrases[0] = phrase;
    // With the default arguments this stores an empty value under the parameter whose number is 0.
    word.parameters[static_cast<uint32_t>(parameter)] = value;
    return word;
}

/// From A to C, past B:
///
///        D
///        |
///     A==B==C
///        |
///        E
class Crossing : public testing::Test {
protected:
    Crossing() {
        // Each name after the first has its own brackets, so the comma goes away together with a
        // missing name: three names give two commas.
        bench_.language.strings[u"Join"] =
            u"#String(0) ({, } #String(1)) ({, } #String(2)) ({, } #String(3))";
        bench_.style.tokens[u"CrossNames"] = MakeWord(u"Join");
    }

    // Main and MAIN differ only in case and count as one name. EXIT is present on AB, but empty.
    PhraseBench bench_{{{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}, {'D', {1, 1}}, {'E', {1, -1}}},
                       {{"AB", u"Main", {{u"EXIT", std::u16string()}, {u"ROUTE", std::u16string(u"A1")}}},
                        {"BC", u"Oak", {{u"ROUTE", std::u16string(u"B2")}}},
                        {"BD", u"MAIN"},
                        {"EB", u"Elm"}},
                       "AB BC"};
};

TEST_F(Crossing, NamesEachRoadOnce) {
    CRouteItemI& item = bench_.items[1];
    EXPECT_EQ(bench_.Write(u"{Go} ({ past } #CrossNames)"), "Go") << "without a connecting road";
    item.data.Set(DataKey::relatedElement, 1.0);
    // Four streets meet at B, but Main is named once.
    EXPECT_EQ(bench_.Write(u"#CrossNames"), "Oak, Main, Elm");
    item.maneuverEndRoad = 1;
    // The single name is now spelled as on BD.
    EXPECT_EQ(bench_.Write(u"#CrossNames"), "Oak, MAIN, Elm");
    item.data.Set(DataKey::relatedElement, 0.0);
    EXPECT_EQ(bench_.Write(u"#CrossNames"), "Main, Oak") << "no road leads there";
    item.data.Set(DataKey::relatedElement, 7.0);
    EXPECT_EQ(bench_.Write(u"#CrossNames"), "Oak") << "no such road";
    // Puts the end of the maneuver back, while the related element is still 7, which is no road.
    // #AtStart and #AtEnd must therefore find the junction themselves.
    item.maneuverEndRoad.reset();
    bench_.style.tokens[u"AtStart"] = bench::MakePositionWord({{TokenParam::origin, u"eOTBegin"}});
    bench_.style.tokens[u"AtEnd"] = bench::MakePositionWord({{TokenParam::origin, u"eOTEnd"}});
    EXPECT_EQ(bench_.Write(u"#AtStart(#CrossNames)", 1), "Oak, Main, Elm");
    // The end of item 0 is the start of item 1, hence the same names.
    EXPECT_EQ(bench_.Write(u"#AtEnd(#CrossNames)", 0), "Oak, Main, Elm");
    EXPECT_EQ(bench_.Write(u"#AtEnd(#CrossNames)", 1), "") << "the route ends there";
}

TEST_F(Crossing, TellsWhatTheRoadConnectsTo) {
    // The attributes are tried in order, with or without a space after the comma: NOSUCH is
    // unknown, EXIT has no value, so ROUTE of the next street is written.
    bench_.style.tokens[u"Connection"] = MakeWord(u"", TokenParam::indirectAttributes, u"NOSUCH, EXIT,ROUTE");
    EXPECT_EQ(bench_.Write(u"#Connection", 0), "B2");
    bench_.style.tokens[u"Connection"] = MakeWord(u"", TokenParam::indirectAttributes, u"EXIT");
    EXPECT_EQ(bench_.Write(u"{On} ({ to } #Connection)", 0), "On");
}

TEST_F(Crossing, NamesTheRestrictionThatIsViolated) {
    // Without a restriction in the data the word throws and is not just empty.
    EXPECT_THROW(bench_.Write(u"#Restriction"), CXJExceptionEx);
    // The data holds the number of the attribute, and the word writes its name.
    bench_.items[1].data.Set(DataKey::restriction, *bench_.town.FindAttribute(u"ROUTE"));
    EXPECT_EQ(bench_.Write(u"#Restriction"), "ROUTE");
}

/// A roundabout with exits at P, R and S, and a road that only comes in at Q. The route turns at Z and comes
/// back through it.
TEST(Roundabouts, CountTheirExits) {
    // The ring runs one way from P through Q, R and S back to P.
    const auto ring = [](const char* ends) {
        return bench::Street{.ends = ends, .name = {}, .values = {{u"ROADGROUP", 4}}, .isOneWay = true};
    };
    const std::map<char, SGeoPoint> junctions{{'A', {-2, 0}}, {'P', {-1, 0}}, {'Q', {0, -1}}, {'R', {1, 0}},
                                              {'S', {0, 1}},  {'X', {0, -2}}, {'Y', {2, 0}},  {'Z', {0, 2}}};
    const std::vector<bench::Street> streets{ring("PQ"), ring("QR"), ring("RS"),
                                             ring("SP"), {"AP"},     {.ends = "XQ", .isOneWay = true},
                                             {"RY"},     {"SZ"}};
    PhraseBench bench(junctions, streets, "AP PQ QR RS SZ ZS SP PA");
    EXPECT_EQ(bench.Write(u"{Leave} ({ by exit } #ExitNumber)"), "Leave");
    // The number is the road on which the route leaves, SZ. On the way there, Q does not count
    // because XQ only leads in, so R is the first exit and S the second.
    bench.items[1].data.Set(DataKey::sequenceEnd, 4.0);
    EXPECT_EQ(bench.Write(u"#ExitNumber"), "2");
    // On the way back the route enters at S and leaves by PA at the very next junction.
    bench.items[6].data.Set(DataKey::sequenceEnd, 7.0);
    EXPECT_EQ(bench.Write(u"#ExitNumber", 6), "1");
}

}  // namespace
