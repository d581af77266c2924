/*
 * Checks that recognizers find the same along a route whether they work on a town drawn as text or
 * on a dataset written from that drawing. The test builds both from the same junctions and streets
 * and runs one recognizer at a time over each. What is found on the drawing serves as the expected
 * value, so the test shows that the two agree, not what the right answer is.
 */
#include <gtest/gtest.h>

#include "directions/bench/recognizer_bench.h"
#include "platform/utf8.h"
#include "routing/directions/town.h"

namespace {

using namespace bench;

/// A drawn town as a dataset. Its junctions lie so that a street of a mile is about one long.
writer::NumberedNetwork Write(const Junctions& junctions, const std::vector<Street>& streets) {
    constexpr double kDegreesPerMile = 1.0 / 64;
    // Numbers a junction by its place in the map, which is also the order in which the loop below
    // adds them. A letter that is not drawn would give the number behind the last junction, so
    // streets may use only letters of their map.
    const auto findJunction = [&](char letter) {
        return static_cast<int>(std::distance(junctions.begin(), junctions.find(letter)));
    };
    writer::Network network;
    for (const auto& [letter, place] : junctions)
        network.junctions.push_back({place.x * kDegreesPerMile, place.y * kDegreesPerMile});
    for (const Street& street : streets) {
        // A street without a group counts as group 3. Only 0 and 4 lead to another class, so BE in
        // the first case, which states its 3, is written like a street that states none.
        const auto group = street.values.find(u"ROADGROUP");
        const int roadClass = group == street.values.end() ? 3 : std::get<int>(group->second);
        network.streets.push_back({.from = findJunction(street.ends[0]),
                                   .to = findJunction(street.ends[1]),
                                   .name = platform::ToUtf8(street.name),
                                   .isOneWay = street.isOneWay,
                                   .roadClass = roadClass == 0   ? writer::RoadClass::ramp
                                                : roadClass == 4 ? writer::RoadClass::roundabout
                                                                 : writer::RoadClass::street});
    }
    return writer::NumberNetwork(std::move(network), {.keepOrder = true});
}

TEST(Recognizers, FindTheSameInADatasetAsOnItsMap) {
    // In the last map, the one-way streets BX, XY, YC and CB form a roundabout that is driven
    // counterclockwise.
    const struct {
        const char* map;
        std::vector<Street> streets;
        std::vector<const char*> routes;
    } cases[] = {
        {R"(
    A---B---E
          \
            C
            |
            D)",
         {{"AB", u"First"},
          {"BC", u"Second", {{u"ROADGROUP", 0}}},
          {"CD", u"Third"},
          {.ends = "BE", .name = u"Side", .values = {{u"ROADGROUP", 3}}, .isOneWay = true}},
         {"AB BC CD", "DC CB BE", "AB / BC /0.5 CB BA", "AB BE"}},
        {R"(
            E
          /
    A---B---C---D)",
         {{.ends = "AB", .isOneWay = true},
          {.ends = "BC", .isOneWay = true},
          {.ends = "BE", .isOneWay = true},
          {.ends = "CD", .isOneWay = true}},
         {"AB BC CD", "AB BE"}},
        {R"(
    E---D---C---Y---G
            |   |
        A---B---X)",
         {{"AB", u"Main"},
          {"CD", u"Main"},
          {"DE", u"Main"},
          {"YG", u"Main"},
          {"BX", u"", {{u"ROADGROUP", 4}}, true},
          {"XY", u"", {{u"ROADGROUP", 4}}, true},
          {"YC", u"", {{u"ROADGROUP", 4}}, true},
          {"CB", u"", {{u"ROADGROUP", 4}}, true}},
         {"AB BX XY YC CD DE", "ED DC CB BX XY YG", "AB BX / XY YC CB BA", "AB BA"}},
    };
    for (const auto& [map, streets, routes] : cases) {
        const Junctions junctions = ReadMap(map);
        DrawnNetwork drawn(junctions, streets);
        Town town({Write(junctions, streets)});
        town.Configure({u"NAME", u"ALT_NAME", u"LENGTH", u"TIME", u"SHAPE", u"TURNANGLE", u"ROADGROUP",
                        u"FROMVALENCY", u"TOVALENCY", u"CURVE_ANGLE"});
        for (const CDirConfigRecognizerI& recognizer :
             {kTurn, kCross, kDouble, kStop, kDepart, kCircle, kFork, kUTurn, kBan, kLink, kInner, kDoor,
              kSteps, kArc, kZone}) {
            // With a single recognizer in each bench, a failure can say which one differs and
            // along which route.
            RecognizerBench onMap(drawn, {recognizer});
            RecognizerBench inDataset(drawn, {recognizer}, *town.view);
            for (const char* route : routes) {
                const std::string found = onMap.Find(route, 0.25, 0.75);
                EXPECT_EQ(inDataset.Find(route, 0.25, 0.75), found)
                    << platform::ToUtf8(recognizer.id) << " along " << route;
            }
        }
    }
}

}  // namespace
