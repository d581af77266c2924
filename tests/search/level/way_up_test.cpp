/*
 * Checks when CSearchLevel lets a search go up from the streets to the level of roads above. The
 * first test varies what the host's factors make of the upper roads. The other two add timetables
 * and ask MayGoUp both without and with the clock, where it matters whether the upper level has
 * rows of its own for a weight that changes the roads.
 */
#include "search/level/way_up.h"

#include <gtest/gtest.h>

#include "costs/calendar/codes.h"
#include "network/writer/levels.h"
#include "search/level/search_level.h"
#include "search/opened_town.h"

namespace {

// A host dislikes the only road above, which is as fast as most streets.
TEST(WayUp, IsTakenAsLongAsRoadsAboveAreNotDearer) {
    const writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(60, 60, 1));
    const writer::NumberedNetwork roads = writer::NumberNetwork(writer::MakeUpperLevel(
        streets.network, [](const writer::Street& street) { return street.name == "Street 2"; }));
    OpenedTown town({streets, roads, roads});
    // The limit is inclusive: a factor of 1.0 still leads up, and 1.1 does not. With usual costs
    // the same 1.1 is no hindrance, because the factors are not asked for.
    for (const auto& [hasUsualCosts, factor, mayGoUp] :
         {std::tuple(false, 0.5, true), {false, 1.0, true}, {false, 1.1, false}, {true, 1.1, true}}) {
        SCOPED_TRACE(factor);
        int asked = 0;
        const auto multiply = [&asked, by = factor](uint32_t) {
            ++asked;
            return by;
        };
        // The functions stand in the order of the levels, so the streets keep their costs and just
        // the first level above gets the factor.
        const SSearchSettings settings{.impedance = u"Time",
                                       .hasUsualCosts = hasUsualCosts,
                                       .edgeFactors = {[](uint32_t) { return 1.0; }, multiply}};
        EXPECT_EQ(CSearchLevel(town.GetLevel(), settings).MayGoUp(), mayGoUp);
        // Has to come before the next search, which starts on the level that the counting function
        // belongs to.
        EXPECT_EQ(asked == 0, hasUsualCosts);
        // All roads of the next level are part of the one above it.
        EXPECT_TRUE(CSearchLevel(town.GetNetwork().GetLevel(1), settings).MayGoUp());
    }
}

// One street of many is closed in the morning.
TEST(WayUp, LeadsByTheClockOnlyToLevelsThatKnowWhatHoldsThen) {
    const writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(60, 60, 1));
    const writer::NumberedNetwork roads = writer::NumberNetwork(writer::MakeUpperLevel(streets.network));
    // Needs a street of the wanted kind, as nothing else ends the loop.
    const auto findLast = [&](bool isFast) {
        auto street = static_cast<uint32_t>(streets.network.streets.size() - 1);
        while (writer::IsFast(streets.network.streets[street]) != isFast)
            --street;
        return street;
    };
    const auto close = [](uint32_t element, uint32_t level = 0) {
        return writer::TimetableRow{element, At(8), At(12), 1, level};
    };
    // A turn along a road above.
    const writer::LevelMap map = writer::MapLevels(roads, streets);
    // A road of several streets below has a turn inside it that the upper level does not show as a
    // junction of two roads.
    const std::vector<writer::LevelMap::Piece>& pieces =
        *std::ranges::find_if(map.streets, [](const auto& road) { return road.size() > 1; });
    // An edge is twice its street, plus one against the street's direction: street 7 gives 14 if
    // it runs the same way as the road, otherwise 15.
    const writer::Manoeuvre turn{2 * pieces[0].street + !pieces[0].runsTheSameWay,
                                 2 * pieces[1].street + !pieces[1].runsTheSameWay};
    const uint32_t road = findLast(true);
    // A closed slow street does not matter above, but a closed fast one or a banned turn along a
    // road bars the way up. A row for the upper level opens it again, even though it names element
    // 0 whatever is closed below.
    for (const auto& [element, rows, isOpen] : {std::tuple("edge", std::vector{close(findLast(false))}, true),
                                                {"edge", {close(road)}, false},
                                                {"edge", {close(road), close(0, 1)}, true},
                                                {"turn", {close(0)}, false},
                                                {"turn", {close(0), close(0, 1)}, true}}) {
        SCOPED_TRACE(element + std::to_string(rows.size()));
        // Compares the text, as two plain character pointers would be compared by address.
        const bool isTurn = element == std::string("turn");
        const std::string weight = isTurn ? "TurnRestriction" : "Time";
        OpenedTown town({streets, roads}, "city.rs", {turn}, {{weight, element, rows}});
        CSearchLevel level(
            town.GetLevel(),
            {.impedance = u"Time", .timeWeight = u"Time", .restrictions = {{.weight = u"TurnRestriction"}}});
        EXPECT_TRUE(level.MayGoUp());
        EXPECT_EQ(level.MayGoUp(true), isOpen);
    }
}

// Only the lower level knows that one street is jammed in the morning, and that a road is closed then.
TEST(WayUp, IsToldForEachWeightOnItsOwn) {
    const writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(20, 20, 1));
    const writer::NumberedNetwork roads = writer::NumberNetwork(writer::MakeUpperLevel(streets.network));
    const auto find = [&](bool isFast) {
        return static_cast<uint32_t>(std::ranges::find(streets.network.streets, isFast, writer::IsFast) -
                                     streets.network.streets.begin());
    };
    OpenedTown town({streets, roads}, "city.rs", {},
                    {{"Time", "edge", {{find(false), At(8), At(12), 100}}},
                     {"OneWay", "edge", {{find(true), At(8), At(12), 0}}}});
    const SSearchSettings byTime{.impedance = u"Time", .timeWeight = u"Time"};
    SSearchSettings withOneWay = byTime;
    withOneWay.restrictions = {{.weight = u"OneWay"}};
    // The first case comes back at the end on the same network, to show that the answer for one
    // set of weights does not stick to the next.
    for (const auto& [settings, isOpen] : {std::pair(byTime, true), {withOneWay, false}, {byTime, true}})
        EXPECT_EQ(CSearchLevel(town.GetLevel(), settings).MayGoUp(true), isOpen);
}

}  // namespace
