/*
 * Runs recognizers over routes through small drawn towns and compares what they find, written as
 * text. A find names its place, or the first and last place of a stretch, and then its data. One
 * table gives each recognizer the attributes on BC that it needs; the other tests mix several
 * recognizers, to check the order of their finds and how they cope with damaged or missing input.
 */
#include "directions/recognition/recognizer_set.h"

#include <cmath>

#include <gtest/gtest.h>

#include "directions/bench/recognizer_bench.h"

namespace {

using namespace bench;

/// A route from the middle of AB to the middle of CD. At B, another street may go on straight ahead.
TEST(RecognizerColl, FindsEachKindOfSituation) {
    const struct {
        CDirConfigRecognizerI recognizer;
        std::map<std::u16string, Value> bc;
        const char* found;
        bool hasBe = false;
    } cases[] = {
        {kStop, {}, "AB.5: stop=start; CD.5: stop=end"},
        {kDepart, {{u"ROADGROUP", 0}}, "AB.5: depart=start road=BC"},
        {kTurn, {}, "B: simple road=BC; C: simple road=CD"},
        {kCross, {}, "B: simple road=BC", true},
        {kCircle, {{u"ROADGROUP", 4}}, "B-C: sequence until=CD"},
        {kFork, {}, "B: fork side=right", true},
        {kDouble, {}, "B-C: double road=BC angle=45 then angle=45 until=CD"},
        {kLink, {{u"MANEUVERCLASS", 2}}, "B-C: angle=90 until=CD"},
        {kInner, {{u"MANEUVERCLASS", 1}}, "B-C: road=BC angle=90 sharpest=BC until=CD"},
        {kSteps, {{u"ROADGROUP", 12}}, "B: class=12 angle=45 bearing=135 to=BC"},
        {kArc, {{u"ROADGROUP", 11}}, "B-C: arc angle=0 bearing=135 to=CD"},
    };
    const Junctions map = ReadMap(R"(
    A---B---E
          \
            C
            |
            D)");
    for (const auto& [recognizer, bc, found, hasBe] : cases) {
        const std::string name(recognizer.id.begin(), recognizer.id.end());
        std::vector<Street> streets{{"AB", u"First"}, {"BC", u"Second", bc}, {"CD", u"Third"}};
        // Crossings and forks need a second way on from B. BC bends off to the right of BE, hence
        // side=right in the table.
        if (hasBe) streets.push_back({.ends = "BE", .name = u"Side", .isOneWay = true});
        DrawnNetwork town(map, streets);
        RecognizerBench bench(town, {recognizer});
        EXPECT_EQ(bench.Find("AB BC CD", 0.5, 0.5), found) << name;
        // The same bench takes another route in between, so anything kept from an earlier route
        // would show in the next answer.
        bench.Find("AB");
        EXPECT_EQ(bench.Find("AB BC CD", 0.5, 0.5), found) << name << " after another route";
    }
}

TEST(RecognizerColl, TellsWhatItFindsInTheOrderOfTheRoute) {
    DrawnNetwork town(ReadMap("A---B---C"), {{"AB", u"Main"}, {"BC", u"Oak"}});
    RecognizerBench bench(town, {kTurn, kStop, kDepart});
    // Finds at one place follow the order in which the recognizers were given: at B first the
    // turn, then arrival and departure of the stop, then the new start.
    EXPECT_EQ(bench.Find("AB / BC"),
              "A: stop=start; A: depart=start; B: simple road=BC; B: stop=arrive; B: stop=depart; "
              "B: depart=continue; C: stop=end");
}

TEST(RecognizerColl, CopesWithDamagedAzimuthsAndEmptyRoutes) {
    const std::vector<CDirConfigRecognizerI> all{kTurn, kCross, kDouble, kDepart, kCircle, kFork, kUTurn,
                                                 kBan,  kLink,  kInner,  kDoor,   kSteps,  kArc,  kZone};
    for (const double azimuth : {1e30, -1e30, HUGE_VAL, std::nan("")}) {
        const std::map<std::u16string, Value> damaged{
            {u"FROMAZIMUTH", azimuth}, {u"TOAZIMUTH", azimuth}, {u"CURVE_ANGLE", azimuth}};
        DrawnNetwork town(ReadMap("A---B---C---D"),
                          {{"AB", u"Main"}, {"BC", u"Oak", damaged}, {"CD", u"Main", damaged}});
        const std::string found = RecognizerBench(town, all).Find("AB BC CD");
        // Only the first 53 characters, up to "double road=", are compared, because the angles
        // told behind them come from the damaged azimuths.
        EXPECT_EQ(found.substr(0, 53), "A: depart=start; B: simple road=BC; B-C: double road=") << azimuth;
    }
    DrawnNetwork town({}, {});
    // This path has a start and an end but not a single element, so a recognizer must not reach
    // for the first or last element unchecked.
    town.GetPath().stops.resize(2);
    EXPECT_EQ(RecognizerBench(town, all).FindOnPath(), "");
}

}  // namespace
