/*
 * Checks the words that read their parameters at another place than the current item: at an
 * origin, a neighboring position, a system key, an intersection or a door. The places come from
 * the route or from the recognition data of the item, and a place that cannot be found leaves the
 * word empty. Stops and misspelled places are covered at the end.
 */
#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "framework/object/error.h"
#include "platform/utf8.h"

namespace {

using bench::MakePositionWord;
using bench::PhraseBench;

TEST(PlaceWords, TellOfOtherPlaces) {
    PhraseBench bench;
    auto& words = bench.style.tokens;
    words[u"AtEnd"] = MakePositionWord({{TokenParam::origin, u"eOTEnd"}});
    words[u"Before"] =
        MakePositionWord({{TokenParam::origin, u"eotbegin"}, {TokenParam::position, u"ePTPrevious"}});
    words[u"AtSecond"] = MakePositionWord({{TokenParam::origin, u"Second"}});
    // Without an origin of its own, this word changes nothing when it stands alone, but inside
    // #Before it yields Low Street.
    words[u"Here"] = MakePositionWord({{TokenParam::position, u"ePTPrevious"}});
    words[u"AtGoal"] =
        MakePositionWord({{TokenParam::systemKey, u"eSKTDestination"}, {TokenParam::origin, u"eOTEnd"}});
    // The number under which the recognition data below stores the end for this origin.
    const uint32_t second = bench.origins.GetNumber(u"Second");
    bench.town.junctionNames = {{'B', u"First Cross"}, {'C', u"Second Cross"}};
    const struct {
        const char16_t* phrase;
        const char* text;
    } cases[] = {
        {u"#AtEnd(NAME)", "Mid Street"},
        {u"#Before(NAME, {, }, #Here(NAME))", "Low Street, Low Street"},
        {u"#Here(NAME)", "West Road"},
        {u"#Intersection(NAME)", "First Cross"},
        {u"#Intersection(#AtEnd(NAME))", "Second Cross"},
        {u"#AtEnd(#Intersection(NAME))", "Second Cross"},
        {u"#AtSecond(NAME)", ""},
        {u"{Go} ({ to } #AtGoal(NAME))", "Go"},
        {u"{Go} ({ through } #Door(NAME))", "Go"},
        {u"{Go} ({ on} #Intersection({}))", "Go on"},
    };
    for (const auto& [phrase, text] : cases)
        EXPECT_EQ(bench.Write(phrase), text) << platform::ToUtf8(phrase);
    EXPECT_EQ(bench.Write(u"#Before(NAME)", 0), "") << "nothing lies before the route";

    bench.items[1].maneuverEndRoad = 2;
    EXPECT_EQ(bench.Write(u"NAME"), "Mid Street") << "on which the maneuver ends";
    // The route has no road 3, so NAME has no place to be read from.
    bench.items[1].maneuverEndRoad = 3;
    EXPECT_EQ(bench.Write(u"NAME"), "") << "behind the route";
    CRecognitionData& data = bench.items[1].data;
    data.Set(DataKey::maneuverEnd, 0.0, second);
    data.Set(DataKey::destination, 2.0);
    data.Set(DataKey::doorJunction, 1.0);
    // The maneuver still ends behind the route here, so plain NAME would be empty. These words
    // take their places from the data set above: road 0, road 2 and junction 1.
    EXPECT_EQ(bench.Write(u"#AtSecond(NAME) {, } #AtGoal(NAME) {, } #Door(NAME) #Door({!})"),
              "Low Street, Mid Street, West Road!");
    // Halfway along a street there is no junction to name.
    bench.items[1].position.fraction = 0.5;
    EXPECT_EQ(bench.Write(u"#Intersection(NAME)"), "") << "within a street";
}

TEST(PlaceWords, TellOfAStop) {
    PhraseBench bench;
    for (const auto& [key, phrase] : {std::pair(TokenResourceKey::sideLeft, u"{on the left}"),
                                      {TokenResourceKey::sideRight, u"{on the right}"}}) {
        bench.language.strings[phrase] = phrase;
        // The token refers to the phrase by its key in the strings of the language, which is again
        // its own text.
        bench.style.tokens[u"StopSide"].phrases[static_cast<uint32_t>(key)] = phrase;
    }
    CDirStopI& stop = bench.town.GetPath().stops.front();
    stop.name = u"Home";
    using enum CDirStopI::Side;
    for (const auto& [side, text] : {std::pair(none, "1. Home, side 1"),
                                     {left, "1. Home on the left, side 2"},
                                     {right, "1. Home on the right, side 1"}}) {
        stop.side = side;
        // The facts are derived from the path, so they have to be computed again after each change
        // of the side.
        bench.facts.Compute(bench.town.GetPath());
        EXPECT_EQ(bench.Write(u"#ItemNumber {. } #StopName ({ } #StopSide) {, side } #StreetSide", 0), text);
    }
}

TEST(PlaceWords, KnowTheirPlaces) {
    PhraseBench bench;
    // "eOTEnd" is a proper origin, but not a position; a word must suit the parameter it is given
    // for. The fault already shows on compiling.
    for (const auto& [parameter, word] : {std::pair(TokenParam::origin, u"Nowhere"),
                                          {TokenParam::position, u"eOTEnd"},
                                          {TokenParam::elementType, u"Street"},
                                          {TokenParam::systemKey, u"eSKT"}}) {
        bench.style.tokens[u"There"] = MakePositionWord({{parameter, word}});
        EXPECT_THROW(bench.factory.CompileText(u"#There(NAME)"), CXJExceptionEx) << platform::ToUtf8(word);
    }
}

}  // namespace
