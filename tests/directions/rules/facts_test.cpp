/*
 * Checks at which elements of a route, counted from 0, the facts used by rules hold. FindPlaces
 * sets up the facts anew, computes them for the current path of the town and lists the elements as
 * text, so a test can drive a route, edit its path and ask again. A name that is no usable fact
 * gives "no fact", while a fact that holds nowhere gives an empty text. The last test asks
 * CFactPositionsIm directly, with a condition of its own.
 */
#include "directions/rules/facts.h"

#include <random>

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"
#include "directions/rules/rule.h"

namespace {

/// The elements of a route at whose starts a fact holds.
std::string FindPlaces(bench::DrawnNetwork& town, std::u16string_view fact,
                       const std::vector<CDirConfigFactI>& configured) {
    CFactsAccessI facts(town, configured);
    facts.Compute(town.GetPath());
    const std::optional<uint32_t> number = facts.FindFact(fact);
    if (!number) return "no fact";
    std::string places;
    // A search includes the element where it starts, so the next one must start behind the last
    // find, or the loop would never end.
    for (auto found = facts.FindFirstOccurrence(0, *number); found;
         found = facts.FindFirstOccurrence(*found + 1, *number))
        places += (places.empty() ? "" : " ") + std::to_string(*found);
    return places;
}

TEST(Facts, TellWhereNamesChangeAndRulesHold) {
    bench::DrawnNetwork town({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}, {'D', {3, 0}}},
                             {{"AB", u"Main", {{u"X", 1}}},
                              {"BC", u"Main", {{u"BASE_NAME", u"M"}}},
                              {"CD", u"main", {{u"X", 1}}}});
    town.Drive("AB BC CD");
    // Rule is configured twice, and the first entry counts: X is 1 on AB and CD, hence "0 2".
    const std::vector<CDirConfigFactI> facts{{u"NameChanged", u""},          {u"Rule", u"checkValue(X, 1)"},
                                             {u"Rule", u"checkValue(X, 0)"}, {u"Broken", u"checkValue(Y, 1)"},
                                             {u"Circular", u"@Rule"},        {u"Unknown", u""},
                                             {u"LeftIntersection", u""}};
    // Names are compared with their case, so "main" differs from "Main" at element 2. The
    // BASE_NAME of BC alone is no change at element 1.
    EXPECT_EQ(FindPlaces(town, u"NameChanged", facts), "2");
    EXPECT_EQ(FindPlaces(town, u"Rule", facts), "0 2");
    // Fact names depend on case too. Broken reads a field that the streets lack, Circular refers
    // to another fact, and Unknown has no rule. LeftIntersection works in the tests below, where
    // kSideFacts lists the other side facts with it.
    for (const char16_t* fact : {u"rule", u"Broken", u"Circular", u"Unknown", u"LeftIntersection"})
        EXPECT_EQ(FindPlaces(town, fact, facts), "no fact");
}

TEST(Facts, FindIntersectionsWhereSeveralWaysLeadOn) {
    bench::DrawnNetwork town(
        {{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}, {'D', {3, 0}}, {'X', {2, 1}}, {'Y', {3, 1}}},
        {{"AB"}, {"BC"}, {"CD"}, {"CX"}, {"DY"}});
    town.Drive("AB BC CD", 0.5, 1.0);
    // CX gives C a second way on, so element 2 counts. DY does not, because the route ends at D.
    EXPECT_EQ(FindPlaces(town, u"Intersection", {{u"Intersection", u""}}), "2");

    // Datasets may have counted them.
    const auto count = [](int from, int to) {
        return std::map<std::u16string, bench::Value>{{u"FROMSTATICVALENCY", from}, {u"TOSTATICVALENCY", to}};
    };
    bench::DrawnNetwork counted(
        {{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}, {'D', {3, 0}}},
        {{"AB", u"", count(0, 1)}, {"BC", u"", count(1, 2)}, {"CD", u"", count(2, 0)}});
    // No side street is drawn here, so the answer comes from the valencies alone: 2 at C makes an
    // intersection, 1 at B does not.
    counted.Drive("AB BC CD");
    EXPECT_EQ(FindPlaces(counted, u"Intersection", {{u"Intersection", u""}}), "2");
}

TEST(Facts, FindNoIntersectionWhereARouteStopsWithinAStreet) {
    const std::map<std::u16string, bench::Value> values{{u"TOSTATICVALENCY", 3}, {u"FROMSTATICVALENCY", 3}};
    bench::DrawnNetwork town({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}},
                             {{"AB", u"Main", values}, {"BC", u"Main", values}});
    // The stop splits AB into elements 0 and 1, and BC is element 2. Element 1 starts within the
    // street, so the valency of 3 at its ends must not count there.
    town.Drive("AB /0.3 AB BC", 0.0, 0.5);
    EXPECT_EQ(FindPlaces(town, u"Intersection", {{u"Intersection", u""}}), "2");
    // A street of an upper level may be left on its way, at the start of the next one.
    town.GetPath().elements[1].street.to = 0.5;
    EXPECT_EQ(FindPlaces(town, u"Intersection", {{u"Intersection", u""}}), "2");
}

const std::vector<CDirConfigFactI> kSideFacts{{u"SideChanged", u""},
                                              {u"LeftStreetSide", u""},
                                              {u"RightStreetSide", u""},
                                              {u"LeftIntersection", u""},
                                              {u"RightIntersection", u""}};

/// The route goes east. Its stops lie on the right and on the left; the road at D begins as if it went on
/// straight ahead.
TEST(Facts, TellTheSidesOfTheRoute) {
    bench::DrawnNetwork town(
        {{'A', {0, 0}},
         {'B', {1, 0}},
         {'C', {2, 0}},
         {'D', {3, 0}},
         {'E', {4, 0}},
         {'X', {1, -1}},
         {'Y', {2, -1}},
         {'Z', {4, 1}}},
        {{"AB"}, {"BC"}, {"CD"}, {"DE"}, {"BX"}, {"CY"}, {"DZ", u"", {{u"FROMAZIMUTH", 90.0}}}});
    // Y grows to the north, so BX and CY leave to the right at elements 1 and 2. DZ starts with
    // azimuth 90 like the route itself, so only its further course to Z shows that it lies on the
    // left.
    town.Drive("AB BC CD DE");
    town.GetPath().stops[0].side = CDirStopI::Side::right;
    town.GetPath().stops[1].side = CDirStopI::Side::left;
    EXPECT_EQ(FindPlaces(town, u"RightIntersection", kSideFacts), "1 2");
    EXPECT_EQ(FindPlaces(town, u"LeftIntersection", kSideFacts), "3");
    // The side of the first stop holds for element 0 alone. From element 1 on the side of the
    // destination counts, and that is where the change is told.
    EXPECT_EQ(FindPlaces(town, u"SideChanged", kSideFacts), "1");
    EXPECT_EQ(FindPlaces(town, u"RightStreetSide", kSideFacts), "0");
    EXPECT_EQ(FindPlaces(town, u"LeftStreetSide", kSideFacts), "1 2 3");
}

TEST(Facts, TellTheSidesOfAStreetEachTimeThatItIsDriven) {
    bench::DrawnNetwork town({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {1, 1}}}, {{"AB"}, {"BC"}, {"CA"}});
    // AB is driven twice, as element 0 and as element 3. It must be on the right the first time
    // and on the left the second, so a side belongs to the element and not to the street.
    town.Drive("AB BC CA AB");
    town.GetPath().stops[0].side = CDirStopI::Side::right;
    town.GetPath().stops[1].side = CDirStopI::Side::left;
    EXPECT_EQ(FindPlaces(town, u"RightStreetSide", kSideFacts), "0");
    EXPECT_EQ(FindPlaces(town, u"LeftStreetSide", kSideFacts), "1 2 3");
}

TEST(FactPositions, AreTheSameInWhateverOrderTheyAreAskedFor) {
    const std::vector<uint32_t> places{2, 5, 9};
    uint32_t tested = 0;
    CFactPositionsIm positions([&](uint32_t element) {
        // Notes how far the condition has been asked, as the number of elements up to the latest
        // one. The places must stay sorted for the binary search.
        tested = element + 1;
        return std::ranges::binary_search(places, element);
    });
    std::mt19937 random(1);
    for (int path = 0; path < 50; ++path) {
        // A new start must drop what is known of the path before. Finding element 2 then takes no
        // look beyond it, so three elements have been asked for.
        positions.Start(12);
        EXPECT_EQ(positions.FindFirst(1), 2u);
        EXPECT_EQ(tested, 3u) << "nobody asked for more";
        for (int question = 0; question < 10; ++question) {
            // Values go from 0 to 12, one beyond the last of the 12 elements, and anything above 9
            // must give no position. The fixed seed makes each run ask the same questions.
            const uint32_t element = random() % 13;
            const auto first = std::ranges::lower_bound(places, element);
            EXPECT_EQ(positions.FindFirst(element),
                      first == places.end() ? std::nullopt : std::optional(*first))
                << element;
        }
    }
}

}  // namespace
