/*
 * Checks that directions read the same whether a town is stored as one level of streets or with a
 * second level of fast roads above them. The fixture builds one town from a fixed random seed,
 * writes it as two datasets and gives both the same direction files, signs and search parameters.
 * A test may then edit the files of both with Insert before CompareDirections opens a router on
 * each and compares texts and maneuvers. Edits must come before that call, because the routers are
 * made there.
 */
#include "network/writer/levels.h"

#include <cmath>
#include <random>
#include <set>
#include <sstream>

#include <gtest/gtest.h>

#include "network/writer/dataset_writer.h"
#include "network/writer/signs_writer.h"
#include "platform/utf8.h"
#include "routing/router/router.h"
#include "support/temporary_folder.h"

namespace {

using writer::RoadClass;

/// Puts a roundabout in the place of a junction.
void AddRoundabout(writer::Network& town, int junction) {
    // A copy, because the push_back calls below may move the junctions.
    const writer::LonLat center = town.junctions[static_cast<size_t>(junction)];
    std::vector<int> ring{junction};
    // The ring is a diamond that starts at the junction itself and runs counterclockwise, with its
    // far corner 2/1024 of a degree to the north.
    for (const auto& [x, y] : {std::pair(1, 1), {0, 2}, {-1, 1}}) {
        ring.push_back(static_cast<int>(town.junctions.size()));
        town.junctions.push_back({center.lon + x / 1024.0, center.lat + y / 1024.0});
    }
    // Deals the street ends at the junction round the ring: of five ends, the first stays at
    // ring[0], the junction itself, the next three go to the new corners and the fifth comes back
    // to ring[0].
    size_t next = 0;
    for (writer::Street& street : town.streets)
        for (int* end : {&street.from, &street.to})
            if (*end == junction) *end = ring[next++ % ring.size()];
    // The ring is added last, as the loop above would otherwise move its own ends at the junction
    // too. Its 100 km/h makes Levels pick it for the upper level.
    for (size_t i = 0; i < ring.size(); ++i)
        town.streets.push_back({.from = ring[i],
                                .to = ring[(i + 1) % ring.size()],
                                .name = "",
                                .isOneWay = true,
                                .kmh = 100,
                                .roadClass = RoadClass::roundabout});
}

/// Lets a one-way road branch off in the middle of a street.
void AddFork(writer::Network& town, size_t street, int end, const std::string& name) {
    const auto middle = static_cast<int>(town.junctions.size());
    // Usable only until the insert at the end, which may move the streets. The name can refer to a
    // street of the town as well, since MakeTown passes one, so it too is copied before that
    // insert.
    writer::Street& first = town.streets[street];
    const auto [from, to] = std::pair(town.junctions[static_cast<size_t>(first.from)],
                                      town.junctions[static_cast<size_t>(first.to)]);
    town.junctions.push_back({(from.lon + to.lon) / 2, (from.lat + to.lat) / 2});
    // Cleared before the two copies are taken, so that both halves and the branch go without it.
    first.via.clear();
    writer::Street second = first;
    writer::Street branch = first;
    first.to = second.from = branch.from = middle;
    branch.to = end;
    branch.name = name;
    branch.isOneWay = true;
    town.streets.insert(town.streets.end(), {second, branch});
}

/// A town in which no two ways are equally long. Its fast roads have roundabouts and forks.
writer::Network MakeTown(std::mt19937& random) {
    constexpr int kSize = 26;
    writer::Network town = writer::MakeGrid(kSize, kSize, random());
    // Each coordinate moves by a random step of its own, which gives different ways different
    // lengths. CompareDirections relies on this when it takes routes of equal length for the same
    // route.
    for (writer::LonLat& junction : town.junctions)
        for (double* coordinate : {&junction.lon, &junction.lat})
            *coordinate += static_cast<double>(random() % 2000) * writer::kStreetScale;
    // The columns are 1, 4, 7 and so on up to 22. Even ones get a roundabout, odd ones a fork
    // whose branch ends one row and two columns further on, from column 19 at column 21, which the
    // bound keeps inside the grid.
    for (const int row : {10, 20})
        for (int column = 1; column + 2 < kSize; column += 3) {
            const int junction = row * kSize + column;
            // Looked up anew each time, since AddRoundabout and AddFork change the streets and may
            // move them.
            const auto street = std::ranges::find_if(town.streets, [&](const writer::Street& each) {
                return each.from == junction && each.to == junction + 1;
            });
            // At columns 1 and 13 the branch has a name of its own; at 7 and 19 it is called like
            // the street that it leaves.
            if (column % 2 == 0)
                AddRoundabout(town, junction);
            else
                AddFork(town, static_cast<size_t>(street - town.streets.begin()), junction + kSize + 2,
                        column % 4 == 1 ? "Branch" : street->name);
        }
    return town;
}

/// The same streets as one level and as two.
class Levels : public testing::Test {
protected:
    Levels() {
        const writer::Network town = MakeTown(random_);
        // The signs below use the place of a street in the town as its record, which needs the
        // order to be kept.
        const writer::LayoutOptions layout{.keepOrder = true};
        streets_ = writer::NumberNetwork(town, layout);
        const writer::NumberedNetwork fast = writer::NumberNetwork(
            writer::MakeUpperLevel(town, [](const writer::Street& street) { return street.kmh == 100; }),
            layout);
        writer::WriteDataset(plain_.Native(), {streets_});
        writer::WriteDataset(divided_.Native(), {streets_, fast});
        std::vector<writer::Sign> signs;
        for (const writer::Street& street : town.streets) {
            // The first listed street that starts where this one ends. Without such a street there
            // is no sign.
            const auto next = std::ranges::find(town.streets, street.to, &writer::Street::from);
            const auto getRecord = [&](const writer::Street& other) {
                return static_cast<uint32_t>(&other - town.streets.data());
            };
            if (street.kmh == 100 && next != town.streets.end())
                signs.push_back(
                    {"Exit " + std::to_string(signs.size()), {getRecord(street)}, {getRecord(*next)}});
        }
        for (const TemporaryFolder* folder : {&plain_, &divided_}) {
            folder->CopyFrom(SAMPLE_DIRECTIONS);
            writer::AddSigns(folder->Native(), signs);
        }
        // Searches leave the streets of the town as soon as they can.
        for (const char* parameter : {"AreaMin", "ExitsMin", "AreaMax"})
            Insert("city.rs", "</net:Params>",
                   R"(<tgx:Param name=")" + std::string(parameter) + R"(" value="1"/>)");
    }

    /// Adds to a file of both datasets, before each place that reads so.
    void Insert(const char* file, std::string_view before, std::string_view added) {
        for (const TemporaryFolder* folder : {&plain_, &divided_}) {
            std::string text = folder->Read(file);
            // Steps over the added text and the mark, or the search would find the same mark
            // again: with a mark at 10 and 5 characters added, the mark now stands at 15 and the
            // search goes on behind it.
            for (size_t place = 0; (place = text.find(before, place)) != text.npos;
                 place += added.size() + before.size())
                text.insert(place, added);
            folder->Write(file, text);
        }
    }

    /// Two or three, half of them on fast roads.
    std::vector<CRtStop> MakeStops() {
        std::vector<CRtStop> stops(2 + random_() % 2);
        for (CRtStop& stop : stops) {
            // The other half may fall on any street, fast ones included. The loop below can end
            // because the town has streets of 100 km/h, the roundabouts among them.
            const bool isOnFastRoad = random_() % 2 == 0;
            uint32_t record = 0;
            do
                record = static_cast<uint32_t>(random_() % streets_.edges.size());
            while (isOnFastRoad && streets_.network.streets[record].kmh != 100);
            // The percentage is 0, 25, 50, 75 or 100, so stops also come to lie right at the ends
            // of streets.
            stop.flag = CRtFlag{.record = record,
                                .percent = static_cast<float>(random_() % 5) * 25.0F,
                                .side = static_cast<StreetSide>(random_() % 3)};
        }
        return stops;
    }

    // Leaves out lengths and times, so equal descriptions mean the same texts and maneuvers in the
    // same order, no more.
    static std::string Describe(const CDirectionsI& directions) {
        std::ostringstream text;
        for (const CDirItemI& item : directions.items) {
            for (const CLngTextI::Line& line : item.text.lines)
                text << platform::ToUtf8(line.text) << "; ";
            text << static_cast<uint32_t>(item.maneuver) << "\n";
        }
        return text.str();
    }

    /// The same route over the roads of the upper level, wherever these have its streets.
    static CResultRouteI Lift(const CResultRouteI& route, CStreetsNetDataSourceI& network) {
        CNetworkLevelI& streets = network.GetLevel(0);
        CNetworkLevelI& roads = network.GetLevel(1);
        CResultRouteI lifted;
        for (CResultSegmentI segment : route.segments) {
            // Asks for the edge in the driven direction. A segment without a road above it is
            // passed on unchanged.
            const auto road =
                streets.MapToUpperLevel(streets.GetRecordEdge(segment.record, !segment.isReversed));
            // The mapping tells which part of the road the street covers. If that is 50 to 100
            // percent, a segment over the first half of the street becomes 50 to 75 percent of the
            // road.
            if (road)
                segment = {.record = roads.GetEdgeRecord(road->edge),
                           .level = 1,
                           .leg = segment.leg,
                           .isReversed = roads.IsAgainstStreet(road->edge),
                           .from = std::lerp(road->from, road->to, segment.from / 100),
                           .to = std::lerp(road->from, road->to, segment.to / 100)};
            CResultSegmentI* last = lifted.segments.empty() ? nullptr : &lifted.segments.back();
            // Streets in a row on one road become one segment, unless a new leg starts between
            // them. Comparing exactly works because std::lerp returns its ends unchanged at 0 and
            // 1.
            const bool goesOn = road && last && last->level == 1 && last->leg == segment.leg &&
                                last->record == segment.record && last->isReversed == segment.isReversed &&
                                last->to == segment.from;
            if (goesOn)
                last->to = segment.to;
            else
                lifted.segments.push_back(segment);
        }
        return lifted;
    }

    /// Compares what is told of the same routes.
    void CompareDirections() {
        CRouterI plain(plain_.Path("city.rs"), plain_.Path("city.xml"));
        CRouterI divided(divided_.Path("city.rs"), divided_.Path("city.xml"));
        int compared = 0;
        std::string told;
        std::set<ManeuverType> maneuvers;
        for (int number = 0; number < 200; ++number) {
            std::vector<CRtStop> stops = MakeStops();
            const std::optional<CResultRouteI> route = plain.Solve(stops);
            const std::optional<CResultRouteI> other = divided.Solve(stops);
            if (!route || !other) continue;
            const CDirectionsI directions = plain.BuildDirections(stops, *route);
            const CDirectionsI lifted = divided.BuildDirections(stops, Lift(*route, divided.GetNetwork()));
            // Here both sides describe the same way, so this check does not depend on what the
            // search over two levels finds.
            EXPECT_EQ(Describe(lifted), Describe(directions)) << "route " << number << " lifted";
            const CDirectionsI others = divided.BuildDirections(stops, *other);
            // Over two levels, a search may miss the fastest way.
            const bool usesFastRoads = std::ranges::any_of(other->segments, &CResultSegmentI::level);
            // Goes on only with routes that use the upper level and are as long as the plain one,
            // which in this town means the same way.
            if (!usesFastRoads || std::abs(directions.totalLength - others.totalLength) > 1e-5) continue;
            ++compared;
            EXPECT_EQ(Describe(others), Describe(directions)) << "route " << number;
            told += Describe(others);
            for (const CDirItemI& item : others.items)
                maneuvers.insert(item.maneuver);
        }
        // Keeps the test from passing without having compared much: of 200 requests, more than 20
        // must get this far, and together they must tell a sign, a roundabout and a fork to the
        // right.
        EXPECT_GT(compared, 20);
        EXPECT_NE(told.find("Exit "), told.npos) << "the routes must come to signs";
        for (const ManeuverType maneuver : {ManeuverType::roundabout, ManeuverType::forkRight})
            EXPECT_TRUE(maneuvers.contains(maneuver)) << static_cast<uint32_t>(maneuver);
    }

    std::mt19937 random_{1};
    const TemporaryFolder plain_{};
    const TemporaryFolder divided_{};
    writer::NumberedNetwork streets_{};
};

TEST_F(Levels, DoNotShowInDirections) {
    CompareDirections();
}

TEST_F(Levels, DoNotShowWhereStreetsKnowTheirJunctions) {
    // Both datasets get the same fields and the attributes that ask for them, so the edit itself
    // brings no difference between the two.
    for (const char* name : {"FROMSTATICVALENCY", "TOSTATICVALENCY"}) {
        Insert("city.rs", "</tgx:Fields>",
               R"(<tgx:FieldDef name=")" + std::string(name) + R"(" type="Float" value="3"/>)");
        Insert("city.xml", "</Attributes>", R"(<Attribute name=")" + std::string(name) + R"("/>)");
    }
    CompareDirections();
}

TEST_F(Levels, DoNotShowInTheSidesOfStreets) {
    // The three edits depend on each other: the rule of the recognizer names the two facts, and
    // the evaluator names the recognizer by its id, Side.
    Insert("city.xml", "</Facts>", R"(<Fact id="SideChanged"/><Fact id="RightIntersection"/>)");
    Insert(
        "city.xml", "</Recognition>",
        R"(<Recognizer id="Side" type="eRTSimple"><Rule>@SideChanged Or @RightIntersection</Rule></Recognizer>)");
    Insert("city.xml", "</Instructions>",
           R"(<Evaluator recognizerId="Side" type="eETSingle"><Instruction type="eITTurn">)"
           R"(<Resource stringId="Turn"/></Instruction></Evaluator>)");
    CompareDirections();
}

}  // namespace
