/*
 * Checks recognizers for single turns, double turns and turns over several streets, by comparing
 * their finds as text. Angles go clockwise from straight ahead, so 90 is a right turn and 270 a
 * left one; bearings go clockwise from north. Several tests drive the same streets both ways,
 * since places and angles must follow the direction of travel.
 */
#include <gtest/gtest.h>

#include "directions/bench/recognizer_bench.h"

namespace {

using namespace bench;

std::vector<Street> NameByEnds(std::vector<Street> streets) {
    // Streets without a name are called after their ends, so the name changes at each junction
    // between them. Names already given stay.
    for (Street& street : streets)
        if (street.name.empty()) street.name.assign(street.ends.begin(), street.ends.end());
    return streets;
}

const Junctions kStairway = ReadMap(R"(
    A---B
        |
        C---D
            |
            E)");

TEST(SimpleRecognizer, FindsWhereItsRuleBeginsToHold) {
    DrawnNetwork town(kStairway, {{"AB", u"Main"}, {"BC", u"Main"}, {"CD", u"Oak"}, {"DE", u"Elm"}});
    RecognizerBench bench(town, {kTurn});
    // The route bends at B too, but Main goes on there, so the first find is at C, where the name
    // changes.
    EXPECT_EQ(bench.Find("AB BC CD DE"), "C: simple road=CD; D: simple road=DE");
    EXPECT_EQ(bench.Find("ED DC CB BA"), "D: simple road=DC; C: simple road=CB");
    EXPECT_EQ(bench.Find("BC / CD"), "C: simple road=CD") << "also at a stop";
    EXPECT_EQ(bench.Find("CD", 0.2, 0.4), "");
    // This rule looks at the street before: CD is Oak, so it holds at D, where Oak is left behind.
    // The threshold comes back in the find as "near".
    const CDirConfigRecognizerI leave{u"Leave",
                                      RecognizerType::simple,
                                      {{RecognizerParam::closePointsThreshold, u"0.5"}},
                                      u"checkPreValue(NAME, Oak)"};
    EXPECT_EQ(RecognizerBench(town, {leave}).Find("AB BC CD DE"), "D: simple road=DE near=0.5");
}

TEST(SimpleRecognizer, FindsEventsWhenTheyAreWanted) {
    DrawnNetwork town(ReadMap(R"(
            X   Y
            |   |
    A---B---C---D---E)"),
                      {{"AB"}, {"BC"}, {"CD"}, {"DE"}, {"CX"}, {"DY"}});
    RecognizerBench bench(town, {kCross});
    // At B there is only one way on, while CX and DY make C and D crossings. The same path yields
    // nothing once events are not asked for.
    EXPECT_EQ(bench.Find("AB BC CD DE"), "C: simple road=CD; D: simple road=DE");
    EXPECT_EQ(bench.FindOnPath(false), "");
}

TEST(ComplexRecognizer, FindsTwoTurnsInQuickSuccession) {
    DrawnNetwork town(kStairway, NameByEnds({{"AB"}, {"BC"}, {"CD"}, {"DE"}}));
    RecognizerBench bench(town, {kDouble});
    // The route goes east, south and east again: right at B, which is 90, then left at C, which is
    // 270. On the way back it is again first right, then left.
    EXPECT_EQ(bench.Find("AB BC CD"), "B-C: double road=BC angle=90 then angle=270 until=CD");
    EXPECT_EQ(bench.Find("DC CB BA"), "C-B: double road=CB angle=90 then angle=270 until=BA");
    EXPECT_EQ(bench.Find("AB BC / CD"), "") << "the second turn lies behind a stop";
    // The name changes only at C in this town, so the bend at B does not count as a turn.
    DrawnNetwork corner(kStairway, {{"AB", u"Main"}, {"BC", u"Main"}, {"CD", u"Oak"}, {"DE", u"Oak"}});
    EXPECT_EQ(RecognizerBench(corner, {kDouble}).Find("AB BC CD DE"), "") << "there is only one turn";
    CDirConfigRecognizerI near = kDouble;
    // BC, the street between the two turns, is one mile long: too long for 0.9, but within
    // 0.9999999 once rounding is allowed for.
    near.parameters[RecognizerParam::distanceThreshold] = u"0.9";
    EXPECT_EQ(RecognizerBench(town, {near}).Find("AB BC CD"), "");
    near.parameters[RecognizerParam::distanceThreshold] = u"0.9999999";
    EXPECT_NE(RecognizerBench(town, {near}).Find("AB BC CD"), "") << "lengths are rounded";
}

TEST(ManeuverRecognizer, JoinsTheStreetsOfATurn) {
    const std::map<std::u16string, Value> link{{u"MANEUVERCLASS", 2}};
    DrawnNetwork town(ReadMap(R"(
    A---B---F
          \
            C
            |
            D---E)"),
                      {{"AB"}, {"BC", u"", link}, {"CD", u"", link}, {"DE"}, {"BF"}});
    RecognizerBench bench(town, {kLink});
    // Two turns of 45 degrees to the right add up to 90. Going on into DE adds a left turn, and
    // with turns to both sides nothing is found. On the way from D to A both go left, which gives
    // 360 - 90 = 270.
    EXPECT_EQ(bench.Find("AB BC CD"), "B-C: angle=90 until=CD") << "up to the last street at most";
    EXPECT_EQ(bench.Find("AB BC CD DE"), "") << "it turns to both sides";
    EXPECT_EQ(bench.Find("ED DC CB BF"), "") << "so does the way back";
    EXPECT_EQ(bench.Find("DC CB BA"), "C-B: angle=270 until=BA");
}

TEST(IntersectionRecognizer, TellsTheSharpestTurn) {
    const std::map<std::u16string, Value> inner{{u"MANEUVERCLASS", 1}};
    DrawnNetwork town(ReadMap(R"(
    A---B---F
          \
            C
            |
            D---E)"),
                      {{"AB"}, {"BC", u"", inner}, {"CD", u"", inner}, {"DE"}, {"BF"}});
    RecognizerBench bench(town, {kInner});
    // Unlike the recognizer above, this one accepts turns to both sides and adds them up: 45 + 45
    // - 90 = 0. The turn into DE is the sharpest. From E to F it is 90 - 45 + 135 = 180, with the
    // sharpest turn into BF.
    EXPECT_EQ(bench.Find("AB BC CD DE"), "B-D: road=DE angle=0 sharpest=DE until=DE");
    EXPECT_EQ(bench.Find("ED DC CB BF"), "D-B: road=BF angle=180 sharpest=BF until=BF");
    EXPECT_EQ(bench.Find("AB BC"), "B: road=BC angle=45 sharpest=BC until=BC");
}

TEST(TurningArcRecognizer, LeadsFromItsStartIntoTheNextRoad) {
    const std::map<std::u16string, Value> arc{{u"ROADGROUP", 11}, {u"CURVE_ANGLE", 30.0}};
    DrawnNetwork town(kStairway, {{"AB"}, {"BC", u"", arc}, {"CD"}, {"DE"}});
    RecognizerBench bench(town, {kArc});
    // The angle is CURVE_ANGLE in both directions, while the bearing follows the drive: BC goes
    // south, 180, and CB north, 0. Without a next street in the same leg, "to" is left out.
    EXPECT_EQ(bench.Find("AB BC CD"), "B-C: arc angle=30 bearing=180 to=CD");
    EXPECT_EQ(bench.Find("DC CB BA"), "C-B: arc angle=30 bearing=0 to=BA");
    EXPECT_EQ(bench.Find("AB BC / CD"), "B-C: arc angle=30 bearing=180");
    EXPECT_EQ(bench.Find("AB BC"), "B-C: arc angle=30 bearing=180");
    EXPECT_EQ(bench.Find("BC CD", 0.5), "") << "the route does not come in at its start";
}

}  // namespace
