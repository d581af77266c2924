/*
 * Checks the ways in which a route may turn back: on the spot, over a connecting street or ramp,
 * within a street that bends around, and around a roundabout. The road of a find is the street
 * that begins where the turn does. CarriagewaysTest shares one map among its tests, and its Draw
 * hands out a new list of streets, which a test may change before it builds its town.
 */
#include <gtest/gtest.h>

#include "directions/bench/recognizer_bench.h"

namespace {

using namespace bench;

TEST(UTurnRecognizer, FindsTurnsOnTheSpot) {
    // Toward each quarter, as angles there go around.
    for (const auto& [x, y] :
         std::initializer_list<SGeoPoint>{{0, 1}, {1, 0}, {0, -1}, {-1, 0}, {-0.01, 1}}) {
        // Far from the origin, as on maps in metres, coordinates are rounded.
        for (const double origin : {0.0, 5e6}) {
            // Puts the places in a row from the origin. The direction (-0.01, 1) is about 359.4
            // degrees, just beside the jump from 360 to 0. Near 5e6 a double has steps of about
            // 1e-9, so points a thousandth of a mile apart no longer lie exactly on the line.
            const auto at = [&, x = x, y = y](double miles) {
                return SGeoPoint{origin + miles * x, origin + miles * y};
            };
            DrawnNetwork town({{'A', at(0)}, {'B', at(1)}, {'C', at(2)}}, {{"AB", u"Main"}, {"BC", u"Main"}});
            RecognizerBench bench(town, {kUTurn});
            const testing::Message where = testing::Message()
                                           << "toward " << x << ' ' << y << " from " << origin;
            EXPECT_EQ(bench.Find("AB BA"), "B: uTurn road=BA") << where;
            EXPECT_EQ(bench.Find("CB BC"), "B: uTurn road=BC") << where;
            EXPECT_EQ(bench.Find("AB BC CB BA"), "C: uTurn road=CB") << where;
            EXPECT_EQ(bench.Find("AB /0.5 BA"), "BA.5: uTurn road=BA") << where;
            // The stop lies 0.001 along AB. The find counts along BA, the way back, so its place
            // is 1 - 0.001 = 0.999.
            EXPECT_EQ(bench.Find("AB /0.001 BA"), "BA.999: uTurn road=BA") << where << " over a few metres";
            EXPECT_EQ(bench.Find("AB BC"), "") << where;
        }
    }
}

/// A street with two carriageways and what lies between them.
///
///     A---B---C
///         |
///     E---D---F
class CarriagewaysTest : public testing::Test {
protected:
    static inline const Junctions kMap = ReadMap(R"(
    A---B---C
        |
    E---D---F)");
    // AB and BC lead east, DE and FD west, and BD joins them. The tests change streets by their
    // index, AB at 0, BD at 2 and DE at 3, so this order must stay.
    static std::vector<Street> Draw(std::u16string back = u"Main", int linkClass = 3) {
        return {{"AB", u"Main"},
                {"BC", u"Main"},
                {"BD", u"Link", {{u"ROADGROUP", linkClass}}},
                {"DE", back},
                {"FD", back}};
    }
};

TEST_F(CarriagewaysTest, FindsTurnsOverAnotherStreet) {
    DrawnNetwork town(kMap, Draw());
    RecognizerBench bench(town, {kUTurn});
    // East, south and then west: two turns to the same side with the same name before and behind
    // BD. If the route goes on east at D, has a stop there or comes into Oak, it is no U-turn.
    EXPECT_EQ(bench.Find("AB BD DE"), "B-D: uTurn road=BD");
    EXPECT_EQ(bench.Find("FD DB BC"), "D-B: uTurn road=DB");
    EXPECT_EQ(bench.Find("CB BD DF"), "B-D: uTurn road=BD") << "to the left";
    EXPECT_EQ(bench.Find("AB BD DF"), "") << "it goes on the same way";
    EXPECT_EQ(bench.Find("AB BD / DE"), "") << "behind a stop";
    DrawnNetwork other(kMap, Draw(u"Oak"));
    EXPECT_EQ(RecognizerBench(other, {kUTurn}).Find("AB BD DE"), "");
}

TEST_F(CarriagewaysTest, FindsTurnsOverARamp) {
    // With class 0 the link BD is a ramp, and connectionThreshold limits its length, which is one
    // mile here.
    DrawnNetwork town(kMap, Draw(u"Main", 0));
    RecognizerBench bench(town, {kUTurn});
    EXPECT_EQ(bench.Find("AB BD DE"), "B-D: uTurn road=BD");
    EXPECT_EQ(bench.Find("AB BD DF"), "");
    CDirConfigRecognizerI near = kUTurn;
    near.parameters[RecognizerParam::connectionThreshold] = u"0.9";
    EXPECT_EQ(RecognizerBench(town, {near}).Find("AB BD DE"), "") << "the ramp is too long";
    near.parameters[RecognizerParam::connectionThreshold] = u"0.9999999";
    EXPECT_NE(RecognizerBench(town, {near}).Find("AB BD DE"), "") << "lengths are rounded";
    std::vector<Street> streets = Draw(u"Main", 0);
    // This is DE, the street behind the ramp. It is still called Main, but its class now differs
    // from that of AB.
    streets[3].values = {{u"ROADGROUP", 2}};
    DrawnNetwork other(kMap, streets);
    EXPECT_EQ(RecognizerBench(other, {kUTurn}).Find("AB BD DE"), "") << "onto another kind of road";
}

TEST_F(CarriagewaysTest, FindsTurnsIntoTheOtherCarriageway) {
    // The street itself bends around, from B to D.
    const struct {
        // The azimuths need only be close: 359 and 2 are 3 degrees apart across north and pass,
        // while 90 and 96 are 6 apart and do not. The last two cases change one value each of the
        // first, to show that BD must be one-way and that the name must go on.
        double ahead;
        double back;
        int isOneWay;
        const char16_t* name;  ///< of the road behind D
        const char* found;
    } cases[] = {{90, 90, 1, u"Main", "B: uTurn road=BD"},
                 {359, 2, 1, u"Main", "B: uTurn road=BD"},
                 {90, 96, 1, u"Main", ""},
                 {90, 90, 0, u"Main", ""},
                 {90, 90, 1, u"Oak", ""}};
    for (const auto& [ahead, back, isOneWay, name, found] : cases) {
        std::vector<Street> streets = Draw(name);
        streets[0].values = {{u"FROMAZIMUTH", ahead}};
        streets[2] = {"BD", u"Main", {{u"TOAZIMUTH", back}, {u"ONE_WAY", isOneWay}}};
        DrawnNetwork town(kMap, streets);
        EXPECT_EQ(RecognizerBench(town, {kUTurn}).Find("AB BD DE"), found) << ahead << ' ' << back;
    }
}

TEST(UTurnRecognizer, FindsTurnsAroundARoundabout) {
    const std::map<std::u16string, Value> circle{{u"ROADGROUP", 4}};
    DrawnNetwork town(ReadMap(R"(
    E---D---C---Y---G
            |   |
        A---B---X)"),
                      {{"AB", u"Main"},
                       {"CD", u"Main"},
                       {"DE", u"Main"},
                       {"YG", u"Main"},
                       {"BX", u"", circle},
                       {"XY", u"", circle},
                       {"YC", u"", circle},
                       {"CB", u"", circle}});
    RecognizerBench bench(town, {kUTurn});
    // The route comes in going east at B and leaves going west at C. Leaving at Y instead, it goes
    // on to the east, so that is no U-turn.
    EXPECT_EQ(bench.Find("AB BX XY YC CD DE"), "B-C: uTurn road=BX");
    EXPECT_EQ(bench.Find("AB BX XY YG"), "");
    EXPECT_EQ(bench.Find("AB BX XY YC CD"), "") << "the route must go on";
    CDirConfigRecognizerI near = kUTurn;
    // BX, XY and YC are one mile each, so the way around the circle is 3 miles, just over this
    // limit.
    near.parameters[RecognizerParam::roundaboutThreshold] = u"2.9";
    EXPECT_EQ(RecognizerBench(town, {near}).Find("AB BX XY YC CD DE"), "");
}

}  // namespace
