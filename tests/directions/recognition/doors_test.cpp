/*
 * Names junctions of a small town as gates, drives a route past them, and checks which of them are
 * told as entering, leaving or passing a door. The network is shared within a test, so each search
 * first replaces the names and the route of the one before.
 */
#include <gtest/gtest.h>

#include "directions/bench/recognizer_bench.h"

namespace {

using namespace bench;

/// A mall from C to E, with doors at the junctions that a route is told.
class DoorsTest : public testing::Test {
protected:
    std::string Find(std::string_view route, std::string_view doors, double from = 0.0, double to = 1.0) {
        town_.junctionNames.clear();
        for (const char door : doors)
            town_.junctionNames[door] = u"Gate";
        town_.Drive(route, from, to);
        return bench_.FindOnPath();
    }

private:
    static inline const std::map<std::u16string, Value> kMall{{u"BUILDING", std::u16string(u"Mall")}};
    // CD and DE belong to the mall, so C and E are its borders and D lies inside. The bench below
    // is built on this network, which must therefore be declared first.
    DrawnNetwork town_{ReadMap("A---B---C---D---E---F"),
                       {{"AB"}, {"BC"}, {"CD", u"", kMall}, {"DE", u"", kMall}, {"EF"}}};
    RecognizerBench bench_{town_, {kDoor}};
};

TEST_F(DoorsTest, LeadIntoBuildingsAndOut) {
    EXPECT_EQ(Find("AB BC CD DE EF", "BCDE"), "B: door=pass; C: door=enter; D: door=pass; E: door=exit");
    EXPECT_EQ(Find("FE ED DC CB", "CE"), "E: door=enter; C: door=exit");
    EXPECT_EQ(Find("AB BC CD", ""), "");
}

TEST_F(DoorsTest, CountWhereTheRoutePassesThem) {
    EXPECT_EQ(Find("BC CD", "BD"), "B: door=pass; D: door=pass onLastRoad=1") << "at both ends";
    // The route starts behind B and ends before D, so it passes neither door.
    EXPECT_EQ(Find("BC CD", "BD", 0.5, 0.5), "");
    // C ends the first leg and begins the second, and is told for both: entering, then passing
    // within the mall.
    EXPECT_EQ(Find("AB BC / CD DE", "C"), "C: door=enter onLastRoad=1; C: door=pass onLastRoad=1")
        << "at a stop";
    EXPECT_EQ(Find("AB BC / CD", "D"), "D: door=pass onLastRoad=1") << "once where the route ends";
}

}  // namespace
