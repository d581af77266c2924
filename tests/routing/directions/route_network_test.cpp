/*
 * Checks what a CRouteDSNetwork tells about a route: the streets that meet at its corners, the
 * driven share of lengths, times and shapes, and the number of roads at junctions. Each test
 * builds its own Town and hands the route in with Drive, after which elements 0, 1, 2 and so on
 * are the streets of the route in order. Neighbours and junctions have element numbers, too, which
 * the tests fetch from the view.
 */
#include "routing/directions/route_network.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "platform/utf8.h"
#include "routing/directions/town.h"
#include "support/print_point.h"

namespace {

constexpr double kCell = 1.0 / 128;  ///< between junctions, in degrees

/// From a quarter of Low Street round by West Road into Mid Street.
const std::vector<SDirNetElement> kRound{{.isAlong = false, .number = 0, .from = 0.75},
                                         {.number = 6},
                                         {.number = 2},
                                         {.isAlong = false, .number = 3, .to = 0.5}};

std::string Neighbours(Town& town, uint32_t element, bool atEnd, bool onlyOpen) {
    std::vector<uint32_t> streets;
    for (const auto& [street, junction] : town.view->GetAdjacentElements(element, atEnd, onlyOpen))
        streets.push_back(street);
    return town.Describe(streets);
}

TEST(RouteNetwork, KnowsWhatMeetsAtTheEndsOfStreets) {
    Town town;
    town.Drive(kRound);
    // Streets at the end of an element are told as they lead away, those at its start as they lead
    // in. Street 8 comes to the end of element 2 from the south, so leaving by it is -8, and that
    // is closed.
    const struct {
        uint32_t element;
        bool atEnd;
        const char* all;
        const char* open;
    } kCases[] = {
        {0, true, "6", "6"},     {0, false, "-1 -8", "-1"},  // Centre Lane only leads north
        {1, true, "2 7", "2 7"}, {2, true, "-3 -8 9", "-3 9"}, {2, false, "6 -7", "6 -7"},
    };
    for (const auto& [element, atEnd, all, open] : kCases) {
        EXPECT_EQ(Neighbours(town, element, atEnd, false), all) << element << atEnd;
        EXPECT_EQ(Neighbours(town, element, atEnd, true), open) << element << atEnd;
    }
    // The next street of the route comes before other neighbours, and its element number is its
    // position in the path.
    EXPECT_EQ(town.view->GetAdjacentElements(1, true, true).front().street, 2u) << "where the route goes on";
    EXPECT_EQ(town.view->GetAdjacentElements(1, true, true).data(),
              town.view->GetAdjacentElements(1, true, true).data())
        << "they are only looked for once";
    const auto [from, to] = town.view->GetEdgeJunctions(2);
    EXPECT_EQ(town.view->GetElement(from).number, 3u);
    EXPECT_EQ(town.view->GetElement(to).number, 4u);
    EXPECT_EQ(town.view->GetEdgeJunctions(1).to, from) << "an element keeps its number";
}

TEST(RouteNetwork, LeavesOutStreetsThatRestrictionsClose) {
    Town town;
    town.Drive(kRound);
    // An open street must have none of the named weights, so nothing stays open here; the full
    // list does not change.
    town.view->SetRestrictions({u"TurnRestriction", u"Length"});  // a weight of turns, and one that all have
    EXPECT_EQ(Neighbours(town, 2, true, true), "");
    EXPECT_EQ(Neighbours(town, 2, true, false), "-3 -8 9");
    // An empty list opens the streets again, except for -8, which is closed by its direction and
    // not by a restriction.
    town.view->SetRestrictions({});
    EXPECT_EQ(Neighbours(town, 2, true, true), "-3 9");
    EXPECT_THROW(town.view->SetRestrictions({u"Tolls"}), CXJExceptionEx);
}

TEST(RouteNetwork, TellsTheDrivenPartsOfStreets) {
    Town town;
    CPathI& path = town.Drive(kRound);
    constexpr double kMetresPerMile = 1609.33;
    // Low Street is 559.02 m long and 0.75 of it is left out, which leaves 559.02 / 4 = 139.756 m.
    EXPECT_NEAR(town.GetNumber(u"LENGTH", 0) * kMetresPerMile, 139.756, 0.01);
    EXPECT_NEAR(town.GetNumber(u"LENGTH", 1) * kMetresPerMile, 869.684, 0.01);
    EXPECT_NEAR(town.GetNumber(u"TIME", 3), 40.243 / 2, 0.001);

    const uint32_t shape = town.view->FindAttribute(u"SHAPE").value();
    EXPECT_EQ(*town.view->GetShape(1, shape), (CDirShapeI{{10, 50}, {10, 50 + kCell}}));
    // Street 3 is driven against its record, yet its points come in the order of the drive: from
    // the junction in the centre halfway to the next one in the east.
    const CDirShapeI& last = *town.view->GetShape(3, shape);
    ASSERT_EQ(last.size(), 2u);
    EXPECT_EQ(last.front(), (SGeoPoint{10 + kCell, 50 + kCell})) << "where the route enters the street";
    EXPECT_NEAR(last.back().x, 10 + 1.5 * kCell, 1e-9);

    // These seconds are for the driven part and are not cut down by its share: element 0 tells all
    // 600, though only a quarter of the street is driven.
    path.elements[0].seconds = path.elements[1].seconds = 600;
    town.view->SetPath(path);
    EXPECT_EQ(town.GetNumber(u"TIME", 0), 600);
    EXPECT_EQ(town.GetNumber(u"TIME", 1), 600) << "what the search knew of the traffic";
    // Without seconds of its own, an element falls back on the time from the dataset.
    path.elements[1].seconds.reset();
    town.view->SetPath(path);
    EXPECT_NEAR(town.GetNumber(u"TIME", 1), 31.309, 0.001);
}

TEST(RouteNetwork, HasNoValuesForStreetsThatNobodyMet) {
    Town town;
    // With an empty path, element 0 stands for nothing, and asking for it must give zero, an empty
    // text and null instead of failing.
    town.Drive({});
    EXPECT_EQ(town.GetNumber(u"LENGTH", 0), 0);
    EXPECT_EQ(town.view->GetString(0, town.view->FindAttribute(u"NAME").value()), u"");
    EXPECT_EQ(town.view->GetShape(0, town.view->FindAttribute(u"SHAPE").value()), nullptr);
}

TEST(RouteNetwork, HasNoValuesForJunctions) {
    Town town;
    town.Drive(kRound);
    // Junctions and streets share one range of element numbers, while their records overlap. A
    // view that took this junction for street 3 would tell the values of that street below.
    const uint32_t junction = town.view->GetEdgeJunctions(1).to;
    ASSERT_EQ(town.view->GetElement(junction).number, 3u) << "as a street has, too";
    for (const char16_t* name : {u"LENGTH", u"TIME", u"ROADGROUP", u"FROMVALENCY", u"SOURCE_TYPE"})
        EXPECT_EQ(town.GetNumber(name, junction), 0) << platform::ToUtf8(name);
    EXPECT_EQ(town.view->GetString(junction, town.view->FindAttribute(u"NAME").value()), u"");
    EXPECT_EQ(town.view->GetShape(junction, town.view->FindAttribute(u"SHAPE").value()), nullptr);
    EXPECT_FALSE(town.view->HasValues(junction));
}

TEST(RouteNetwork, CountsTheRoadsAtJunctions) {
    Town town;
    town.Drive(kRound);
    const auto get = [&](std::u16string_view name, uint32_t element) {
        return town.view->GetLong(element, town.view->FindAttribute(name).value());
    };
    // A valency counts the other roads at a junction, without the street itself: where street 2
    // begins, 6 and 7 make 2, and at its end 3, 8 and 9 make 3, although 8 is closed in that
    // direction.
    EXPECT_EQ(get(u"FROMVALENCY", 0), 1) << "the route begins on its way";
    EXPECT_EQ(get(u"TOVALENCY", 0), 1) << "a mere corner";
    EXPECT_EQ(get(u"FROMVALENCY", 2), 2);
    EXPECT_EQ(get(u"TOVALENCY", 2), 3);
    EXPECT_EQ(get(u"TOVALENCY", 3), 1);
    // Entry 1 of "-3 -8 9" is street 8. Streets 0 and 1 meet at its far end, and still it tells 1.
    const uint32_t other = town.view->GetAdjacentElements(2, true, false)[1].street;
    EXPECT_EQ(get(u"TOVALENCY", other), 1) << "only the path counts";
}

}  // namespace
