/*
 * Checks what is told about the stops themselves, about setting off from them, and about changes
 * of the UTC shift between streets and stops. The tests share one straight street from A to E, and
 * DrawStreet can give CD attributes of its own. In a route a slash is a stop, and a number behind
 * it places the stop within a street. The time zone test alone edits the path after driving it,
 * and then searches it through FindOnPath.
 */
#include <gtest/gtest.h>

#include "directions/bench/recognizer_bench.h"

namespace {

using namespace bench;

const Junctions kStreet = ReadMap("A---B---C---D---E");

DrawnNetwork DrawStreet(std::map<std::u16string, Value> cd = {}) {
    return DrawnNetwork(kStreet, {{"AB"}, {"BC"}, {"CD", u"", std::move(cd)}, {"DE"}});
}

TEST(StopRecognizer, TellsEachStopTwice) {
    DrawnNetwork town = DrawStreet();
    RecognizerBench bench(town, {kStop});
    EXPECT_EQ(bench.Find("AB BC", 0.5, 0.5), "AB.5: stop=start; BC.5: stop=end");
    EXPECT_EQ(bench.Find("AB / BC /0.2 BC"),
              "A: stop=start; B: stop=arrive; B: stop=depart; "
              "BC.2: stop=arrive; BC.2: stop=depart; C: stop=end");
    EXPECT_EQ(bench.Find("AB / / BC"),
              "A: stop=start; B: stop=arrive; B: stop=depart; "
              "B: stop=arrive; B: stop=depart; C: stop=end")
        << "two stops at one place";
    // A slash before the first or behind the last street adds a stop at the same place as the
    // start or the end, so three finds share A and three share B.
    EXPECT_EQ(bench.Find("/ AB /"),
              "A: stop=start; A: stop=arrive; A: stop=depart; "
              "B: stop=arrive; B: stop=depart; B: stop=end");
}

TEST(DepartRecognizer, HeadsForARoadNearby) {
    DrawnNetwork town = DrawStreet({{u"ROADGROUP", 0}});
    RecognizerBench bench(town, {kDepart});
    // The ramp CD is named only if it lies ahead within reach and in the same leg. From B it is
    // one mile off, from A two.
    EXPECT_EQ(bench.Find("BC CD"), "B: depart=start road=CD");
    EXPECT_EQ(bench.Find("DC CB"), "D: depart=start") << "it is on the ramp already";
    EXPECT_EQ(bench.Find("AB BC CD"), "A: depart=start") << "the ramp is two miles away";
    EXPECT_EQ(bench.Find("AB / BC / CD DE"), "A: depart=start; B: depart=continue; C: depart=continue")
        << "the ramp belongs to the next leg";
    EXPECT_EQ(bench.Find("AB / BC CD"), "A: depart=start; B: depart=continue road=CD");
    CDirConfigRecognizerI near = kDepart;
    // BC is one mile long, a trace more than this threshold, yet the ramp must still count as
    // near.
    near.parameters[RecognizerParam::departTowardThreshold] = u"0.9999999";
    near.parameters[RecognizerParam::closePointsThreshold] = u"0.5";
    EXPECT_EQ(RecognizerBench(town, {near}).Find("BC CD"), "B: depart=start road=CD near=0.5")
        << "lengths are rounded";
}

TEST(TimeZoneRecognizer, ComparesStreetsAndStops) {
    // Hours ahead of UTC: of the four streets, and of the stops at A, C and E.
    const struct {
        // Neighbours are compared in driving order: a stop with the street behind it, street with
        // street, and a street with the stop at its end. At C, 0, 12 and 24 hours make two changes
        // of half a day, the first with atLegEnd=1. An unknown shift yields no change, even
        // between 0 and 24.
        std::array<std::optional<double>, 4> streets;
        std::array<std::optional<double>, 3> stops;
        const char* found;
    } cases[] = {
        {{0, 0, 0, 0}, {0, 0, 0}, ""},
        {{0, 24, 24, 24}, {0, 24, 24}, "B: days=1 atLegEnd=0"},
        {{24, 24, 24, 24}, {0, 24, 48}, "A: days=1 atLegEnd=0; E: days=1 atLegEnd=1"},
        {{0, 0, 24, 24}, {0, 12, 24}, "C: days=0.5 atLegEnd=1; C: days=0.5 atLegEnd=0"},
        {{0, {}, 24, 24}, {0, {}, 24}, ""},
    };
    DrawnNetwork town = DrawStreet();
    RecognizerBench bench(town, {kZone});
    for (const auto& [streets, stops, found] : cases) {
        // Driving again in each round gives a new path with four elements and three stops, whose
        // shifts are then set by hand. They are kept in days, so 12 hours become 0.5.
        town.Drive("AB BC / CD DE");
        CPathI& path = town.GetPath();
        const auto toDays = [](double hours) { return hours / 24; };
        for (size_t i = 0; i < streets.size(); ++i)
            path.elements[i].utcShift = streets[i] ? std::optional(toDays(*streets[i])) : std::nullopt;
        for (size_t i = 0; i < stops.size(); ++i)
            path.stops[i].utcShift = stops[i] ? std::optional(toDays(*stops[i])) : std::nullopt;
        EXPECT_EQ(bench.FindOnPath(), found);
    }
}

}  // namespace
