#include "directions/rules/facts.h"

#include <random>
#include <sstream>

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"
#include "directions/rules/rule.h"

namespace {

/// Where a fact holds along a route, such as "1 2.5", with the streets that it names there: "1(BC-CD)".
std::string FindPlaces(bench::DrawnNetwork& town, std::u16string_view fact,
                       const std::vector<CDirConfigFactI>& configured) {
    CDirConfigStyleI style;
    style.facts = configured;
    style.network.attributes = {{.name = u"NAME"}};
    CFactsAccessI facts(town, style, CRuleEvaluatorFactory(town, {}));
    facts.Compute(town.GetPath());
    const std::optional<uint32_t> number = facts.FindFact(fact);
    if (!number) return "no fact";
    std::ostringstream places;
    places.precision(3);
    for (auto found = facts.FindFirstOccurrence(0, *number); found; found = facts.NextOccurrence(*found)) {
        places << (places.tellp() > 0 ? " " : "") << found->position.element + found->position.fraction;
        const auto before = facts.GetFactData(*found, FactKey::elementBefore);
        const auto after = facts.GetFactData(*found, FactKey::elementAfter);
        if (before || after)
            places << '(' << (before ? town.GetStreet(*before).ends : "") << '-'
                   << (after ? town.GetStreet(*after).ends : "") << ')';
    }
    return places.str();
}

TEST(Facts, TellWhereNamesChangeAndRulesHold) {
    bench::DrawnNetwork town({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}, {'D', {3, 0}}},
                             {{"AB", u"Main", {{u"X", 1}}}, {"BC", u"Main"}, {"CD", u"main", {{u"X", 1}}}});
    town.Drive("AB BC CD");
    const std::vector<CDirConfigFactI> facts{{u"NameChanged", u""},          {u"Rule", u"checkValue(X, 1)"},
                                             {u"Rule", u"checkValue(X, 0)"}, {u"Broken", u"checkValue(Y, 1)"},
                                             {u"Circular", u"@Rule"},        {u"Unknown", u""},
                                             {u"LeftIntersection", u""}};
    EXPECT_EQ(FindPlaces(town, u"NameChanged", facts), "2");
    EXPECT_EQ(FindPlaces(town, u"Rule", facts), "0 2");
    for (const char16_t* fact : {u"rule", u"Broken", u"Circular", u"Unknown", u"LeftIntersection"})
        EXPECT_EQ(FindPlaces(town, fact, facts), "no fact");
}

/// From A to F with a ramp from B to E, all of them streets of an upper level:
///
///         Z     X        W
///         |     |        |
///     A-M-B==C==D==E--N--F     X at C, W at E
class RampTest : public testing::Test {
protected:
    static bench::Street Draw(std::string ends, std::string parts = {}, int group = 3) {
        return {.ends = std::move(ends), .values = {{u"ROADGROUP", group}}, .parts = std::move(parts)};
    }

    bench::DrawnNetwork town_{
        {{'A', {0, 0}},
         {'M', {1, 0}},
         {'B', {2, 0}},
         {'C', {3, 0}},
         {'D', {4, 0}},
         {'E', {6, 0}},
         {'N', {7, 0}},
         {'F', {8, 0}},
         {'Z', {2, 1}},
         {'X', {3, 1}},
         {'W', {6, -1}}},
        {Draw("AB", "AMB"), Draw("BE", "BCDE", 0), Draw("EF", "ENF"), Draw("AM"), Draw("MB"), Draw("BC"),
         Draw("CD"), Draw("DE"), Draw("EN"), Draw("NF"), Draw("BZ"), Draw("CX"), Draw("EW")}};
    std::vector<CDirConfigFactI> facts_{{u"Intersection", u""}};
};

TEST_F(RampTest, FindsIntersectionsWithinRamps) {
    const auto find = [&](std::string_view streets, double from, double to) {
        town_.Drive(streets, from, to);
        return FindPlaces(town_, u"Intersection", facts_);
    };
    EXPECT_EQ(find("AB BE EF", 0, 1), "1 1.25(BC-CD) 2(DE-)");
    EXPECT_EQ(find("FE EB BA", 0, 1), "1 1.75(CD-BC) 2(BC-)");
    EXPECT_EQ(find("AB BE", 0, 0.5), "1 1.5(BC-CD)") << "the place within the driven half";
    EXPECT_EQ(find("BE EF", 0.6, 1), "1(DE-)") << "only the last part is driven";
}

TEST(Facts, FindNoIntersectionWhereARouteStopsWithinAStreet) {
    const std::map<std::u16string, bench::Value> values{{u"TOSTATICVALENCY", 3}};
    bench::DrawnNetwork town({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {2, 0}}},
                             {{"AB", u"Main", values}, {"BC", u"Main", values}});
    town.Drive("AB /0.3 AB BC", 0.0, 0.5);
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
    town.Drive("AB BC CD DE");
    town.GetPath().stops[0].side = CDirStopI::Side::right;
    town.GetPath().stops[1].side = CDirStopI::Side::left;
    EXPECT_EQ(FindPlaces(town, u"RightIntersection", kSideFacts), "1 2");
    EXPECT_EQ(FindPlaces(town, u"LeftIntersection", kSideFacts), "3");
    EXPECT_EQ(FindPlaces(town, u"SideChanged", kSideFacts), "1");
    EXPECT_EQ(FindPlaces(town, u"RightStreetSide", kSideFacts), "0");
    EXPECT_EQ(FindPlaces(town, u"LeftStreetSide", kSideFacts), "1 2 3");
}

TEST(Facts, TellTheSidesOfAStreetEachTimeThatItIsDriven) {
    bench::DrawnNetwork town({{'A', {0, 0}}, {'B', {1, 0}}, {'C', {1, 1}}}, {{"AB"}, {"BC"}, {"CA"}});
    town.Drive("AB BC CA AB");
    town.GetPath().stops[0].side = CDirStopI::Side::right;
    town.GetPath().stops[1].side = CDirStopI::Side::left;
    EXPECT_EQ(FindPlaces(town, u"RightStreetSide", kSideFacts), "0");
    EXPECT_EQ(FindPlaces(town, u"LeftStreetSide", kSideFacts), "1 2 3");
}

TEST(FactPositions, AreTheSameInWhateverOrderTheyAreAskedFor) {
    const std::vector<SPathPosition> places{{2, 0.0}, {5, 0.0}, {5, 0.5}, {9, 0.0}};
    uint32_t tested = 0;
    CFactPositionsIm positions([&](uint32_t stretch) -> std::optional<SFactPlace> {
        tested = stretch + 1;
        if (stretch % 3 != 0) return std::nullopt;
        return SFactPlace{places[stretch / 3]};
    });
    std::mt19937 random(1);
    for (int path = 0; path < 50; ++path) {
        positions.Start(12);
        positions.FindFirst(1);
        EXPECT_EQ(tested, 1u) << "nobody asked for more";
        for (int question = 0; question < 10; ++question) {
            const uint32_t element = random() % 12;
            const auto first = std::ranges::lower_bound(places, element, {}, &SPathPosition::element);
            const uint32_t number = positions.FindFirst(element);
            EXPECT_EQ(number, first - places.begin()) << element;
            const SFactPlace* place = positions.Find(number);
            EXPECT_EQ(place != nullptr, first != places.end());
            EXPECT_TRUE(!place || place->position.IsSame(*first));
        }
    }
}

}  // namespace
