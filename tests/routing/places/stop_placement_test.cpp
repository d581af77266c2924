/*
 * Checks how a stop, given as a street with a percentage and a side, turns into positions on the
 * directed edges of a network. Each row of the table holds one stop and the places PlaceStop must
 * return, in that order. Without a usable flag, street or percentage the result must be an empty
 * optional.
 */
#include "routing/places/stop_placement.h"

#include <gtest/gtest.h>

#include "routing/places/street_town.h"

namespace {

TEST(StopPlacement, FindsTheEdgesOnWhichAStopIsReached) {
    StreetTown town(writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout));

    using Places = std::vector<SEdgePosition>;
    // Street n has the edges 2n and 2n + 1, and the opposite edge gets the rest to 100: street 0
    // at 30 gives 30 on edge 0 and 70 on edge 1. Close to an end, as at 99.95 or 100.2, the stop
    // counts as being at the junction, so each street there adds one edge left at 0 and one
    // arrived on at 100. A stop that keeps its side stays on a single edge even there.
    const struct {
        const char* what;
        uint32_t record;
        float percent;
        StreetSide side;
        bool keepsSide;
        Places places;
    } cases[] = {
        {"both directions", 0, 30, StreetSide::left, false, {{0, 30}, {1, 70}}},
        {"drawn against direction 0", 3, 30, StreetSide::left, false, {{7, 30}, {6, 70}}},
        {"one-way street", 8, 30, StreetSide::left, false, {{16, 30}, {17, 70}}},
        {"right side", 0, 30, StreetSide::right, true, {{0, 30}}},
        {"left side", 0, 30, StreetSide::left, true, {{1, 70}}},
        {"no side", 0, 30, StreetSide::unknown, true, {{1, 70}}},
        {"open side of a one-way street", 8, 30, StreetSide::right, true, {{16, 30}}},
        {"closed side of a one-way street", 8, 30, StreetSide::left, true, {{17, 70}}},
        {"no such street", 12, 30, StreetSide::left, false, {}},
        {"just beyond the street",
         0,
         100.2F,
         StreetSide::left,
         false,
         {{1, 0}, {0, 100}, {2, 0}, {3, 100}, {16, 0}, {17, 100}}},
        {"just before it", 0, -0.2F, StreetSide::left, false, {{0, 0}, {1, 100}, {12, 0}, {13, 100}}},
        {"crossing at the end of a one-way street",
         8,
         99.95F,
         StreetSide::left,
         false,
         {{5, 0}, {4, 100}, {6, 0}, {7, 100}, {17, 0}, {16, 100}, {18, 0}, {19, 100}}},
        {"crossing at its start",
         8,
         0,
         StreetSide::left,
         false,
         {{1, 0}, {0, 100}, {2, 0}, {3, 100}, {16, 0}, {17, 100}}},
        {"side of a one-way street at a crossing", 8, 100, StreetSide::right, true, {{16, 100}}},
        {"nowhere", 0, std::nanf(""), StreetSide::left, false, {}},
    };
    for (const auto& [what, record, percent, side, keepsSide, places] : cases) {
        const CRtStop stop{.flag = CRtFlag{.record = record, .percent = percent, .side = side},
                           .keepsSide = keepsSide};
        const std::optional<SStopPosition> position = PlaceStop(stop, town.Map());
        EXPECT_EQ(position.has_value(), !places.empty()) << what;
        EXPECT_EQ(position ? position->places : Places(), places) << what;
    }
    EXPECT_FALSE(PlaceStop({}, town.Map())) << "no flag";
}

}  // namespace
