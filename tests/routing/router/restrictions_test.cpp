#include <random>
#include <sstream>

#include <gtest/gtest.h>

#include "network/writer/dataset_writer.h"
#include "network/writer/levels.h"
#include "network/writer/topology_writer.h"
#include "network/writer/turn_writer.h"
#include "network/writer/weights_writer.h"
#include "routing/router/router.h"
#include "support/developer_lines.h"
#include "support/temporary_folder.h"

namespace {

/// A town of which the fast roads are another level. These are open in both directions.
class Restrictions : public testing::Test {
protected:
    Restrictions() {
        writer::Network town = writer::MakeGrid(26, 26, 3);
        const auto isFast = [](const writer::Street& street) { return street.kmh == 100; };
        for (writer::Street& street : town.streets)
            if (isFast(street)) street.isOneWay = false;
        streets_ = writer::NumberNetwork(town);
        roads_ = writer::NumberNetwork(writer::MakeUpperLevel(town, isFast));
        Write({});
    }

    /// Writes the town with bans on turns between its fast roads.
    void Write(const std::vector<writer::TurnBan>& bans) {
        roads_.network.bans = bans;
        writer::WriteDataset(folder_.Native(), {streets_, roads_});
        // Searches leave the streets as soon as they can.
        std::string xml = folder_.Read("city.rs");
        std::string ini = folder_.Read("city.rni");
        for (const std::string name : {"AreaMin", "ExitsMin", "AreaMax"}) {
            const std::string parameter = "<tgx:Param name=\"" + name + "\" value=\"1\"/>";
            xml.insert(xml.find("</net:Params>"), parameter);
            ini.insert(ini.find("TPC=net0"), name + "=1\r\n");
        }
        folder_.Write("city.rs", xml);
        folder_.Write("city.rni", ini);
    }

    /// Many routes, line by line.
    std::string FindRoutes(const std::string& descriptor, const std::optional<float>& height = {}) {
        CRouterI router(folder_.Path(descriptor), folder_.Path("city.xml"));
        if (height) router.ChangeCosts().AddRestriction({.weight = u"HEIGHT", .parameter = height});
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
            for (const CResultSegmentI& segment : route ? route->segments : std::vector<CResultSegmentI>()) {
                routes << segment.level << "/" << segment.record << (segment.isReversed ? "- " : " ");
                usesRoads_ |= segment.level == 1;
            }
            routes << "\n";
            if (route && number == 0) router.BuildDirections(stops, *route);
        }
        return routes.str();
    }

    const DeveloperLines quiet_{};
    const TemporaryFolder folder_{};
    writer::NumberedNetwork streets_{};
    writer::NumberedNetwork roads_{};
    bool usesRoads_ = false;
};

TEST_F(Restrictions, CloseNothingOnLevelsThatDoNotKnowThem) {
    for (const char* descriptor : {"city.rs", "city.rni"}) {
        Write({});
        const std::string routes = FindRoutes(descriptor);
        EXPECT_TRUE(usesRoads_);
        for (const uint32_t flags : {1, 2, 3}) {
            folder_.Write("net1.tpc", writer::WriteTopology(roads_, flags));
            EXPECT_EQ(FindRoutes(descriptor), routes) << descriptor << ", " << flags;
        }
    }
}

TEST_F(Restrictions, LetTurnBansCountOnAllLevels) {
    // Nobody may turn from one fast road onto another.
    std::vector<writer::TurnBan> bans;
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
    EXPECT_NE(routes, free);

    // Only the streets have turns over several edges, with a restriction of their own.
    folder_.Write("net02.tur", writer::WriteTurns({{0, 2, 4}}));
    const writer::NumberedNetwork turns{.network = {}, .layout = {}, .edges = std::vector<writer::Edge>(2)};
    const writer::WeightColumn weight{.name = "Banned", .numbers = {0, 0}, .type = 2, .isOnByDefault = true};
    folder_.Write("net0_tn.wt2", writer::WriteWeights(turns, {weight}));
    EXPECT_EQ(FindRoutes("city.rs"), routes);
}

TEST_F(Restrictions, LetStreetsWithoutALimitBeOpenToTheHighestTruck) {
    const std::string routes = FindRoutes("city.rs");
    std::vector<int32_t> heights(streets_.edges.size(), 0);
    for (size_t street = 0; street < heights.size(); street += 5)
        heights[street] = 4;
    writer::Table table = writer::MakeStreetTable(streets_.network, streets_.layout.recordsPerBlock);
    table.AddIntegers("HEIGHT", heights, 0);
    folder_.Write("streets.tgx", writer::WriteTable(table));
    std::string text = folder_.Read("city.rs");
    text.insert(text.find("</tgx:Fields>"),
                "<tgx:FieldDef name=\"HEIGHT\" type=\"Float\" "
                "usagetype=\"RestrictionMaxAllowed\" value=\"streets.HEIGHT\"/>");
    folder_.Write("high.rs", text);
    EXPECT_EQ(FindRoutes("high.rs"), routes);
    EXPECT_EQ(FindRoutes("high.rs", 4.0F), routes);
    EXPECT_NE(FindRoutes("high.rs", 4.5F), routes);

    // What is computed takes them for 0.
    text.replace(text.find("streets.HEIGHT"), 14, "streets.HEIGHT + 1");
    folder_.Write("high.rs", text);
    EXPECT_EQ(FindRoutes("high.rs", 1.0F), routes);
    EXPECT_NE(FindRoutes("high.rs", 1.5F), routes);
}

}  // namespace
