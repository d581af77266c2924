/*
 * Checks what a router tells of whole routes: texts, lengths and times, on one level and on two,
 * and the failures when something is missing. The fixture writes a small network into a temporary
 * folder; the tests change files there and then open routers of their own. Its BuildDirections
 * solves for the three stops by length, while the tests about the upper level pass routes put
 * together by hand, so that they decide which level is driven.
 */
#include <sstream>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/levels.h"
#include "network/writer/weights_writer.h"
#include "platform/utf8.h"
#include "routing/router/router.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

// The share runs from 0 to 1 and the flag takes percent, so 0.25 becomes 25.
CRtStop At(uint32_t street, float share, const char16_t* name = u"") {
    return {.flag = CRtFlag{.record = street, .percent = share * 100}, .name = name};
}

std::string Describe(const CDirItemI& item) {
    std::ostringstream line;
    for (const CLngTextI::Line& text : item.text.lines)
        line << platform::ToUtf8(text.text) << "; ";
    // Lengths come in miles and are shown in metres with two decimals. In "Low Street, 139.76 m,
    // 19" the last number is the maneuver.
    constexpr double kMetresPerMile = 1609.33;
    line.precision(2);
    line << platform::ToUtf8(item.endRoadName) << ", " << std::fixed << item.length * kMetresPerMile << " m, "
         << static_cast<uint32_t>(item.maneuver);
    return line.str();
}

/// Wants to stop from the start.
class HastyHost final : public CW32UICntxNull, private CGenericBrkI {
    // The host is its own breaker, so a request that asks it whether to go on is told to stop at
    // the first question.
    CGenericBrkI& GetBreaker() override { return *this; }
    bool ShouldStop() override { return true; }
};

/// The network of nine junctions behind a router.
class RouteDirections : public testing::Test {
protected:
    RouteDirections() {
        writer::WriteDataset(folder_.Native(),
                             {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout)});
    }
    // The impedance has to be set before solving, as it decides which way is found. If there is
    // none, value() throws and the test fails.
    CDirectionsI BuildDirections(CRouterI& router) {
        router.ChangeCosts().SetImpedance(u"Length");
        return router.BuildDirections(stops_, router.Solve(stops_).value());
    }

    const TemporaryFolder folder_;
    std::vector<CRtStop> stops_{At(0, 0.25F, u"Home"), At(3, 0.5F, u"Shop"), At(10, 0.5F, u"Work")};
};

TEST_F(RouteDirections, TellTheWayThroughStops) {
    for (const char* dataset : {"city.rs", "city.rni"}) {
        SCOPED_TRACE(dataset);
        CRouterI router(folder_.Path(dataset), folder_.Path("city.xml"));
        const CDirectionsI directions = BuildDirections(router);
        std::vector<std::string> items;
        for (const CDirItemI& item : directions.items)
            items.push_back(Describe(item));
        // Shop ends one leg and starts the next, so it is arrived at and then left again. It lies
        // halfway along its street: Mid Street is driven for one and a half streets, 838.40 m,
        // before it and for the other half, 279.47 m, after it.
        EXPECT_EQ(items, (std::vector<std::string>{
                             "Start on Low Street; Low Street, 139.76 m, 19",
                             "Turn right onto West Road; West Road, 869.68 m, 7",
                             "Turn right onto Mid Street; Mid Street, 838.40 m, 7",
                             "Arrive at Shop; Mid Street, 0.00 m, 2",
                             "Start on Mid Street; Mid Street, 279.47 m, 19",
                             "Turn right onto East Road; East Road, 434.84 m, 7",
                             "Arrive at Work; East Road, 0.00 m, 2",
                         }));
        // This is the sum of the five driven lengths above, which give 2562.15 m after rounding.
        EXPECT_NEAR(directions.totalLength * 1609.33, 2562.144, 0.01);
    }
}

TEST_F(RouteDirections, AreTheSameOnRoadsOfAnUpperLevel) {
    writer::WriteDataset(folder_.Native(),
                         {writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout),
                          writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout)});
    CRouterI router(folder_.Path("city.rs"), folder_.Path("city.xml"));
    // The routes below have a single leg, so only two stops may remain.
    stops_.pop_back();
    const auto tell = [&](const std::vector<CResultSegmentI>& segments) {
        std::string items;
        for (const CDirItemI& item : router.BuildDirections(stops_, {segments}).items)
            items += Describe(item) + "\n";
        return items;
    };
    // Up West Road and along Ring Road, each of them in two halves or as one.
    const CResultSegmentI start{.isReversed = true, .from = 75, .to = 100};
    const std::string items = tell({start,
                                    {.record = 6, .to = 100},
                                    {.record = 7, .to = 100},
                                    {.record = 4, .to = 100},
                                    {.record = 5, .to = 50}});
    EXPECT_EQ(items,
              "Start on Low Street; Low Street, 139.76 m, 19\n"
              "Turn right onto West Road; West Road, 1739.37 m, 7\n"
              "Turn right onto Ring Road; Ring Road, 838.26 m, 7\n"
              "Arrive at Shop; Ring Road, 0.00 m, 2\n");
    // All of street 4 and half of street 5 make 50 + 25 = 75 percent of Ring Road, and streets 6
    // and 7 make all of West Road.
    EXPECT_EQ(tell({start, {.level = 1, .to = 100}, {.record = 1, .level = 1, .to = 75}}), items);
}

TEST_F(RouteDirections, TellTheTimesThatTheSpeedsAllow) {
    // Streets take 60 seconds, as long as nobody changes the speed of their road group.
    writer::Table speeds;
    speeds.SetBlocks(1, 1);
    speeds.AddTexts("name", {"2"});
    speeds.AddDecimals("speed", {30}, 0);
    folder_.Write("speeds.tgx", writer::WriteTable(speeds));
    std::string text = folder_.Read("city.rs");
    // Each mark has to occur in the descriptor: for one that is not found, find gives npos and
    // insert throws.
    for (const auto& [place, added] :
         {std::pair("<net:Hierarchy>",
                    R"(<net:Tables><tgx:TableDef id="Speeds" href="speeds.tgx"/></net:Tables>)"),
          {"</tgx:Fields>", R"(<tgx:FieldDef name="StaticTime" type="Float" value="60"/>)"}})
        text.insert(text.find(place), added);
    CRouterI router(folder_.Write("speeds.rs", text), folder_.Path("city.xml"));
    // The way covers a quarter, one, one and a half, a half and again a half of a street. That
    // makes 3.75 streets at one minute each.
    EXPECT_NEAR(BuildDirections(router).travelMinutes, 3.75, 1e-6);
    ASSERT_TRUE(router.ChangeCosts().SetSpeed(0, 60));
    EXPECT_NEAR(BuildDirections(router).travelMinutes * 60, 137.512, 0.01);
    // 30 is the speed that the table gives, so the stored times hold again.
    ASSERT_TRUE(router.ChangeCosts().SetSpeed(0, 30));
    EXPECT_NEAR(BuildDirections(router).travelMinutes, 3.75, 1e-6);
}

TEST_F(RouteDirections, TellTheTimesThatTheLowestLevelHas) {
    const writer::NumberedNetwork levels[] = {
        writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout),
        writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout)};
    writer::WriteDataset(folder_.Native(), {levels[0], levels[1]});
    const struct {
        // Counted from the lowest level up: 1 means level 0 alone, 2 means both levels.
        size_t levelsWithTime;
        size_t levelsWithStaticTime;
        double minutes;  ///< 2 by Time, 4 by StaticTime
        // The case without maps has to stay last. The loop rewrites only the weights, so net1.ulc
        // remains deleted for whatever follows, including the check behind the loop.
        bool hasMaps = true;
    } cases[] = {{0, 0, 0}, {0, 1, 4}, {0, 2, 4}, {1, 0, 2},       {1, 1, 2},
                 {1, 2, 4}, {2, 1, 2}, {2, 2, 4}, {1, 0, 0, false}};
    // The time is summed over the two streets below the road: 2 x 60 seconds of Time are 2 minutes
    // and 2 x 120 seconds of StaticTime are 4. The road's own 60 seconds would give 1 minute.
    // Where both columns exist, StaticTime is used only if both levels have it.
    for (const auto& [levelsWithTime, levelsWithStaticTime, minutes, hasMaps] : cases) {
        for (const size_t level : {0, 1}) {
            std::vector<writer::WeightColumn> weights = writer::MeasureStreets(levels[level].network);
            // Drops the measured times, so that a level has Time only where a case asks for it.
            std::erase_if(weights, [](const auto& weight) { return weight.name == "Time"; });
            // Gives each edge of the level the same time, stored in milliseconds.
            const auto add = [&](const char* name, uint32_t seconds) {
                weights.push_back({.name = name,
                                   .numbers = std::vector(levels[level].edges.size(), seconds * 1000),
                                   .unitCode = writer::kMilliseconds});
            };
            if (level < levelsWithTime) add("Time", 60);
            if (level < levelsWithStaticTime) add("StaticTime", 120);
            folder_.Write("net" + std::to_string(level) + ".wt2",
                          writer::WriteWeights(levels[level], weights));
        }
        if (!hasMaps) std::filesystem::remove(folder_.Native() / "net1.ulc");
        CRouterI router(folder_.Path("city.rs"), folder_.Path("city.xml"));
        // West Road is one road above and two streets below.
        EXPECT_EQ(router.BuildDirections(stops_, {{{.level = 1, .to = 100}}}).travelMinutes, minutes)
            << levelsWithTime << ", " << levelsWithStaticTime;
    }
    // Nor do they tell the time of the streets alone on a route that drives a road as well.
    CRouterI router(folder_.Path("city.rs"), folder_.Path("city.xml"));
    // Street 5 has a Time of its own, but the road has none that can be told, so the total is 0
    // rather than the minute of the street.
    const CResultRouteI both{{{.level = 1, .to = 100}, {.record = 5, .to = 100}}};
    EXPECT_EQ(router.BuildDirections(stops_, both).travelMinutes, 0);
}

TEST_F(RouteDirections, FailWithoutWhatTheyNeed) {
    CRouterI router(folder_.Path("city.rs"), folder_.Path("city.xml"));
    const CResultRouteI route = router.Solve(stops_).value();
    HastyHost host;
    EXPECT_THROW(router.BuildDirections(stops_, route, &host), CUserException);
    EXPECT_EQ(router.BuildDirections(stops_, route).items.size(), 7u) << "the next request works";
    EXPECT_EQ(router.BuildDirections(stops_, {}).totalLength, 0) << "nothing is driven";
    // A stop without a flag fails with another exception than a request that the host stops.
    stops_[1].flag.reset();
    EXPECT_THROW(router.BuildDirections(stops_, route), CNotSupportedException);

    folder_.Write("resources.xml", "");
    CRouterI silent(folder_.Path("city.rs"), folder_.Path("city.xml"));
    // Removes the stop that lost its flag above, so that the request gets as far as the texts,
    // which are what is missing now.
    stops_.erase(stops_.begin() + 1);
    const CXJExceptionI error = GetFailure([&] { BuildDirections(silent); });
    EXPECT_EQ(error.code, kXJMissing);
}

}  // namespace
