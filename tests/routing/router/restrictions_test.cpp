/*
 * Checks when a search may leave the streets for a coarser level of fast roads, and that bans and
 * limits hold on both levels. The fixture writes a town of two levels, and the tests then replace
 * single files in its folder. FindRoutes opens a new router, solves the same random pairs of stops
 * and gives the routes as text, so a test compares two texts or asks usesRoads_ whether the upper
 * level was driven. Files have to be in place before FindRoutes is called, and changes to single
 * files belong after Write, which writes the dataset anew.
 */
#include <functional>
#include <random>
#include <sstream>

#include <gtest/gtest.h>

#include "costs/calendar/codes.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/level_maps_writer.h"
#include "network/writer/levels.h"
#include "network/writer/timetable_writer.h"
#include "network/writer/topology_writer.h"
#include "network/writer/turn_writer.h"
#include "network/writer/weights_writer.h"
#include "routing/router/router.h"
#include "search/level/search_level.h"
#include "support/temporary_folder.h"

namespace {

/// A town of which the fast roads are another level. These are open in both directions.
class Restrictions : public testing::Test {
protected:
    Restrictions() {
        writer::Network town = writer::MakeGrid(26, 26, 3, 0.5);
        // Every other street of a row is so short that both its ends have the same place on a fast road.
        for (size_t junction = 1; junction < town.junctions.size(); junction += 2)
            town.junctions[junction - 1].lon = town.junctions[junction].lon - 20 * writer::kStreetScale;
        const auto isFast = [](const writer::Street& street) { return street.kmh == 100; };
        for (writer::Street& street : town.streets)
            if (isFast(street)) street.isOneWay = false;
        streets_ = writer::NumberNetwork(town);
        // The upper level is made after the fast roads have lost their one-way marks, so both
        // levels agree on the directions in which these are open.
        roads_ = writer::NumberNetwork(writer::MakeUpperLevel(town, isFast));
        Write({});
    }

    /// Writes the town with bans on turns between its fast roads.
    void Write(const std::vector<writer::TurnBan>& bans) {
        // These bans belong to the roads. A test that wants bans between streets puts them into
        // streets_ itself, and this method writes them as well.
        roads_.network.bans = bans;
        writer::WriteDataset(folder_.Native(), {streets_, roads_});
        // Searches leave the streets as soon as they can.
        std::string xml = folder_.Read("city.rs");
        std::string ini = folder_.Read("city.rni");
        // Tests open the dataset by either descriptor, so both get the same three values: the XML
        // before its closing tag, the ini file before the entry of net0.
        for (const std::string name : {"AreaMin", "ExitsMin", "AreaMax"}) {
            const std::string parameter = "<tgx:Param name=\"" + name + "\" value=\"1\"/>";
            xml.insert(xml.find("</net:Params>"), parameter);
            ini.insert(ini.find("TPC=net0"), name + "=1\r\n");
        }
        folder_.Write("city.rs", xml);
        folder_.Write("city.rni", ini);
    }

    /// Adds a weight that is 0 for all streets of a level.
    void WriteWeight(int level, const std::string& name, uint8_t type) {
        const writer::NumberedNetwork& network = level == 0 ? streets_ : roads_;
        // The file is replaced by one with the measured weights and this weight, so a second call
        // for the same level drops what the first one added. A test can thus turn a cost into a
        // restriction of the same name.
        std::vector<writer::WeightColumn> weights = writer::MeasureStreets(network.network);
        weights.push_back(
            {.name = name, .numbers = std::vector<uint32_t>(network.edges.size()), .type = type});
        folder_.Write("net" + std::to_string(level) + ".wt2", writer::WriteWeights(network, weights));
    }

    /// Writes a restriction of the turns over several edges on a level that has one of them.
    void WriteTurnRestriction(int level) {
        // Each is stored twice.
        const writer::NumberedNetwork turns{
            .network = {}, .layout = {}, .edges = std::vector<writer::Edge>(2)};
        // Both values are 0, so the restriction closes no turn. It is on by default, so routers
        // have to deal with it without a call of AddRestriction.
        const writer::WeightColumn weight{
            .name = "Banned", .numbers = {0, 0}, .type = 2, .isOnByDefault = true};
        folder_.Write("net" + std::to_string(level) + "_tn.wt2", writer::WriteWeights(turns, {weight}));
    }

    /// Many routes, line by line.
    std::string FindRoutes(const std::string& descriptor,
                           const std::function<void(CRouterI& router)>& prepare = {}) {
        CRouterI router(folder_.Path(descriptor), folder_.Path("city.xml"));
        if (prepare) prepare(router);
        // The fixed seed gives the same pairs of stops in each call. Otherwise the texts of two
        // calls could not be compared.
        std::mt19937 random(5);
        std::uniform_int_distribution<uint32_t> anyStreet(0,
                                                          static_cast<uint32_t>(streets_.edges.size()) - 1);
        std::ostringstream routes;
        usesRoads_ = false;
        for (int number = 0; number < 100; ++number) {
            std::vector<CRtStop> stops(2);
            for (CRtStop& stop : stops)
                stop.flag = CRtFlag{.record = anyStreet(random), .percent = 50};
            const std::optional<CResultRouteI> route = router.Solve(stops);
            // A pair without a way gives an empty line, so the lines of two texts still belong to
            // the same pairs.
            for (const CResultSegmentI& segment : route ? route->segments : std::vector<CResultSegmentI>()) {
                routes << segment.level << "/" << segment.record << (segment.isReversed ? "- " : " ");
                usesRoads_ |= segment.level == 1;
            }
            routes << "\n";
            // The directions are not looked at. The call shows that they can be built for a route
            // found with these settings.
            if (route && number == 0) router.BuildDirections(stops, *route);
        }
        return routes.str();
    }

    const TemporaryFolder folder_{};
    writer::NumberedNetwork streets_{};
    writer::NumberedNetwork roads_{};
    // Tells whether the last call of FindRoutes drove on level 1 in at least one route.
    bool usesRoads_ = false;
};

TEST_F(Restrictions, CloseNothingOnLevelsThatDeclareThemAbsent) {
    for (const char* descriptor : {"city.rs", "city.rni"}) {
        // The pass before has left a topology with other flags, so the dataset is written again
        // before the routes for comparison are found.
        Write({});
        const std::string routes = FindRoutes(descriptor);
        // If no route used the upper level, the comparisons below would prove nothing about it.
        EXPECT_TRUE(usesRoads_);
        for (const uint32_t flags : {1, 2, 3}) {
            folder_.Write("net1.tpc", writer::WriteTopology(roads_, flags));
            EXPECT_EQ(FindRoutes(descriptor), routes) << descriptor << ", " << flags;
        }
    }
}

// A street is closed in one direction in the morning, and fast roads usually are not.
TEST_F(Restrictions, KeepRoutesByTheClockBelowLevelsThatOnlyUsuallyHaveNone) {
    folder_.Write("net1.tpc", writer::WriteTopology(roads_, writer::kNoOneWayData));
    std::string text = folder_.Read("city.rs");
    text.insert(text.find("</net:Network>"),
                "<net:TimeDomains><net:TimeDomain attribute=\"OneWay\" elementtype=\"Edge\" "
                "href=\"times.rdc\"/></net:TimeDomains>");
    folder_.Write("timed.rs", text);
    for (const bool isFast : {true, false}) {
        uint32_t street = 0;
        // Takes the first street of the wanted kind. The loop has no other end, so it relies on
        // the town having both fast and slow streets.
        while ((streets_.network.streets[street].kmh == 100) != isFast)
            ++street;
        writer::WriteTimetable(folder_.Native(), "times", {{street, At(8), At(12), 1}});
        CRouterI router(folder_.Path("timed.rs"), folder_.Path("city.xml"));
        CSearchLevel level(
            router.GetNetwork().GetLevel(0),
            {.impedance = u"Time", .timeWeight = u"Time", .restrictions = {{.weight = u"OneWay"}}});
        EXPECT_TRUE(level.MayGoUp());
        // The upper level declares that it has no one-way data. When the clock counts, that is
        // still true if the street with hours is a slow one, which is missing above. If it is a
        // fast road, the level above would not know of its hours, so the search has to stay below.
        EXPECT_EQ(level.MayGoUp(true), !isFast);
    }
}

// Routes would drive there as if nothing were closed.
TEST_F(Restrictions, KeepRoutesBelowLevelsThatDoNotKnowThem) {
    const auto usesRoads = [&](const std::function<void(CRouterI & router)>& prepare = {}) {
        FindRoutes("city.rs", prepare);
        return usesRoads_;
    };
    const auto closeTollRoads = [](CRouterI& router) {
        ASSERT_TRUE(router.ChangeCosts().AddRestriction({.weight = u"Toll"}));
    };
    const auto allowAll = [](CRouterI& router) { router.ChangeSettings().restrictions.clear(); };

    // The values are all 0, so closing toll roads closes no street. Routes stay below all the
    // same, because what counts is whether the level above has a restriction of that name, not
    // what its values are.
    WriteWeight(0, "Toll", 2);
    EXPECT_TRUE(usesRoads());
    EXPECT_FALSE(usesRoads(closeTollRoads));
    WriteWeight(1, "Toll", 0);  // a cost there
    EXPECT_FALSE(usesRoads(closeTollRoads));
    WriteWeight(1, "Toll", 2);
    EXPECT_TRUE(usesRoads(closeTollRoads));

    // This turn is stored for the streets alone, so routes stay below until the restrictions are
    // cleared. With the map between the levels in the file, the roads know the turn too and may be
    // used again.
    folder_.Write("net0.tur", writer::WriteTurns({{0, 2, 4}}));
    EXPECT_FALSE(usesRoads());
    EXPECT_TRUE(usesRoads(allowAll));
    folder_.Write("net0.tur", writer::WriteTurns({{0, 2, 4}}, {writer::MapLevels(roads_, streets_)}));
    EXPECT_TRUE(usesRoads());
}

TEST_F(Restrictions, KeepRoutesBelowFastRoadsThatTheDriverDislikes) {
    std::string text = folder_.Read("city.rs");
    constexpr std::string_view kHighways = "CLASS = &quot;0&quot;";
    // The condition for highways now names class 2 instead of class 0. The result has a name of
    // its own, so "city.rs" stays as it is.
    folder_.Write("fast.rs", text.replace(text.find(kHighways), kHighways.size(), "CLASS = &quot;2&quot;"));
    for (const float preference : {50, 0}) {
        FindRoutes("fast.rs", [&](CRouterI& router) { router.ChangeSettings().roadPreference = preference; });
        // With 50 at least one route drives on the upper level, with 0 none of the hundred does.
        EXPECT_EQ(usesRoads_, preference == 50);
    }
}

TEST_F(Restrictions, LetTurnBansCountOnAllLevels) {
    // Nobody may turn from one fast road onto another.
    std::vector<writer::TurnBan> bans;
    // Goes through the ordered pairs of roads. Pairs of the same name are left out, so one may
    // still follow a road from piece to piece, and so are pairs that do not meet at a junction.
    for (int from = 0; from < static_cast<int>(roads_.edges.size()); ++from)
        for (int to = 0; to < static_cast<int>(roads_.edges.size()); ++to)
            if (from != to &&
                roads_.network.streets[static_cast<size_t>(from)].name !=
                    roads_.network.streets[static_cast<size_t>(to)].name &&
                roads_.JunctionOf({from, to}))
                bans.push_back({from, to});
    const std::string free = FindRoutes("city.rs");
    Write(bans);
    const std::string routes = FindRoutes("city.rs");
    // The bans must change some route, or the comparisons with these routes below would also hold
    // if bans were ignored.
    EXPECT_NE(routes, free);

    // Turns over several edges have a restriction of their own.
    folder_.Write("net02.tur", writer::WriteTurns({{0, 2, 4}}, {writer::MapLevels(roads_, streets_)}));
    for (const int level : {0, 1})
        WriteTurnRestriction(level);
    // The turns over several edges have the value 0 on both levels. They close nothing, but they
    // must not displace the bans between two roads.
    EXPECT_EQ(FindRoutes("city.rs"), routes);
    // It may be one of streets, too.
    for (const int level : {0, 1})
        WriteWeight(level, "Banned", 2);
    // The name now stands for a weight of turns and for one of streets. Adding it by name must
    // work, and as both hold nothing but 0, the routes stay the same.
    EXPECT_EQ(FindRoutes("city.rs",
                         [](CRouterI& router) {
                             ASSERT_TRUE(router.ChangeCosts().AddRestriction({.weight = u"Banned"}));
                         }),
              routes);
}

// At every other crossing, nobody may turn off the fast roads.
TEST_F(Restrictions, LetTurnBansCountAtStopsOnCrossings) {
    const auto count = static_cast<int>(streets_.edges.size());
    const auto getStreet = [&](uint32_t street) -> const writer::Street& {
        return streets_.network.streets[street];
    };
    const auto isFast = [&](uint32_t street) { return getStreet(street).kmh == 100; };
    for (int from = 0; from < count; ++from)
        for (int to = 0; to < count; ++to)
            if (isFast(static_cast<uint32_t>(from)) && !isFast(static_cast<uint32_t>(to)) &&
                streets_.JunctionOf({from, to}).value_or(1) % 2 == 0)
                streets_.network.bans.push_back({from, to});
    Write({});
    // Places are rounded on the roads, so that some routes touch the street behind a stop.
    writer::LevelMap map = writer::MapLevels(roads_, streets_);
    // The border between two pieces moves down by one, and both sides of it move together: pieces
    // that met at 10 now meet at 9, without a gap or an overlap.
    for (std::vector<writer::LevelMap::Piece>& pieces : map.streets)
        for (size_t next = 1; next < pieces.size(); ++next)
            pieces[next].from = --pieces[next - 1].to;
    folder_.Write("net0.imc", writer::WriteUpperLevelMap(map));
    CRouterI router(folder_.Path("city.rs"), folder_.Path("city.xml"));
    const auto isOnFastRoad = [&](const CResultSegmentI& segment) {
        return segment.level == 1 || isFast(segment.record);
    };
    std::mt19937 random(5);
    int arrivals = 0;
    for (int number = 0; number < 3000; ++number) {
        std::vector<CRtStop> stops(3);
        for (CRtStop& stop : stops)
            stop.flag = CRtFlag{.record = static_cast<uint32_t>(random()) % static_cast<uint32_t>(count),
                                .percent = 50};
        // The middle stop moves to the start of its street, which is a junction. Only even
        // junctions are kept, since the bans are there.
        stops[1].flag->percent = 0;
        if (getStreet(stops[1].flag->record).from % 2 != 0) continue;
        // The stop is doubled, so leg 1 leads from the crossing to itself. The segment before that
        // leg tells how the driver came, and the one after it how he goes on.
        stops.insert(stops.begin() + 1, stops[1]);
        const std::optional<CResultRouteI> route = router.Solve(stops);
        if (!route) continue;
        const auto stay = std::ranges::find(route->segments, 1, &CResultSegmentI::leg);
        if (!isOnFastRoad(*(stay - 1))) continue;
        // The level is 0 or 1, so the sum counts the arrivals by the upper level.
        arrivals += (stay - 1)->level;
        // A stay covers no distance. Whoever came by a fast road has to leave by one, because the
        // ban on turning off holds across both stops.
        EXPECT_EQ(stay->from, stay->to) << number;
        EXPECT_TRUE(isOnFastRoad(*(stay + 1))) << number;
    }
    // The checks above run only for suitable routes. Without this one, the test would pass if
    // there were none by the upper level.
    EXPECT_GT(arrivals, 10);
}

TEST_F(Restrictions, LetStreetsWithoutALimitBeOpenToTheHighestTruck) {
    const std::string routes = FindRoutes("city.rs");
    const auto findRoutes = [&](float height) {
        return FindRoutes("high.rs", [height](CRouterI& router) {
            ASSERT_TRUE(router.ChangeCosts().AddRestriction({.weight = u"HEIGHT", .parameter = height}));
        });
    };
    // The fast roads have no limits.
    const auto writeLimits = [&](const writer::NumberedNetwork& level, const std::string& file) {
        std::vector<int32_t> heights;
        // The size of the list is the number of the street at hand, so slow streets 0, 5, 10 and
        // so on get the limit 4. The others get 0, which is passed below as the value for a
        // missing number.
        for (const writer::Street& street : level.network.streets)
            heights.push_back(street.kmh < 100 && heights.size() % 5 == 0 ? 4 : 0);
        writer::Table table = writer::MakeStreetTable(level.network, level.layout.recordsPerBlock);
        table.AddIntegers("HEIGHT", heights, 0);
        folder_.Write(file, writer::WriteTable(table));
    };
    writeLimits(streets_, "streets.tgx");
    writeLimits(roads_, "net1.rdc");
    // Nor are there any where they are computed from what the streets lack.
    for (const auto& [computation, highest] : {std::pair("", 4.0F), {" + 1", 5.0F}}) {
        std::string text = folder_.Read("city.rs");
        size_t end = 0;
        for (const std::string table : {"streets", "net"}) {
            end = text.find("</tgx:Fields>", end);
            const std::string field =
                "<tgx:FieldDef name=\"HEIGHT\" type=\"Float\" "
                "usagetype=\"RestrictionMaxAllowed\" value=\"" +
                table + ".HEIGHT" + computation + "\"/>";
            text.insert(end, field);
            // After the insertion, the tag just used begins at end + field.size(). One more
            // character skips its beginning, so the next search finds the tag of the other level.
            end += field.size() + 1;
        }
        folder_.Write("high.rs", text);
        // The field alone changes nothing. A truck exactly as high as the limit still passes, and
        // half a unit more changes the routes. With " + 1" the limit 4 becomes 5; if a missing
        // limit counted as 0, it would become 1 and close the street to that truck.
        EXPECT_EQ(FindRoutes("high.rs"), routes);
        EXPECT_EQ(findRoutes(highest), routes);
        EXPECT_NE(findRoutes(highest + 0.5F), routes);
    }
}

}  // namespace
