/*
 * Runs route searches by the clock against small made-up towns whose timetables close, open or
 * slow streets and lift bans on turns at set hours. A test puts a town into the fixture, builds a
 * solver on its network, and runs it between two stops with a clock that turns seconds driven into
 * a time of day. Hand-drawn towns have known answers for departures on either side of a change.
 * Random ones are checked with a slow driver that looks up each edge at the moment it is reached,
 * under the same hours for bans as the timetables.
 */
#include <cmath>
#include <random>
#include <set>

#include <gtest/gtest.h>

#include "costs/calendar/codes.h"
#include "framework/object/error.h"
#include "search/manoeuvres.h"
#include "search/opened_town.h"
#include "search/path_solver.h"

namespace {

// Times are counted in days. This one is a whole number, so adding hour / 24 gives that time of
// day: kDay + 0.5 is noon.
constexpr double kDay = 45000;
constexpr double kSecond = 1.0 / 86400;

// The tests set restrictions[0].kind to change how closed streets are treated, so OneWay has to
// stay the first restriction.
const SSearchSettings kByTime{
    .impedance = u"Time", .timeWeight = u"Time", .restrictions = {{u"OneWay"}, {u"TurnRestriction"}}};

/// The clock of a driver who never rests.
MakeLegClock LeaveAt(double departure) {
    // The search passes its guess of the whole driving time in seconds and gets a clock made for
    // that guess, so one MakeLegClock serves for several guesses.
    return [departure](float guess) {
        // The first function counts forward from the departure, the second back from the guessed
        // end. With a guess of 120 s, 30 s left means 90 s after the departure. The two agree just
        // when the guess is right.
        return SLegClock{[=](float driven) { return departure + driven * kSecond; },
                         [=](float left) { return departure + (guess - left) * kSecond; }};
    };
}

/// The middle of a street.
SStopPosition PlaceOn(uint32_t street, CNetworkLevelI& level) {
    // The two edges of a street differ in the lowest bit, so edge ^ 1 is the same street driven
    // the other way, and edge / 2 gives the street again in the checks below.
    const uint32_t edge = level.GetRecordEdge(street, true);
    const auto get = [&](std::u16string_view name) {
        return level.GetEdgeValue(edge, level.GetWeights().FindWeight(name).value());
    };
    // Half of the length is the same place from either end, so both directions get 50 percent. The
    // driver may thus set out, or arrive, either way.
    return {.places = {{edge, 50}, {edge ^ 1, 50}}, .point = {get(u"FromX"), get(u"FromY")}};
}

/// Drives through a town in the plainest and slowest way. It counts times only, and looks up what each edge
/// costs when the driver comes there.
class PlainDriver {
public:
    // Keeps a reference to the level, so the town must outlive the driver. The bans are copied
    // into a set, where a sequence of edges is found only if it matches as a whole.
    PlainDriver(CNetworkLevelI& level, const std::vector<writer::Manoeuvre>& banned)
        : level_(level), banned_(banned.begin(), banned.end()), leaving_(level.GetJunctionCount()) {
        // Sorts the edges by the junction they start from, so that the search can go on from the
        // end of an edge without looking through all of them.
        for (uint32_t edge = 0; edge < level.GetEdgeCount(); ++edge)
            leaving_[level.GetEdgeJunctions(edge).from].push_back(edge);
    }

    /// In seconds; infinite when the edge is closed at that time.
    double GetTime(uint32_t edge, double time) const {
        const auto get = [&](std::u16string_view name) {
            return level_.GetEdgeValueAt(edge, level_.GetWeights().FindWeight(name).value(), time);
        };
        // A OneWay value of 0 means open here. That is the value the level works out for the edge,
        // not the number in a timetable row, where 0 closes the street.
        return get(u"OneWay") == 0 ? get(u"Time") : kNoWay;
    }
    /// Whether one may go on from some edges to another, at a time when all manoeuvres are banned.
    bool IsBanned(std::span<const uint32_t> before, uint32_t next) const {
        // Grows the sequence backwards from the next edge and looks it up at each length from two
        // to four. With 1 and 12 driven and 14 next, it tries {12, 14} and then {1, 12, 14}.
        // Longer manoeuvres would not be found.
        writer::Manoeuvre driven{next};
        for (size_t i = before.size(); i > 0 && driven.size() < 4;) {
            driven.insert(driven.begin(), before[--i]);
            if (banned_.contains(driven)) return true;
        }
        return false;
    }

    double FindLeastTime(std::span<const SEdgePosition> from, std::span<const SEdgePosition> to,
                         double departure) const;
    /// Infinite when the path drives what is closed.
    double Drive(const CResultPath& path, double departure) const;

private:
    CNetworkLevelI& level_;
    // Each holds the edges in driving order.
    std::set<writer::Manoeuvre> banned_;
    std::vector<std::vector<uint32_t>> leaving_;  ///< edges, by junction
};

/// Manoeuvres are banned from ten minutes before midnight on.
bool AreBansOn(double time) {
    // The fraction of a day gives the hour, whatever the day, so this also holds for drives that
    // go past midnight.
    const double hour = (time - std::floor(time)) * 24;
    // The range wraps round midnight, hence "or". It must stay the complement of the hours from
    // 3:00 to 23:50 at which MakeTimetables allows the turns, or the plain driver and the solver
    // would obey different bans.
    return hour >= 23 + 50 / 60.0 || hour < 3;
}

// Takes states from a queue in the order of their time. A state is the last edges driven rather
// than a junction, because the same edge may be left in different ways depending on how it was
// reached.
double PlainDriver::FindLeastTime(std::span<const SEdgePosition> from, std::span<const SEdgePosition> to,
                                  double departure) const {
    // The last three edges tell whether the next one completes a manoeuvre.
    using Edges = std::vector<uint32_t>;
    // Ordered by seconds since the departure, so the first entry is the earliest state. The time
    // is that at the end of the last edge.
    std::set<std::pair<double, Edges>> queue;
    std::set<Edges> settled;
    double least = kNoWay;
    for (const SEdgePosition& start : from) {
        // The first edge is looked up at the departure, and only the rest of it counts: from 50
        // percent on, a street of 200 s adds 100 s.
        const double whole = GetTime(start.edge, departure);
        if (whole < kNoWay) queue.insert({whole * (100 - start.percent) / 100, {start.edge}});
        // Both stops may lie on one edge, the second not before the first. Then there is a way
        // that leaves no edge, which the loop below would not find, as it looks for arrivals on
        // following edges only.
        for (const SEdgePosition& end : to)
            if (end.edge == start.edge && end.percent >= start.percent)
                least = std::min(least, whole * (end.percent - start.percent) / 100);
    }
    // Arrivals are noted when an edge is entered, not when it is taken from the queue. So the
    // search may end only once no waiting state is earlier than the best arrival.
    while (!queue.empty() && queue.begin()->first < least) {
        const auto [seconds, driven] = *queue.begin();
        queue.erase(queue.begin());
        // The same edges can be queued more than once with different times. The first to come out
        // is the earliest, and the rest are dropped.
        if (!settled.insert(driven).second) continue;
        const double time = departure + seconds * kSecond;
        for (const uint32_t next : leaving_[level_.GetEdgeJunctions(driven.back()).to]) {
            const double whole = GetTime(next, time);
            // Both the closure and the ban are judged at the moment the driver reaches the
            // junction. Drive does the same, so that the two agree on a route.
            if (whole == kNoWay || (AreBansOn(time) && IsBanned(driven, next))) continue;
            for (const SEdgePosition& end : to)
                if (end.edge == next) least = std::min(least, seconds + whole * end.percent / 100);
            // Keeps at most three edges: of {a, b, c}, a is dropped before the next one is added.
            // Together with the edge after it that makes four, the longest sequence IsBanned looks
            // at.
            Edges edges(driven.size() < 3 ? driven.begin() : driven.begin() + 1, driven.end());
            edges.push_back(next);
            queue.insert({seconds + whole, edges});
        }
    }
    return least;
}

// Goes over the parts in order, since the time at which each is entered follows from the seconds
// of those before it. An edge closed at that time makes the sum infinite.
double PlainDriver::Drive(const CResultPath& path, double departure) const {
    double seconds = 0;
    std::vector<uint32_t> driven;
    for (const SResultPathElement& part : path) {
        const double time = departure + seconds * kSecond;
        if (AreBansOn(time) && IsBanned(driven, part.edge)) return kNoWay;
        // The bounds of a part are percentages of its edge, so the first and last parts count with
        // their share. The time of the whole edge is taken as it is on entering, even if it
        // changes on the way.
        seconds += GetTime(part.edge, time) * (part.to - part.from) / 100;
        driven.push_back(part.edge);
    }
    return seconds;
}

// Holds the town of the running test. Putting in another one destroys the one before, so solvers
// and plain drivers are made anew after each emplace.
class TimedRoutes : public testing::Test {
protected:
    CResultPath Solve(CPathSolver& solver, uint32_t from, uint32_t to, double departure) {
        const SStopPosition stops[] = {PlaceOn(from, town_->GetLevel()), PlaceOn(to, town_->GetLevel())};
        return solver.Run(stops, host_, LeaveAt(departure));
    }
    // Goes from street 1 to street 4 of the nine-junction town. The cost in the last part is that
    // of the whole path; no path gives 0, which none of the expected costs equals.
    double GetCost(CPathSolver& solver, double hour) {
        const CResultPath path = Solve(solver, 1, 4, kDay + hour / 24);
        return path.empty() ? 0 : path.back().cost;
    }

    std::optional<OpenedTown> town_;
    CW32UICntxNull host_;
};

// The cheapest route drives the banned turn. It is allowed from 9:00 until 7:00 of the next day.
TEST_F(TimedRoutes, DriveTurnsWhileTheyAreAllowed) {
    const writer::NumberedNetwork nine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    const writer::NumberedNetwork upper = writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout);
    // The three bans are on parts of the same drive over edges 1, 12 and 14, so each blocks the
    // same cheapest route. They differ in length and in where they begin.
    for (const writer::Manoeuvre& turn : {writer::Manoeuvre{1, 12, 14}, {1, 12}, {12, 14}})
        for (const bool hasUpperLevel : {false, true}) {
            std::vector<writer::TimetableRow> rows;
            // Rows are written for both levels even if the town has one. A single manoeuvre gets
            // turn numbers 0 and 1, as MakeTimetables also counts two for each. The number 0 in a
            // row lifts the ban.
            for (const uint32_t level : {0u, 1u})
                for (const uint32_t number : {0u, 1u})
                    rows.push_back({number, At(9), At(7), 0, level});
            town_.emplace(hasUpperLevel ? std::vector{nine, upper} : std::vector{nine}, "city.rs",
                          std::vector<writer::Manoeuvre>{turn},
                          std::vector<Timetable>{{"TurnRestriction", "turn", rows}});
            CPathSolver solver(town_->GetNetwork(), kByTime);
            EXPECT_NEAR(GetCost(solver, 12), 133.05, 0.01);
            // Inside the gap from 7:00 to 9:00 the ban holds, and the route has to go another way
            // for 206.1 instead of 133.05.
            EXPECT_NEAR(GetCost(solver, 8), 206.1, 0.01) << turn.size();
            // Leaving at 9:00 or 7:00 brings the driver to the turn shortly after the change, so
            // these two must already give the new state. At 6:00 the row that began the day before
            // still holds.
            EXPECT_NEAR(GetCost(solver, 9), 133.05, 0.01);
            EXPECT_NEAR(GetCost(solver, 7), 206.1, 0.01);
            EXPECT_NEAR(GetCost(solver, 6), 133.05, 0.01);
        }
}

TEST_F(TimedRoutes, AvoidRoadsOnlyAtTheirTimes) {
    const writer::NumberedNetwork nine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
    // Street 7 is closed from 7 to 9.
    town_.emplace(std::vector{nine}, "city.rs", std::vector<writer::Manoeuvre>{},
                  std::vector<Timetable>{{"OneWay", "edge", {{7, At(7), At(9), 0}}}});
    // Where there is another way round, a road to avoid is left out just like a prohibited one, so
    // both kinds must give the same costs.
    for (const auto kind : {CRouterRestrictionI::Kind::prohibit, CRouterRestrictionI::Kind::avoid}) {
        SSearchSettings settings = kByTime;
        settings.restrictions[0].kind = kind;
        CPathSolver solver(town_->GetNetwork(), settings);
        EXPECT_NEAR(GetCost(solver, 8), 226.2, 0.1);
        EXPECT_NEAR(GetCost(solver, 12), 133.05, 0.01);
    }
}

// Street 1 is the quick way to street 3, and street 2 the slow one. Street 3 is closed until 9:00, or only
// open from then on.
//
//                .---2---.
//     0 ---0--- 1 ---1--- 2 ---3--- 3
TEST_F(TimedRoutes, ComeLaterWhereARoadIsStillClosed) {
    constexpr double kCell = 1.0 / 128;
    for (const bool isUsuallyOpen : {true, false}) {
        // Street 3 is closed in two ways: open as built and shut by a row with 0, or built as
        // one-way against the driver and opened by a row with 3. Both must lead to the same
        // routes.
        const writer::Network road{
            .junctions = {{10, 50}, {10 + kCell, 50}, {10 + 2 * kCell, 50}, {10 + 3 * kCell, 50}},
            .streets = {{.from = 0, .to = 1},
                        {.from = 1, .to = 2},
                        {.from = 1, .to = 2, .via = {{10 + 1.5 * kCell, 50 + kCell}}},
                        isUsuallyOpen ? writer::Street{.from = 2, .to = 3}
                                      : writer::Street{.from = 3, .to = 2, .isOneWay = true}}};
        // The second row runs from 9:00 over midnight to 7:00, so at 8:00 it leaves the street as
        // it was built.
        const writer::TimetableRow times = isUsuallyOpen ? writer::TimetableRow{3, At(7), At(9), 0}
                                                         : writer::TimetableRow{3, At(9), At(7), 3};
        town_.emplace(std::vector{writer::NumberNetwork(road, writer::kNineLayout)}, "city.rs",
                      std::vector<writer::Manoeuvre>{}, std::vector<Timetable>{{"OneWay", "edge", {times}}});
        CPathSolver solver(town_->GetNetwork(), kByTime);
        // Takes minutes after 8:00 and answers the streets driven; none when there is no way.
        const auto drive = [&](double minute) {
            std::vector<uint32_t> streets;
            for (const SResultPathElement& part : Solve(solver, 0, 3, kDay + (8 + minute / 60) / 24))
                streets.push_back(part.edge / 2);
            return streets;
        };
        // Leaving at 8:59:30, the quick way comes to street 3 after 9:00. From 8:58 it would be
        // too early, and the slow way is late enough. From 8:50 both come too early, and as
        // waiting is no choice there is no route. The lengths and speeds must keep the quick way
        // between 30 s and two minutes, and the slow one between two and ten.
        EXPECT_EQ(drive(59.5), (std::vector<uint32_t>{0, 1, 3}));
        EXPECT_EQ(drive(58), (std::vector<uint32_t>{0, 2, 3}));
        EXPECT_EQ(drive(50), std::vector<uint32_t>());
    }
}

/// A slow road. Who leaves at 8:00 comes to street 2 at 8:05, but the first guess is that the whole drive
/// takes two minutes.
//
//                           .---3---.
//     0 ---0--- 1 ---1--- 2 ---2--- 3 ---4--- 4
writer::NumberedNetwork MakeSlowRoad() {
    // At 50 degrees north a cell is about 560 m wide, which takes some 200 s at 10 km/h. From the
    // middle of street 0, half of it and street 1 add up to 300 s, the five minutes named above.
    constexpr double kCell = 1.0 / 128;
    writer::Network road;
    for (int column = 0; column < 5; ++column)
        road.junctions.push_back({10 + column * kCell, 50});
    road.streets = {{.from = 0, .to = 1},
                    {.from = 1, .to = 2},
                    {.from = 2, .to = 3},
                    {.from = 2, .to = 3, .via = {{10 + 2.5 * kCell, 50 + kCell}}},
                    {.from = 3, .to = 4}};
    // Set for all streets at once. The detour over street 3 is over three times as long as street
    // 2, so it takes about eleven minutes.
    for (writer::Street& street : road.streets)
        street.kmh = 10;
    return writer::NumberNetwork(road, writer::kNineLayout);
}

TEST_F(TimedRoutes, DependOnTheTimeWhenOneComesToARoad) {
    const struct {
        Timetable times;  ///< of street 2
        // The street that must be chosen between junctions 2 and 3 when leaving at 8:00.
        uint32_t streetAtEight;
        // The same for leaving at 7:30, when street 2 is reached at about 7:35, well before the
        // change.
        uint32_t streetBefore;
    } cases[]{
        {{"OneWay", "edge", {{2, At(8, 4), At(9), 0}}}, 3, 2},   // to be avoided from then on
        {{"Time", "edge", {{2, At(7), At(8, 4), 3600}}}, 2, 3},  // jammed until then
    };
    // By the first guess the driver would come to street 2 before 8:04, on the wrong side of the
    // change. Only a search that corrects its guess to 8:05 picks the right street.
    SSearchSettings settings = kByTime;
    settings.restrictions[0].kind = CRouterRestrictionI::Kind::avoid;
    for (const auto& [times, streetAtEight, streetBefore] : cases) {
        town_.emplace(std::vector{MakeSlowRoad()}, "city.rs", std::vector<writer::Manoeuvre>{},
                      std::vector{times});
        CPathSolver solver(town_->GetNetwork(), settings);
        for (const auto& [hour, street] : {std::pair{8.0, streetAtEight}, {7.5, streetBefore}}) {
            const CResultPath path = Solve(solver, 0, 4, kDay + hour / 24);
            // Streets 0, 1, one of the two parallel ones, and 4. The check comes first because
            // path[2] is read below.
            ASSERT_EQ(path.size(), 4u);
            EXPECT_EQ(path[2].edge / 2, street) << times.weight << " " << hour;
        }
    }
}

// From 8:03 on, one may not go on from street 3 to street 4. Who leaves at 8:00 gets there in time only over
// street 2, which is to be avoided, and not over street 1, which is slow.
//
//                .---1---.
//     0 ---0--- 1 <--2--- 2 ---3--- 3 ---4--- 4
TEST_F(TimedRoutes, UseRoadsToAvoidToComeInTime) {
    constexpr double kCell = 1.0 / 128;
    writer::Network road;
    for (int column = 0; column < 5; ++column)
        road.junctions.push_back({10 + column * kCell, 50});
    // Street 2 is one-way towards junction 1. Driving it from 1 to 2 goes against that, which is
    // to be avoided but possible under the kind set below.
    road.streets = {{.from = 0, .to = 1},
                    {.from = 1, .to = 2, .via = {{10 + 1.5 * kCell, 50 + kCell}}, .kmh = 10},
                    {.from = 2, .to = 1, .isOneWay = true},
                    {.from = 2, .to = 3},
                    {.from = 3, .to = 4}};
    // Edges 6 and 8 are streets 3 and 4 driven forwards. The rows lift the ban from 7:00 to 8:03
    // and leave it in force after that.
    town_.emplace(std::vector{writer::NumberNetwork(road, writer::kNineLayout)}, "city.rs",
                  std::vector<writer::Manoeuvre>{{6, 8}},
                  std::vector<Timetable>{
                      {"TurnRestriction", "turn", {{0, At(7), At(8, 3), 0}, {1, At(7), At(8, 3), 0}}}});
    SSearchSettings settings = kByTime;
    settings.restrictions[0].kind = CRouterRestrictionI::Kind::avoid;
    CPathSolver solver(town_->GetNetwork(), settings);
    // Street 1 takes about eleven minutes. From 7:30 that still ends before 8:03, so there is no
    // need for the road to avoid. From 8:00 it comes too late, and street 2 is the way left.
    for (const auto& [hour, street] : {std::pair{8.0, 2u}, {7.5, 1u}}) {
        const CResultPath path = Solve(solver, 0, 4, kDay + hour / 24);
        ASSERT_EQ(path.size(), 4u) << hour;
        EXPECT_EQ(path[1].edge / 2, street) << hour;
    }
}

// From 8:00 on, streets 1 and 3 are to be avoided. Street 7 leads around the first, but none around the
// second.
//
//                .---7---.
//     0 ---0--- 1 ---1--- 2 ---2--- 3 ---3--- 4 ---4--- 5 ---5--- 6 ---6--- 7
TEST_F(TimedRoutes, AvoidRoadsAlsoWhereAnotherCannotBeAvoided) {
    constexpr double kCell = 1.0 / 128;
    writer::Network road{.junctions = {{10, 50}}, .streets = {}};
    // Each round adds one junction and the street leading to it, so street n joins junctions n and
    // n + 1. The detour added after the loop becomes number 7.
    for (int street = 0; street < 7; ++street) {
        road.junctions.push_back({10 + (street + 1) * kCell, 50});
        road.streets.push_back({.from = street, .to = street + 1});
    }
    road.streets.push_back({.from = 1, .to = 2, .via = {{10 + 1.5 * kCell, 50 + kCell}}});
    town_.emplace(std::vector{writer::NumberNetwork(road, writer::kNineLayout)}, "city.rs",
                  std::vector<writer::Manoeuvre>{},
                  std::vector<Timetable>{{"OneWay", "edge", {{1, At(8), At(9), 0}, {3, At(8), At(9), 0}}}});
    SSearchSettings settings = kByTime;
    settings.restrictions[0].kind = CRouterRestrictionI::Kind::avoid;
    CPathSolver solver(town_->GetNetwork(), settings);
    // Having to use street 3 must not make the search give up on avoiding street 1 as well: at
    // 8:00 the route still takes street 7.
    for (const auto& [hour, street] : {std::pair{8.0, 7u}, {7.5, 1u}}) {
        const CResultPath path = Solve(solver, 0, 6, kDay + hour / 24);
        ASSERT_EQ(path.size(), 7u) << hour;
        EXPECT_EQ(path[1].edge / 2, street) << hour;
    }
}

// One may not drive on over streets 0, 1, 2 and 4 from 8:04 on. The driver has come over street 0 before.
TEST_F(TimedRoutes, ObeyBansOnTurnsThatBeganBeforeTheDeparture) {
    // Edges 0, 2, 4 and 8 are streets 0, 1, 2 and 4 driven forwards.
    town_.emplace(std::vector{MakeSlowRoad()}, "city.rs", std::vector<writer::Manoeuvre>{{0, 2, 4, 8}},
                  std::vector<Timetable>{
                      {"TurnRestriction", "turn", {{0, At(7), At(8, 4), 0}, {1, At(7), At(8, 4), 0}}}});
    SSearchSettings settings = kByTime;
    // Without turning round, street 3 is the way left to reach street 4 without completing the
    // manoeuvre.
    settings.uTurns = UTurns::never;
    CPathSolver solver(town_->GetNetwork(), settings);
    for (const auto& [hour, street] : {std::pair{8.0, 3u}, {7.5, 2u}}) {
        SStopPosition stops[] = {PlaceOn(1, town_->GetLevel()), PlaceOn(4, town_->GetLevel())};
        // Only the forward edge of street 1, as the manoeuvre needs it. Half of it and street 2
        // take about 300 s, so who leaves at 8:00 is at street 4 at 8:05, a minute after the ban
        // sets in.
        stops[0].places = {{2, 50}};
        // The path itself begins on edge 2. Without the edge before, its sequence would be one
        // short of the four, and the ban would not be noticed.
        stops[0].drivenBefore = {0};
        const CResultPath path = solver.Run(stops, host_, LeaveAt(kDay + hour / 24));
        ASSERT_EQ(path.size(), 3u) << hour;
        EXPECT_EQ(path[1].edge / 2, street) << hour;
    }
}

// The driver comes to junction 2 on street 2 and has to go back. From 8:00, street 3 takes 10 s longer than
// street 2, but turning round takes 15.
TEST_F(TimedRoutes, CountTurns) {
    town_.emplace(std::vector{MakeSlowRoad()}, "city.rs", std::vector<writer::Manoeuvre>{},
                  std::vector<Timetable>{{"Time", "edge", {{2, At(8), At(9), 590}, {3, At(8), At(9), 600}}}});
    CPathSolver solver(town_->GetNetwork(), kByTime);
    for (const auto& [hour, street] : {std::pair{8.0, 3u}, {7.5, 2u}}) {
        SStopPosition stops[] = {PlaceOn(2, town_->GetLevel()), PlaceOn(4, town_->GetLevel())};
        // Edge 5 is street 2 driven from junction 3 to junction 2, so going back over street 2 is
        // a turn round and street 3 is not.
        stops[0].places = {{5, 50}};
        const CResultPath path = solver.Run(stops, host_, LeaveAt(kDay + hour / 24));
        // From 8:00, street 2 costs 590 + 15 = 605 s and street 3 costs 600, so street 3 wins only
        // if the turn is counted. At 7:30 street 2 takes about 200 s, and the 15 s do not matter.
        ASSERT_EQ(path.size(), 3u) << hour;
        EXPECT_EQ(path[1].edge / 2, street) << hour;
    }
}

/// Around midnight, streets have other travel times or are closed until morning, when manoeuvres are allowed
/// again.
std::vector<Timetable> MakeTimetables(const writer::NumberedNetwork& town, size_t manoeuvres,
                                      std::mt19937& random) {
    std::vector<Timetable> tables{
        {"Time", "edge", {}}, {"OneWay", "edge", {}}, {"TurnRestriction", "turn", {}}};
    // Takes minutes after 23:00 and wraps at midnight: 70 becomes 0:10, and 240 becomes 3:00.
    const auto makeTime = [](uint32_t minute) { return At((23 + minute / 60) % 24, minute % 60); };
    for (uint32_t street = 0; street < town.edges.size(); ++street) {
        // Changes begin between 23:30 and 0:19. About one street in ten is closed until 3:00, four
        // in ten take another time of 1 to 300 s for 1 to 20 minutes, and the others stay as they
        // are.
        const uint32_t start = 30 + random() % 50;
        const uint32_t kind = random() % 10;
        const uint32_t end = kind == 0 ? 240 : start + 1 + random() % 20;
        // The draws above are made for these streets too. Moving this line up would change the
        // random numbers of all that follows, and with them the towns and pairs.
        if (kind >= 5) continue;
        const int32_t number = kind == 0 ? 0 : static_cast<int32_t>(1 + random() % 300);
        // The same row goes to both levels, so that the upper one knows of the change. Index 1 is
        // the table of closures, index 0 that of times.
        for (const uint32_t level : {0u, 1u})
            tables[kind == 0].rows.push_back({street, makeTime(start), makeTime(end), number, level});
    }
    // There are two turn numbers for each manoeuvre. The rows give the hours at which it is
    // allowed, the opposite of AreBansOn.
    for (uint32_t turn = 0; turn < 2 * manoeuvres; ++turn)
        for (const uint32_t level : {0u, 1u})
            tables[2].rows.push_back({turn, At(3), At(23, 50), 0, level});
    return tables;
}

// The wave from the arrival has to guess the time. So a route may be a little slower than the quickest one.
TEST_F(TimedRoutes, AreOpenAndHardlySlowerThanThoseOfAPlainSearch) {
    for (const bool hasUpperLevel : {false, true}) {
        int found = 0;
        int quickest = 0;
        int climbs = 0;
        double share = 0;
        double worst = 1;
        for (uint32_t seed = 1; seed <= (hasUpperLevel ? 4u : 20u); ++seed) {
            std::mt19937 random(seed);
            const int size = hasUpperLevel ? 30 : 8;
            const writer::NumberedNetwork town = writer::NumberNetwork(writer::MakeGrid(size, size, seed));
            const std::vector<writer::Manoeuvre> banned =
                MakeManoeuvres(town, town.edges.size() / 2, 2, random);
            // With an upper level, the same town is used twice, so the rows made for level 0 fit
            // level 1 as well.
            town_.emplace(std::vector<writer::NumberedNetwork>(hasUpperLevel ? 2 : 1, town), "city.rs",
                          banned, MakeTimetables(town, banned.size(), random));
            SSearchSettings settings = kByTime;
            // The plain driver counts travel times only, so the solver must not add costs for
            // turns, or the two could not be compared.
            settings.turnCosts = {};
            // With limits this low the search goes up even in a small grid, which the count of
            // climbs below confirms.
            settings.levels = {{.areaMin = 1, .exitsMin = 1, .areaMax = 1}};
            CPathSolver solver(town_->GetNetwork(), settings);
            const PlainDriver plain(town_->GetLevel(), banned);
            for (int pair = 0; pair < (hasUpperLevel ? 15 : 40); ++pair) {
                SCOPED_TRACE("seed " + std::to_string(seed) + ", pair " + std::to_string(pair));
                const auto from = static_cast<uint32_t>(random() % town.edges.size());
                const auto to = static_cast<uint32_t>(random() % town.edges.size());
                // From 23:35 to 0:14, so that drives meet the changes of times, the start of the
                // bans and midnight itself.
                const double departure = kDay + (23 * 60 + 35 + random() % 40) / 1440.0;
                const CResultPath path = Solve(solver, from, to, departure);
                const double least = plain.FindLeastTime(PlaceOn(from, town_->GetLevel()).places,
                                                         PlaceOn(to, town_->GetLevel()).places, departure);
                // The solver may be slower than the plain search, but must find a way exactly when
                // that does.
                EXPECT_EQ(path.empty(), least == kNoWay);
                if (path.empty()) continue;
                // The path may have parts on the upper level, while the plain driver looks up
                // edges of one level. So it is brought down first.
                const double driven = plain.Drive(town_->Descend(path), departure);
                EXPECT_LT(driven, kNoWay);
                EXPECT_NEAR(path.back().cost, driven, 0.1) << "costs are those of the clock";
                climbs += std::ranges::find(path, 1u, &SResultPathElement::level) != path.end();
                ++found;
                // A hundredth of a second allows for rounding. When both stops are the same place
                // the least time is 0, and the share counts as 1 rather than being divided by it.
                quickest += driven < least + 0.01;
                share += least > 0 ? driven / least : 1;
                if (least > 0) worst = std::max(worst, driven / least);
            }
        }
        // Guards against passing on too few routes: over 500 of 800 pairs must be found, or over
        // 40 of 60 with the upper level.
        EXPECT_GT(found, hasUpperLevel ? 40 : 500);
        EXPECT_EQ(climbs > 5, hasUpperLevel);
        // The limits are looser with an upper level: 70 percent of the routes must be quickest
        // instead of 95, and the mean may be 2 percent above the least instead of 0.5.
        EXPECT_GT(quickest, found * (hasUpperLevel ? 0.7 : 0.95));
        EXPECT_LT(share / found, hasUpperLevel ? 1.02 : 1.005);
        EXPECT_LT(worst, 2);
    }
}

// Where nothing else leads on, the waves go over their edges once more, and may then be on other bans.
TEST_F(TimedRoutes, ObeyBansWhereOnlyRoadsToAvoidLeadOn) {
    int found = 0;
    for (uint32_t seed = 1; seed <= 30; ++seed) {
        std::mt19937 random(seed);
        writer::Network grid = writer::MakeGrid(5, 5, seed);
        // About half of the streets become one-way. As those are merely to be avoided against
        // their direction, many routes have to use them.
        for (writer::Street& street : grid.streets)
            street.isOneWay = random() % 2 == 0;
        const writer::NumberedNetwork town = writer::NumberNetwork(grid);
        const std::vector<writer::Manoeuvre> banned = MakeManoeuvres(town, town.edges.size(), 2, random);
        town_.emplace(std::vector{town}, "city.rs", banned, MakeTimetables(town, banned.size(), random));
        for (uint32_t street = 0; street < town.edges.size(); street += 4)
            town_->GetNetwork().GetBarriers().AddBarrier(street, 50, street);
        SSearchSettings settings = kByTime;
        settings.restrictions[0].kind = CRouterRestrictionI::Kind::avoid;
        CPathSolver solver(town_->GetNetwork(), settings);
        const PlainDriver plain(town_->GetLevel(), banned);
        for (int pair = 0; pair < 40; ++pair) {
            std::vector<uint32_t> driven;
            // The departure is at 1:00, when the bans are on, and drives in so small a grid end
            // before 3:00. So IsBanned is asked without looking at the time.
            for (const SResultPathElement& part :
                 Solve(solver, static_cast<uint32_t>(random() % town.edges.size()),
                       static_cast<uint32_t>(random() % town.edges.size()), kDay + 1.0 / 24)) {
                EXPECT_FALSE(plain.IsBanned(driven, part.edge)) << "seed " << seed << ", pair " << pair;
                driven.push_back(part.edge);
            }
            // Counts paths of three edges or more, so that the test cannot pass on trivial ones.
            found += driven.size() > 2;
        }
    }
    EXPECT_GT(found, 300);
}

// The level above knows of jams in the second town only. When there are none, a route by the clock is no
// dearer than without.
TEST_F(TimedRoutes, GoUpToLevelsThatKnowWhatHoldsThen) {
    const writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(40, 40, 1));
    const writer::NumberedNetwork roads = writer::NumberNetwork(writer::MakeUpperLevel(streets.network));
    for (const bool isKnownAbove : {false, true}) {
        // Seeded anew in each round, so both have the same jams and pairs and differ only in what
        // the level above knows.
        std::mt19937 random(1);
        std::vector<writer::TimetableRow> rows;
        for (uint32_t street = 0; street < streets.edges.size(); ++street)
            if (random() % 10 == 0) rows.push_back({street, At(8), At(12), 300});
        // A single row on level 1 is enough for that level to count as knowing of travel times by
        // the clock.
        if (isKnownAbove) rows.push_back({0, At(8), At(12), 300, 1});
        town_.emplace(std::vector{streets, roads}, "city.rs", std::vector<writer::Manoeuvre>{},
                      std::vector<Timetable>{{"Time", "edge", rows}});
        SSearchSettings settings = kByTime;
        settings.levels = {{.areaMin = 50, .exitsMin = 1, .areaMax = 1000}};
        CPathSolver solver(town_->GetNetwork(), settings);
        int climbs = 0;
        for (int pair = 0; pair < 200; ++pair) {
            const auto from = static_cast<uint32_t>(random() % streets.edges.size());
            const auto to = static_cast<uint32_t>(random() % streets.edges.size());
            const CResultPath path = Solve(solver, from, to, kDay + 9.0 / 24);
            EXPECT_FALSE(path.empty()) << from << " to " << to;
            climbs += std::ranges::find(path, 1u, &SResultPathElement::level) != path.end();
            const SStopPosition stops[] = {PlaceOn(from, town_->GetLevel()), PlaceOn(to, town_->GetLevel())};
            // Without a clock the usual times hold. At 14:00 the jams are over, so the route by
            // the clock may cost at most a thousandth more.
            const CResultPath usual = solver.Run(stops, host_);
            const CResultPath afternoon = Solve(solver, from, to, kDay + 14.0 / 24);
            ASSERT_FALSE(usual.empty() || afternoon.empty()) << from << " to " << to;
            EXPECT_LE(afternoon.back().cost, 1.001F * usual.back().cost) << from << " to " << to;
        }
        // At 9:00 no route may go up while the level above has no jams of its own, since its times
        // would be wrong; once it has, some must.
        EXPECT_EQ(climbs > 0, isKnownAbove);
    }
}

/// Two towns far from each other. A highway joins them, and a lane beside it that only the lowest level has.
/// The other highway goes a long way round.
writer::Network MakeTwoTowns() {
    constexpr int kSize = 30;
    constexpr double kDegreesApart = 5;
    writer::Network towns = writer::MakeGrid(kSize, kSize, 1);
    // A copy, because the loops below append to the junctions and streets they would otherwise be
    // going over.
    const writer::Network west = towns;
    const auto count = static_cast<int>(west.junctions.size());
    for (const auto [lon, lat] : west.junctions)
        towns.junctions.push_back({lon + kDegreesApart, lat});
    for (writer::Street street : west.streets) {
        // The eastern junctions follow the western ones, so each has the number of its twin plus
        // count.
        street.from += count;
        street.to += count;
        for (writer::LonLat& point : street.via)
            point.lon += kDegreesApart;
        towns.streets.push_back(std::move(street));
    }
    // Must come before the joining roads are added, while the last street is still one of the
    // eastern town.
    towns.streets.back().name = "Arrival";
    // Each road goes from the same western junction to the first eastern one, by a point halfway
    // at the given latitude. That latitude decides how long it is.
    const auto join = [&](const char* name, double lat, double kmh, writer::RoadClass roadClass) {
        towns.streets.push_back({.from = kSize - 1,
                                 .to = count,
                                 .via = {{10 + kDegreesApart / 2, lat}},
                                 .name = name,
                                 .kmh = kmh,
                                 .roadClass = roadClass});
    };
    // Straight across is about 360 km: 3.6 hours on the highway and 4.5 on the lane. The bypass
    // dips three degrees south and takes over seven, so the lane is the best choice when the
    // highway is closed.
    join("Highway", 50, 100, writer::RoadClass::highway);
    join("Lane", 49.99, 80, writer::RoadClass::street);
    join("Bypass", 47, 100, writer::RoadClass::highway);
    return towns;
}

TEST_F(TimedRoutes, LeadRoundClosedHighwaysBySmallRoads) {
    const writer::NumberedNetwork towns = writer::NumberNetwork(MakeTwoTowns());
    const writer::NumberedNetwork roads = writer::NumberNetwork(writer::MakeUpperLevel(towns.network));
    // Streets are numbered separately on each level, so the same name is looked up in each. The
    // name must exist there.
    const auto find = [](const writer::NumberedNetwork& level, std::string_view name) {
        const std::vector<writer::Street>& streets = level.network.streets;
        return static_cast<uint32_t>(std::ranges::find(streets, name, &writer::Street::name) -
                                     streets.begin());
    };
    const uint32_t highway = find(towns, "Highway");
    const std::vector<writer::TimetableRow> morning{{highway, At(8), At(12), 0},
                                                    {find(roads, "Highway"), At(8), At(12), 0, 1}};
    town_.emplace(std::vector{towns, roads}, "city.rs", std::vector<writer::Manoeuvre>{},
                  std::vector<Timetable>{{"OneWay", "edge", morning}});
    const SStopPosition stops[] = {PlaceOn(0, town_->GetLevel()),
                                   PlaceOn(find(towns, "Arrival"), town_->GetLevel())};
    // Each case closes the highway by a barrier, by the hour, or not at all, and names a road that
    // the route must use.
    const struct {
        bool hasBarrier;
        std::optional<double> hour;
        CRouterRestrictionI::Kind kind;
        std::string way;
    } cases[]{{false, {}, CRouterRestrictionI::Kind::prohibit, "Highway"},
              {true, {}, CRouterRestrictionI::Kind::prohibit, "Lane"},
              {false, 13, CRouterRestrictionI::Kind::prohibit, "Highway"},
              {false, 9, CRouterRestrictionI::Kind::prohibit, "Lane"},
              {false, 9, CRouterRestrictionI::Kind::avoid, "Lane"}};
    for (const auto& [hasBarrier, hour, kind, way] : cases) {
        SSearchSettings settings = kByTime;
        settings.restrictions[0].kind = kind;
        settings.levels = {{.areaMax = 1000}};  // the usual search leaves these small towns
        // Set for this case alone and removed after the search, so the later cases find the
        // highway without it.
        if (hasBarrier) town_->GetNetwork().GetBarriers().AddBarrier(highway, 50, 1);
        const CResultPath path = CPathSolver(town_->GetNetwork(), settings)
                                     .Run(stops, host_, hour ? LeaveAt(kDay + *hour / 24) : MakeLegClock());
        town_->GetNetwork().GetBarriers().RemoveAllBarriers();
        const bool drivesIt = std::ranges::any_of(path, [&, &name = way](const SResultPathElement& part) {
            // The number of an edge counts on its own level, so the name has to come from the
            // network of that level.
            return (part.level == 0 ? towns : roads).network.streets[part.edge / 2].name == name;
        });
        EXPECT_TRUE(drivesIt) << way << (hasBarrier ? ", barrier" : "") << ", hour " << hour.value_or(0);
    }
}

// Searches that look for ways up read more of the banned turns than others. They look for them whether or not
// somebody has found out before that the level above does not know of the jams.
TEST_F(TimedRoutes, ArriveAmongDamagedBansWhereverOthersDo) {
    const writer::NumberedNetwork streets = writer::NumberNetwork(writer::MakeGrid(9, 9, 1));
    const writer::NumberedNetwork roads = writer::NumberNetwork(writer::MakeUpperLevel(streets.network));
    const auto count = static_cast<uint32_t>(streets.edges.size());
    // All streets are jammed on level 0 and none on level 1, so the level above does not know of
    // the jams.
    std::vector<writer::TimetableRow> jams;
    for (uint32_t street = 0; street < count; ++street)
        jams.push_back({street, At(8), At(12), 300});
    std::mt19937 random(1);
    town_.emplace(std::vector{streets, roads}, "city.rs", MakeManoeuvres(streets, 3, 2, random),
                  std::vector<Timetable>{{"Time", "edge", jams}});
    const SStopPosition stops[] = {PlaceOn(1, town_->GetLevel()), PlaceOn(count - 2, town_->GetLevel())};
    SSearchSettings settings = kByTime;
    settings.levels = {{.areaMax = 1}};  // or nobody would look for ways up in this small town
    // A search that fails leaves the path empty, which counts as not arriving. Each call makes a
    // new solver.
    const auto arrives = [&](const MakeLegClock& clock) {
        CResultPath path;
        TryRun([&] { path = CPathSolver(town_->GetNetwork(), settings).Run(stops, host_, clock); });
        return !path.empty();
    };
    const std::string turns = town_->GetFolder().Read("net0.tur");
    int arrivals = 0;
    // Damages one byte at a time, always starting from the unharmed copy, so that faults do not
    // add up.
    for (size_t place = 0; place < turns.size(); place += 10) {
        std::string damaged = turns;
        damaged[place] ^= '\xFF';
        town_->GetFolder().Write("net0.tur", damaged);
        // Otherwise the searches could go on with turns read before the file was changed.
        town_->GetNetwork().ReleaseCaches();
        // A search without a clock sets what to expect. The searches by the clock must then fail
        // or arrive at the same bytes.
        const bool isExpected = arrives({});
        EXPECT_EQ(arrives(LeaveAt(kDay + 9.0 / 24)), isExpected) << place;
        // Asks the question on purpose between the two searches, so that the second runs after the
        // answer has been found out.
        EXPECT_FALSE(CSearchLevel(town_->GetLevel(), kByTime).MayGoUp(true));
        EXPECT_EQ(arrives(LeaveAt(kDay + 9.0 / 24)), isExpected) << place << ", asked before";
        arrivals += isExpected;
    }
    // If every damaged file stopped the searches, they would agree without showing anything.
    EXPECT_GT(arrivals, 10);
}

}  // namespace
