/*
 * Runs the path solver on small towns written to disk and compares the streets of its routes, and
 * in some tests their costs, with expected ones. Open has to come first, because Place asks the
 * opened level for the edges of a street. The stops go to a solver together with a host that can
 * interrupt it, and Show turns the resulting path into street numbers. Each street has two edges,
 * one per direction, so edge / 2 is its number.
 */
#include "search/path_solver.h"

#include <sstream>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "platform/clock.h"
#include "search/opened_town.h"
#include "support/developer_lines.h"

namespace {

/// A place on a street, from 0 to 1 along the direction in which it is drawn.
struct Stop {
    uint32_t street;
    float share;
};

// Tests change restrictions[0] to avoid or prohibit one-way streets, so OneWay has to stay first.
// The turn costs are in the order of the kinds of turns; turning round costs 15.
SSearchSettings By(const char16_t* impedance) {
    return {.impedance = impedance,
            .restrictions = {{u"OneWay"}, {u"TurnRestriction"}},
            .turnCosts = {0, 10, 5, 15, 0}};
}

class Breaker final : public CGenericBrkI {
public:
    // Set to 3, it says no twice and yes at the third question. Zero is not counted down any
    // further, so it goes on saying yes. The initial -1 moves away from zero and lets a search run
    // through.
    bool ShouldStop() override { return questionsLeft == 0 || --questionsLeft == 0; }

    int questionsLeft = -1;
};

/// A host that wants to stop when it was asked so many times.
class ImpatientHost final : public CW32UICntxNull {
public:
    CGenericBrkI& GetBreaker() override { return breaker; }

    Breaker breaker;
};

class PathSolver : public testing::Test {
protected:
    void Open(const writer::Network& streets, const std::vector<writer::Manoeuvre>& banned = {}) {
        // Destroys the town of an earlier call, so references to its network or level end here.
        town_.emplace(std::vector{writer::NumberNetwork(streets, writer::kNineLayout)}, "city.rs", banned);
    }
    std::vector<SStopPosition> Place(std::initializer_list<Stop> stops) {
        std::vector<SStopPosition> positions;
        for (const auto& [street, share] : stops)
            positions.push_back(
                {.places = {{town_->GetLevel().GetRecordEdge(street, true), 100 * share},
                            {town_->GetLevel().GetRecordEdge(street, false), 100 - 100 * share}}});
        return positions;
    }
    /// The streets that a route drives, with "|" between its legs.
    static std::string Show(const CResultPath& path) {
        std::ostringstream shown;
        // Both directions show the same number, so turning round on street 5 reads "5 5".
        for (size_t i = 0; i < path.size(); ++i)
            shown << (i == 0 ? "" : path[i].leg == path[i - 1].leg ? " " : " | ") << path[i].edge / 2;
        return shown.str();
    }

    std::optional<OpenedTown> town_;
    CW32UICntxNull host_;
};

TEST_F(PathSolver, FindsTheCheapestRoutes) {
    constexpr double kMetresPerMile = 1609.344;
    constexpr double kSecond = 1;
    // Lengths are expected in metres while the solver tells miles, hence the unit. The first two
    // cases have the same stops and differ only by impedance. The last two swap the stops on one
    // street and cost the same, as each direction has its own edge.
    const struct {
        const char16_t* impedance;
        std::vector<Stop> stops;
        const char* streets;
        double cost;
        double unit;
    } cases[]{
        {u"Length", {{1, 0.5F}, {4, 0.5F}}, "1 8 9 4", 2298.300, kMetresPerMile},
        {u"Time", {{1, 0.5F}, {4, 0.5F}}, "1 0 6 7 4", 133.05, kSecond},
        {u"Length", {{0, 0.25F}, {3, 0.5F}}, "0 6 2 3", 1847.836, kMetresPerMile},
        {u"Length", {{1, 0.5F}, {10, 0.5F}}, "1 8 3 10", 2142.968, kMetresPerMile},
        {u"Length", {{0, 0.25F}, {3, 0.5F}, {10, 0.5F}}, "0 6 2 3 | 3 10", 2562.144, kMetresPerMile},
        {u"Length", {{2, 0.25F}, {2, 0.75F}}, "2", 279.466, kMetresPerMile},
        {u"Length", {{2, 0.75F}, {2, 0.25F}}, "2", 279.466, kMetresPerMile},
    };
    Open(writer::MakeNine());
    for (const auto& test : cases) {
        std::vector<SStopPosition> stops;
        for (const Stop& stop : test.stops)
            stops.push_back(Place({stop})[0]);
        CPathSolver solver(town_->GetNetwork(), By(test.impedance));
        const CResultPath path = solver.Run(stops, host_);
        EXPECT_EQ(Show(path), test.streets);
        // The last element holds the cost of the whole route, over all legs: the case with three
        // stops ends at 2562.144, though its first leg alone costs 1847.836.
        EXPECT_NEAR(path.back().cost * test.unit, test.cost, 0.05) << test.streets;
    }
}

TEST_F(PathSolver, TellsDevelopersHowMuchItSearched) {
    Open(writer::MakeNine());
    DeveloperLines lines;
    // A clock that stands still makes the time told exactly 0. It is put back right after the
    // search, since it is not bound to this solver.
    platform::SetTickSource([] { return 5u; });
    CPathSolver(town_->GetNetwork(), By(u"Time")).Run(Place({{1, 0.5F}, {4, 0.5F}}), host_);
    platform::SetTickSource(nullptr);
    const std::string told = lines.Take();
    EXPECT_TRUE(told.starts_with("KT: L0Time = 0, KT: L0Area1 = "));
    EXPECT_NE(told.find(", KT: L0Area2 = "), told.npos);
    // The only line break is the last character, so all is told in one line.
    EXPECT_EQ(told.find('\n'), told.size() - 1);
}

TEST_F(PathSolver, LeavesOutEdgesThatAreOnlyTouched) {
    Open(writer::MakeNine());
    CPathSolver solver(town_->GetNetwork(), By(u"Length"));
    // Both stops are at ends of Mid Street, placed on other streets.
    const CResultPath path = solver.Run(Place({{6, 1}, {11, 0}}), host_);
    // Streets 6 and 11 would be driven over no length at all, so they do not appear, and streets 2
    // and 3 are driven from end to end.
    EXPECT_EQ(Show(path), "2 3");
    EXPECT_EQ(path.front().from, 0);
    EXPECT_EQ(path.back().to, 100);

    // Who stops at the end of East Road, on the other side, has to turn round there.
    const SStopPosition stops[] = {{.places = {{22, 50}}}, {.places = {{23, 0}}}};
    // 22 and 23 are the two directions of street 11. Half of it takes 31.309 / 2, about 15.65, and
    // turning round adds 15, which makes 30.65. The way back has no length, so the street is shown
    // once, but the turn is still paid.
    const CResultPath turned = CPathSolver(town_->GetNetwork(), By(u"Time")).Run(stops, host_);
    EXPECT_EQ(Show(turned), "11");
    EXPECT_NEAR(turned.back().cost, 31.309 / 2 + 15, 0.01);
}

// Streets 2 and 5 are one-way, against the routes that follow.
//
//     3 --4-- 4 <-5-- 5 --6-- 6
//     |       |
//     3       1
//     |       |
//     0 <-2-- 1 --0-- 2
TEST_F(PathSolver, UsesRoadsToAvoidOnlyWhereNothingElseLeads) {
    constexpr double kCell = 1.0 / 128;
    writer::Network streets;
    for (const auto& [column, row] : {std::pair{0, 0}, {1, 0}, {2, 0}, {0, 1}, {1, 1}, {2, 1}, {3, 1}})
        streets.junctions.push_back({10 + column * kCell, 50 + row * kCell});
    // The size is that before the new street is added, so it is the street's own number, and 2 and
    // 5 become one-way.
    for (const auto& [from, to] : {std::pair{1, 2}, {1, 4}, {1, 0}, {0, 3}, {3, 4}, {5, 4}, {5, 6}})
        streets.streets.push_back({.from = from, .to = to, .isOneWay = streets.streets.size() % 3 == 2});
    Open(streets);
    SSearchSettings settings = By(u"Length");
    settings.restrictions[0].kind = CRouterRestrictionI::Kind::avoid;
    CPathSolver solver(town_->GetNetwork(), settings);
    // The short way from the lower end of street 3 leads against street 2, so the route goes round
    // the square instead. A stop on street 2 itself is left or reached in the permitted direction.
    // Street 6 can be reached only through street 5, which is therefore driven against its
    // direction.
    EXPECT_EQ(Show(solver.Run(Place({{3, 0.1F}, {0, 0.5F}}), host_)), "3 4 1 0");
    EXPECT_EQ(Show(solver.Run(Place({{2, 0.5F}, {0, 0.5F}}), host_)), "2 3 4 1 0");
    EXPECT_EQ(Show(solver.Run(Place({{3, 0.1F}, {2, 0.5F}}), host_)), "3 4 1 2");
    EXPECT_EQ(Show(solver.Run(Place({{1, 0.5F}, {6, 0.5F}}), host_)), "1 5 6");
    // The next leg avoids them again, and so does one that begins on such a road.
    EXPECT_EQ(Show(solver.Run(Place({{1, 0.5F}, {6, 0.5F}, {3, 0.1F}, {0, 0.5F}}), host_)),
              "1 5 6 | 6 5 4 3 | 3 4 1 0");
    const auto setOutAgainst = [&](uint32_t street) {
        std::vector<SStopPosition> stops = Place({{street, 0.5F}, {0, 0.5F}});
        // Removes the place on the edge as drawn, which Place puts first, so the route can only
        // set out the opposite way.
        stops[0].places.erase(stops[0].places.begin());
        return Show(CPathSolver(town_->GetNetwork(), settings).Run(stops, host_));
    };
    EXPECT_EQ(setOutAgainst(5), "5 5 1 0");
    // Who heads for a street to be avoided had better turn round.
    settings.uTurns = UTurns::atDeadEnds;
    // From street 3 one comes to junction 0, where only street 2 leads on, against its direction.
    // The junction therefore counts as a dead end, and turning round is allowed there.
    EXPECT_EQ(setOutAgainst(3), "3 3 4 1 0");

    settings.restrictions[0].kind = CRouterRestrictionI::Kind::prohibit;
    // With the same stops but street 5 prohibited there is no route. That gives an empty path and
    // not an exception.
    EXPECT_TRUE(CPathSolver(town_->GetNetwork(), settings).Run(Place({{1, 0.5F}, {6, 0.5F}}), host_).empty());
}

// One has to set out against one-way streets. The nearer one leads on only by a detour. Dead ends at junction
// 0 give the wave from the arrival time to come there before the other one is stuck.
//
//     1 ---2 (long)--- 3 --4-- 4
//     0                3
//     v                |
//     0 <------1------ 2
TEST_F(PathSolver, ComparesAllRoadsToAvoidThatLeadOnFromAStop) {
    constexpr double kCell = 1.0 / 128;
    writer::Network streets{.streets = {{.from = 1, .to = 0, .isOneWay = true},
                                        {.from = 2, .to = 0, .isOneWay = true},
                                        {.from = 1, .to = 3, .via = {{10 + kCell, 50 + 2 * kCell}}},
                                        {.from = 2, .to = 3},
                                        {.from = 3, .to = 4}}};
    for (const auto& [column, row] : {std::pair{0, 0}, {0, 1}, {2, 0}, {2, 1}, {3, 1}})
        streets.junctions.push_back({10 + column * kCell, 50 + row * kCell});
    SSearchSettings settings = By(u"Time");
    settings.restrictions[0].kind = CRouterRestrictionI::Kind::avoid;
    settings.uTurns = UTurns::never;
    for (int deadEnds = 0; deadEnds < 6; ++deadEnds) {
        Open(streets);
        std::vector<SStopPosition> stops = Place({{0, 1}, {4, 0.5F}});
        // The first stop now has places on both one-way streets, all at junction 0, so the solver
        // has to choose between setting out against street 0 or street 1.
        std::ranges::copy(Place({{1, 1}})[0].places, std::back_inserter(stops[0].places));
        EXPECT_EQ(Show(CPathSolver(town_->GetNetwork(), settings).Run(stops, host_)), "1 3 4") << deadEnds;
        // The new street ends at the junction added on the next line, whose number is the present
        // size; the order of the two lines matters. As they follow the check, the rounds run with
        // none to five dead ends.
        streets.streets.push_back({.from = 0, .to = static_cast<int>(streets.junctions.size())});
        streets.junctions.push_back({10 - deadEnds * kCell, 50 - kCell});
    }
}

// Who comes along street 0 may not drive 1 and 2. But a wave keeps only the cheapest way onto street 1.
//
//     0 -0-> 1 -1-> 2 -2-> 3 -3-> 4 -4-> 5
//            |
//            5
//            |
//            6
TEST_F(PathSolver, TurnsRoundWhereAManoeuvreIsBanned) {
    constexpr double kCell = 1.0 / 128;
    writer::Network streets;
    for (int column = 0; column < 6; ++column)
        streets.junctions.push_back({10 + column * kCell, 50});
    streets.junctions.push_back({10 + kCell, 50 - kCell});
    for (int column = 0; column < 5; ++column)
        streets.streets.push_back({.from = column, .to = column + 1, .isOneWay = true});
    streets.streets.push_back({.from = 1, .to = 6});
    // Manoeuvres are given in edges: 0, 2 and 4 are streets 0, 1 and 2 as drawn.
    Open(streets, {{0, 2, 4}});
    CPathSolver solver(town_->GetNetwork(), By(u"Time"));
    // Going into street 5 and back means that street 1 is entered from there and not from street
    // 0, so the ban no longer applies. Stops further on only lengthen the route, hence the
    // comparison of its beginning.
    for (const uint32_t last : {2u, 3u, 4u})
        EXPECT_TRUE(Show(solver.Run(Place({{0, 0.5F}, {last, 0.5F}}), host_)).starts_with("0 5 5 1 2"));
}

TEST_F(PathSolver, GoesAroundBarriersWhileTheyStand) {
    Open(writer::MakeNine());
    CPathSolver solver(town_->GetNetwork(), By(u"Length"));
    const std::vector<SStopPosition> stops = Place({{1, 0.5F}, {4, 0.5F}});
    town_->GetNetwork().GetBarriers().AddBarrier(9, 50, 1);
    EXPECT_EQ(Show(solver.Run(stops, host_)), "1 8 2 7 4");
    // The same solver runs before and after, so nothing it learned with the barrier in place may
    // survive into the next run.
    town_->GetNetwork().GetBarriers().RemoveAllBarriers();
    EXPECT_EQ(Show(solver.Run(stops, host_)), "1 8 9 4");
}

// The end of the file, with junctions 4 and 5, is missing.
//
//     0 --0-- 1 --1-- 2 --2-- 3 --------3-------- 4 --4-- 5
TEST_F(PathSolver, NeedsOnlyJunctionsToWhichItHasToCome) {
    constexpr double kCell = 1.0 / 128;
    writer::Network road;
    // The gap between columns 3 and 13 makes street 3 ten times as long as the others. The first
    // search is over before it has to come to junction 4.
    for (const int column : {0, 1, 2, 3, 13, 14})
        road.junctions.push_back({10 + column * kCell, 50});
    for (int street = 0; street < 5; ++street)
        road.streets.push_back({.from = street, .to = street + 1});
    Open(road);
    const std::string topology = town_->GetFolder().Read("net0.tpc");
    town_->GetFolder().Write("net0.tpc", topology.substr(0, topology.size() - 40));
    // Comes after the file was shortened, so that junctions are read from what is left of it.
    town_->GetNetwork().ReleaseCaches();
    CPathSolver solver(town_->GetNetwork(), By(u"Time"));
    EXPECT_EQ(Show(solver.Run(Place({{0, 0.5F}, {2, 0.5F}}), host_)), "0 1 2");
    EXPECT_THROW(solver.Run(Place({{0, 0.5F}, {4, 0.5F}}), host_), CXJExceptionEx);
}

TEST_F(PathSolver, StopsWhenTheHostWantsAndGoesOnLater) {
    Open(writer::MakeGrid(40, 40, 1));
    CPathSolver solver(town_->GetNetwork(), By(u"Time"));
    const std::vector<SStopPosition> stops = Place({{0, 0.5F}, {2500, 0.5F}, {10, 0.5F}});
    const std::string route = Show(solver.Run(stops, host_));
    EXPECT_FALSE(route.empty());
    // Interrupts at the first question, then at the second and so on, until a run ends before its
    // limit. After each interruption the same solver has to find the usual route again, so a
    // broken search may leave nothing behind. Ending with more than 4 means that a full run asks
    // at least four times.
    for (int questions = 1;; ++questions) {
        ImpatientHost host;
        host.breaker.questionsLeft = questions;
        try {
            solver.Run(stops, host);
            EXPECT_GT(questions, 4);
            break;
        } catch (const CUserException&) {
        }
        EXPECT_EQ(Show(solver.Run(stops, host_)), route);
    }
}

TEST_F(PathSolver, RefusesStopsWithoutAPlace) {
    Open(writer::MakeNine());
    CPathSolver solver(town_->GetNetwork(), By(u"Time"));
    EXPECT_THROW(solver.Run(Place({{1, 0.5F}}), host_), CXJExceptionEx);
    EXPECT_THROW(solver.Run({}, host_), CXJExceptionEx);
    std::vector<SStopPosition> stops = Place({{1, 0.5F}, {2, 0.5F}});
    stops[1].places.clear();
    EXPECT_THROW(solver.Run(stops, host_), CXJExceptionEx);
    // Edge 24 would belong to a street 12. This stop does have a place, yet it is refused like one
    // without any.
    stops[1].places.push_back({24, 50});
    EXPECT_THROW(solver.Run(stops, host_), CXJExceptionEx);
}

}  // namespace
