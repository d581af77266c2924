#include "search/level/way_up.h"

#include <gtest/gtest.h>

#include "costs/calendar/codes.h"
#include "network/writer/levels.h"
#include "search/level/search_level.h"
#include "search/opened_town.h"

namespace {

// Fast roads are twice as fast as others.
TEST(WayUp, IsTakenAsLongAsRoadsAboveAreNotDearer) {
    const writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(60, 60, 1));
    const writer::NumberedNetwork roads = writer::NumberNetwork(writer::MakeUpperLevel(streets.network));
    OpenedTown town({streets, roads, roads});
    for (const auto& [hasUsualCosts, factor, mayGoUp] :
         {std::tuple(false, 0.5, true), {false, 2.0, true}, {false, 2.1, false}, {true, 2.1, true}}) {
        SCOPED_TRACE(factor);
        int asked = 0;
        const auto multiply = [&](uint32_t edge) {
            ++asked;
            return writer::IsFast(streets.network.streets[edge / 2]) ? factor : 1.0;
        };
        const SSearchSettings settings{
            .impedance = u"Time", .hasUsualCosts = hasUsualCosts, .edgeFactors = {multiply}};
        EXPECT_EQ(CSearchLevel(town.GetLevel(), settings).MayGoUp(), mayGoUp);
        EXPECT_EQ(asked == 0, hasUsualCosts);
        // All roads of the next level are part of the one above it.
        EXPECT_TRUE(CSearchLevel(town.GetNetwork().GetLevel(1), settings).MayGoUp());
    }
}

// The fast roads are jammed in the morning.
TEST(WayUp, LeadsByTheClockOnlyToLevelsWithTimetables) {
    const writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(60, 60, 1));
    const writer::NumberedNetwork roads = writer::NumberNetwork(writer::MakeUpperLevel(streets.network));
    std::vector<writer::TimetableRow> rows;
    for (const bool areAllKnown : {false, true}) {
        const std::vector<writer::Street>& jammed = (areAllKnown ? roads : streets).network.streets;
        for (uint32_t street = 0; street < jammed.size(); ++street)
            if (writer::IsFast(jammed[street]))
                rows.push_back({street, At(8), At(12), 1000, areAllKnown ? 1U : 0U});
        OpenedTown town({streets, roads}, "city.rs", {}, {{"Time", "edge", rows}});
        const CSearchLevel level(town.GetLevel(), {.impedance = u"Time", .timeWeight = u"Time"});
        EXPECT_TRUE(level.MayGoUp());
        EXPECT_EQ(level.MayGoUp(true), areAllKnown);
    }
}

}  // namespace
