/*
 * Writes phrases for items of small routes and checks which turn, fork, road, door or compass word
 * comes out, and which maneuver the bench has noted meanwhile. The words take what they need from
 * the data of an item where it is set, and otherwise from the network. Tests edit the items in
 * place and write again, so an expectation may depend on the edits above it. Where the default
 * route has the wrong shape, a test draws its own.
 */
#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "platform/utf8.h"

namespace {

using bench::PhraseBench;
using enum ManeuverType;

class TurnWords : public testing::Test {
protected:
    /// A word of the style that chooses among cases, by their values.
    void AddSelect(const char16_t* name, TokenFeed feed,
                   std::vector<std::tuple<int32_t, const char16_t*, std::optional<ManeuverType>>> cases) {
        // Puts the word into the style and its phrases into the language, since a case has just
        // the name of its phrase.
        CDirConfigTokenI word{.type = TokenType::select, .feed = feed};
        for (const auto& [value, phrase, maneuver] : cases) {
            // The text of a phrase is its own name in braces, so the case "left" writes "left" and
            // shows which case was chosen.
            bench_.language.strings[phrase] = std::u16string(u"{") + phrase + u"}";
            word.cases.push_back({value, maneuver, phrase});
        }
        bench_.style.tokens[name] = word;
    }

    PhraseBench bench_;
};

TEST_F(TurnWords, NoteWhatTheySay) {
    // The middle is given bearLeft, so that its maneuver can be told from those of the two forks.
    AddSelect(u"Fork", TokenFeed::forkSide,
              {{1, u"left", forkLeft}, {2, u"right", forkRight}, {0, u"middle", bearLeft}});
    const auto tell = [&](const char16_t* phrase, size_t item) {
        // Maneuvers add up while phrases are written. Without the reset, the turn of an earlier
        // call would join the next one.
        bench_.maneuver.reset();
        bench_.Write(phrase, item);
        return bench_.maneuver;
    };
    EXPECT_EQ(tell(u"#TurnWord", 1), turnRight);
    // Two turns of one phrase make a pair: right and right become turnRightRight.
    EXPECT_EQ(tell(u"#TurnWord #TurnWord", 1), turnRightRight);
    // Select takes its first alternative, which has a text, so the turn word behind it leaves no
    // maneuver.
    EXPECT_EQ(tell(u"#Select({Turn}, #TurnWord)", 1), std::nullopt) << "what is not said";
    EXPECT_EQ(tell(u"#TurnWord ALT_NAME", 1), turnRight) << "it has been said, though the line vanishes";
    EXPECT_EQ(tell(u"#TurnWord", 3), std::nullopt) << "the route leads nowhere";
    bench_.items[1].data.Set(DataKey::forkSide, ForkSide::right);
    // A fork does not pair with a turn. Of the two, the one said last stays, which the swapped
    // phrase below confirms.
    EXPECT_EQ(tell(u"#TurnWord #Fork", 1), forkRight);
    EXPECT_EQ(tell(u"#Fork #TurnWord", 1), turnRight);
    bench_.items[1].data.Set(DataKey::forkSide, ForkSide::center);
    // The middle case brings bearLeft, which does pair: right, then left, becomes turnRightLeft.
    EXPECT_EQ(tell(u"#TurnWord #Fork", 1), turnRightLeft);
}

TEST_F(TurnWords, GoByTheAngleThatIsKnown) {
    CRouteItemI& item = bench_.items[1];
    EXPECT_EQ(bench_.Write(u"#TurnWord"), "Turn right");
    // The first item is where the route starts, so no way leads into it and there is nothing to
    // turn from.
    EXPECT_EQ(bench_.Write(u"#TurnWord", 0), "Continue");
    // A copy, since the item is erased next and put back later.
    const CRouteItemI start = bench_.items.front();
    bench_.items.erase(bench_.items.begin());
    // The item at the turn now has index 0 and still turns: the start is known by its place on the
    // route, not by its index.
    EXPECT_EQ(bench_.Write(u"#TurnWord", 0), "Turn right") << "also when no line tells the start";
    bench_.items.insert(bench_.items.begin(), start);
    // An angle in the data goes before the drawn one. 200 reads as left and 90 as right, while 180
    // below belongs to neither.
    item.data.Set(DataKey::angle, 200.0);
    bench_.style.tokens[u"Second"] = bench::MakePositionWord({{TokenParam::origin, u"Second"}});
    // This angle is stored under the number of the origin Second. The word #Second makes the turn
    // word inside its parentheses read it instead of 200.
    item.data.Set(DataKey::angle, 90.0, bench_.origins.GetNumber(u"Second"));
    EXPECT_EQ(bench_.Write(u"#TurnWord {, then } #Second(#TurnWord)"), "Turn left, then Turn right");
    item.data.Set(DataKey::angle, 180.0);
    EXPECT_EQ(bench_.Write(u"#TurnWord"), "Continue") << "another angle";
    // The drawn route goes north, then east, which would be a right turn at B if AB were a street.
    constexpr int kElevator = 14;
    PhraseBench house({{'A', {0, 0}}, {'B', {0, 1}}, {'C', {1, 1}}},
                      {{"AB", u"", {{u"ROADGROUP", kElevator}}}, {"BC"}}, "AB BC");
    EXPECT_EQ(house.Write(u"#TurnWord"), "Continue") << "nobody turns in an elevator";
}

/// A few steps to the north, between two streets to the east.
TEST_F(TurnWords, GoByTheWayFromTheLineBefore) {
    // At B the way changes from east to north, at C from north to east. The step is short, but the
    // line at B has told it, so the turn at C is measured from it.
    PhraseBench bend({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {1, 0.001}}, {'D', {2, 0.001}}},
                     {{"AB"}, {"BC"}, {"CD"}}, "AB BC CD");
    EXPECT_EQ(bend.Write(u"#TurnWord", 1), "Turn left");
    EXPECT_EQ(bend.Write(u"#TurnWord", 2), "Turn right");
    // The rest lies at the same place as the turn at C and moves that item to index 3. The turn is
    // still measured from the line at B, as if the rest were not there.
    bend.items.insert(bend.items.begin() + 2, {.kind = ItemKind::restBreak, .position = {2, 0.0}});
    EXPECT_EQ(bend.Write(u"#TurnWord", 3), "Turn right") << "after a rest";
    PhraseBench corners({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {1, 1}}, {'D', {1.003, 1}}, {'E', {2, 1}}},
                        {{"AB"}, {"BC"}, {"CD"}, {"DE"}}, "AB BC CD DE");
    // The line at C goes, and the line at B now reaches to street 2, CD. The last turn is thus
    // measured from CD, which runs east as DE does. Measured from BC, which runs north, it would
    // be a right turn.
    corners.items.erase(corners.items.begin() + 2);
    corners.items[1].maneuverEndRoad = 2;
    EXPECT_EQ(corners.Write(u"#TurnWord", 2), "Continue") << "after a line that tells two turns";
}

TEST_F(TurnWords, FindForksThemselves) {
    // No fork side is set in the data. BD leaves B to the left of BC, so the word has to find in
    // the network that the route keeps right.
    PhraseBench fork({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}, {'D', {2, 0.5}}},
                     {{"AB"}, {"BC"}, {.ends = "BD", .isOneWay = true}}, "AB BC");
    fork.style.tokens[u"Fork"] = {.type = TokenType::select,
                                  .feed = TokenFeed::forkSide,
                                  .cases = {{static_cast<int32_t>(ForkSide::right), {}, u"sRight"}}};
    EXPECT_EQ(fork.Write(u"#Fork", 0), "");
    EXPECT_EQ(fork.Write(u"#Fork", 1), "Turn right");
}

TEST_F(TurnWords, ChooseByWhatWasRecognised) {
    // Without a road class in the data, the value is -1, and the case for it is written. Door has
    // no such case, so its part vanishes together with the blank.
    AddSelect(u"Road", TokenFeed::roadClass, {{12, u"stairs", {}}, {-1, u"unknown", {}}});
    AddSelect(u"Door", TokenFeed::doorTransition, {{1, u"enter", {}}});
    EXPECT_EQ(bench_.Write(u"#Road ({ } #Door(NAME))"), "unknown")
        << "a word of the style may have a known name";
    bench_.items[1].data.Set(DataKey::roadClass, RoadClass::stairs);
    bench_.items[1].data.Set(DataKey::doorAction, DoorTransition::enter);
    EXPECT_EQ(bench_.Write(u"#Road { } #Door"), "stairs enter");
}

TEST_F(TurnWords, TellTheCompass) {
    // The bounds are degrees clockwise from north. The sector "other" has a phrase as well, yet a
    // bearing to the west writes nothing.
    bench_.style.tokens[u"Azimuth"] = {.type = TokenType::sector,
                                       .feed = TokenFeed::azimuth,
                                       .sectors = {{SectorSpan::range, 0, 45, {}, u"north"},
                                                   {SectorSpan::range, 45, 135, {}, u"east"},
                                                   {.span = SectorSpan::other, .phrase = u"elsewhere"}}};
    for (const char16_t* name : {u"north", u"east", u"elsewhere"})
        bench_.language.strings[name] = std::u16string(u"{") + name + u"}";
    EXPECT_EQ(bench_.Write(u"#Azimuth", 1), "north");
    EXPECT_EQ(bench_.Write(u"#Azimuth", 2), "east");
    EXPECT_EQ(bench_.Write(u"#Azimuth", 0), "") << "west has no word";
    EXPECT_EQ(bench_.Write(u"#Azimuth", 3), "") << "the route ends";
    bench_.items[0].data.Set(DataKey::sequenceEnd, 0.0);
    bench_.items[1].data.Set(DataKey::sequenceEnd, 2.0);
    EXPECT_EQ(bench_.Write(u"#Azimuth", 1), "north") << "the bearing begins behind the item";
    // Both streets run east, at 90 degrees. AB has its direction in its name already, BC has no
    // name.
    PhraseBench named({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}},
                      {{"AB", u"East Main", {{u"NAME_DIRECTION", std::u16string(u"East")}}}, {"BC"}},
                      "AB BC");
    // Both copies are needed: the style holds the word Azimuth, the language holds the texts of
    // its phrases.
    named.style = bench_.style;
    named.language = bench_.language;
    EXPECT_EQ(named.Write(u"#Azimuth", 0), "") << "the name of the street tells it";
    EXPECT_EQ(named.Write(u"#Azimuth", 1), "east");
}

}  // namespace
