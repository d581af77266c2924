/*
 * Checks how a stop is moved straight ahead by some miles before a route goes on from it.
 * PlaceStop first turns the stop and the one after it into edge positions, then AdvanceStop
 * returns one walk for each direction in which the stop may be left. A walk holds the edges driven
 * with their running cost, the seconds used and whether it met the next stop. Small towns of short
 * streets make forks, loops, closed roads and barriers. An edge number divided by two gives its
 * street.
 */
#include "routing/places/straight_walk.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "routing/places/stop_placement.h"
#include "routing/places/street_town.h"

namespace {

constexpr double kStep = 1.0 / 128;

/// Street 0 leads east to a junction, where streets 1 and 2 go on at some angles to it.
writer::Network DrawFork(double first, double second) {
    // Angles are clockwise from east, so a positive one bears right. They are drawn in degrees of
    // longitude and latitude, and at 50 north a degree of longitude is only about 0.64 as long, so
    // the true bend is sharper: 12 becomes about 18.
    const auto end = [](double angle) {
        return writer::LonLat{10 + kStep + kStep * std::cos(angle * kRadiansPerDegree),
                              50 - kStep * std::sin(angle * kRadiansPerDegree)};
    };
    return {.junctions = {{10, 50}, {10 + kStep, 50}, end(first), end(second)},
            .streets = {{0, 1}, {1, 2}, {1, 3}}};
}
StreetTown Fork(double first, double second, bool isFirstClosed = false) {
    writer::Network town = DrawFork(first, second);
    // Street 1 keeps its place but now leads towards the fork, so driving on into it goes against
    // the one-way rule.
    if (isFirstClosed) town.streets[1] = {.from = 2, .to = 1, .isOneWay = true};
    return StreetTown(writer::NumberNetwork(std::move(town), writer::kNineLayout));
}

CRtStop StopAt(uint32_t record, float percent, double milesStraightAhead = 0) {
    return {.flag = CRtFlag{.record = record, .percent = percent}, .milesStraightAhead = milesStraightAhead};
}

// Places both stops and advances the first. The default rules respect one-way streets and banned
// turns, while an empty list lets the walk go anywhere. A stop that cannot be placed throws from
// value().
std::vector<SStraightWalk> Walk(StreetTown& town, const CRtStop& stop, const CRtStop& next,
                                const std::vector<CRouterRestrictionI>& restrictions = {
                                    {u"OneWay"}, {u"TurnRestriction"}}) {
    const CWeightEvaluator costs(town.Level(), {.impedance = u"Length", .restrictions = restrictions});
    return AdvanceStop(PlaceStop(stop, town.Map()).value(), stop.milesStraightAhead,
                       PlaceStop(next, town.Map()).value(), {.costs = costs}, town.Map());
}

// A street is followed only if it is clearly straighter than the other: 5 degrees against 40 is
// enough, 5 against 12 is not, on whichever side they lie. A closed street does not compete, so
// with street 1 shut the walk takes street 2 at 12. The last case expects even a bend of 80 to be
// followed when the other street leads back at 95.
TEST(StraightWalk, GoesOnWhereOneRoadLeadsClearlyStraightOn) {
    const struct {
        double first, second;
        bool isFirstClosed;
        std::optional<uint32_t> next;
    } cases[] = {
        {5, 40, false, 1}, {5, 12, false, std::nullopt}, {12, 5, false, std::nullopt},
        {40, 5, false, 2}, {-5, 40, false, 1},           {-5, 12, false, std::nullopt},
        {5, 12, true, 2},  {-80, 95, false, 1},
    };
    for (const auto& [first, second, isFirstClosed, next] : cases) {
        StreetTown town = Fork(first, second, isFirstClosed);
        const double length = town.Map().GetLength(0);
        // The next stop is at the west end of street 0, behind the walk to the east, so it cannot
        // cut that walk short.
        const std::vector<SStraightWalk> walks = Walk(town, StopAt(0, 50, length), StopAt(0, 0));
        ASSERT_EQ(walks.size(), 2u);
        const CResultPath& path = walks[0].path;
        ASSERT_EQ(path.size(), next ? 2u : 1u) << first << " " << second;
        EXPECT_EQ(path[0].edge, 0u);
        EXPECT_EQ(path[0].from, 50);
        EXPECT_EQ(path[0].to, 100);
        if (!next) continue;
        EXPECT_EQ(path[1].edge / 2, *next) << first << " " << second;
        // Cost adds up along the path. Half of street 0 and the rest on the next street make one
        // full length, whatever the angle.
        EXPECT_NEAR(path[1].cost, length, 1e-6);
    }
}

// Street 1 has no length.
//
//     0 --0-- 1 = 2 --2-- 3
//                 |
//                 3
//                 |
//                 4
TEST(StraightWalk, GoesOnOverStreetsWithoutLength) {
    // Junctions 1 and 2 share one point, so street 1 has no direction of its own. The heading from
    // street 0 has to be carried across it, or the walk could not tell street 2, straight ahead,
    // from street 3, which turns south.
    StreetTown town(writer::NumberNetwork(
        {.junctions =
             {{10, 50}, {10 + kStep, 50}, {10 + kStep, 50}, {10 + 2 * kStep, 50}, {10 + kStep, 50 - kStep}},
         .streets = {{0, 1}, {1, 2}, {2, 3}, {2, 4}}},
        writer::kNineLayout));
    const double length = town.Map().GetLength(0);
    const auto walk = [&](const CRtStop& stop) {
        std::vector<uint32_t> driven;
        const SStraightWalk along = Walk(town, stop, StopAt(3, 100)).at(0);
        for (const SResultPathElement& element : along.path)
            driven.push_back(element.edge);
        return driven;
    };
    EXPECT_EQ(walk(StopAt(0, 50, length)), (std::vector<uint32_t>{0, 2, 4}));
    CRtStop onStreet = StopAt(1, 50, length);
    // Keeping the right side leaves only edge 2, so there is just one walk to look at.
    onStreet.flag->side = StreetSide::right;
    onStreet.keepsSide = true;
    EXPECT_EQ(walk(onStreet), (std::vector<uint32_t>{2})) << "nobody knows where it leads";
    EXPECT_EQ(walk(StopAt(3, 50, length)), (std::vector<uint32_t>{6}));
}

// Streets 1 to 4 are a roundabout.
//
//                4 <-3- 3
//                |      ^
//                4      2
//                v      |
//     0 --0-- >  1 -1-> 2
TEST(StraightWalk, DoesNotGoRoundAndRound) {
    StreetTown town(writer::NumberNetwork({.junctions = {{10, 50},
                                                         {10 + kStep, 50},
                                                         {10 + 2 * kStep, 50},
                                                         {10 + 2 * kStep, 50 + kStep},
                                                         {10 + kStep, 50 + kStep}},
                                           .streets = {{.from = 0, .to = 1, .isOneWay = true},
                                                       {.from = 1, .to = 2, .isOneWay = true},
                                                       {.from = 2, .to = 3, .isOneWay = true},
                                                       {.from = 3, .to = 4, .isOneWay = true},
                                                       {.from = 4, .to = 1, .isOneWay = true}}},
                                          writer::kNineLayout));
    const auto walk = [&](uint32_t street, double miles) {
        const SStraightWalk along = Walk(town, StopAt(street, 50, miles), StopAt(0, 0)).at(0);
        std::vector<uint32_t> driven;
        for (const SResultPathElement& element : along.path)
            driven.push_back(element.edge / 2);
        return driven;
    };
    // Edges 1 and 2 belong to streets 0 and 1, both horizontal. Their sum covers the second half
    // of street 2 and all of street 3 and ends a little way into street 4, before the ring closes.
    const double once = town.Map().GetLength(1) + town.Map().GetLength(2);
    EXPECT_EQ(walk(2, once), (std::vector<uint32_t>{2, 3, 4}));
    // With more miles than the ring has, the walk is cut back to the first street it would drive
    // twice. From street 2 that is street 2 itself; from street 0 the way would be 0, 1, 2, 3, 4,
    // 1, so it ends with street 1.
    EXPECT_EQ(walk(2, 100), (std::vector<uint32_t>{2}));
    EXPECT_EQ(walk(0, 100), (std::vector<uint32_t>{0, 1}));
}

TEST(StraightWalk, CountsWhatItDrives) {
    StreetTown town = Fork(0, 60);
    const double length = town.Map().GetLength(0);
    const CWeightEvaluator costs(town.Level(), {.impedance = u"Length", .timeWeight = u"Time"});
    std::vector<float> asked;
    // Notes each elapsed time it is asked about, and answers in days, hence the division by the
    // 86400 seconds of a day.
    const auto clock = [&](float seconds) {
        asked.push_back(seconds);
        return 40000.5 + seconds / 86400;
    };
    const SStopPosition start = PlaceStop(StopAt(0, 75), town.Map()).value();
    const SStopPosition next = PlaceStop(StopAt(2, 50), town.Map()).value();
    const SStraightWalk walk = AdvanceStop(start, length / 2, next, {costs, clock}, town.Map()).at(0);
    const CResultPath& path = walk.path;
    ASSERT_EQ(path.size(), 2u);
    // The walk is half a street long: a quarter from 75 to 100 on street 0, then a quarter on
    // street 1, which ends at 25.
    EXPECT_NEAR(path[1].to, 25, 0.01);
    EXPECT_NEAR(path[0].cost, length / 4, 1e-5);
    EXPECT_NEAR(path[1].cost, length / 2, 1e-5);
    // A quarter of the time for street 0. Street 1 is just as long and as fast, so the whole walk
    // takes twice this.
    const double seconds =
        town.Level().GetEdgeValue(0, town.Level().GetWeights().FindWeight(u"Time").value()) / 4;
    ASSERT_EQ(asked.size(), 3u);  // the last time for the walk in the other direction
    EXPECT_EQ(asked[0], 0);
    EXPECT_NEAR(asked[1], seconds, 0.01);
    EXPECT_NEAR(walk.seconds, 2 * seconds, 0.02);
}

TEST(StraightWalk, GoesNoFartherThanOneMay) {
    const std::vector<CRouterRestrictionI> rules{{u"OneWay"}, {u"TurnRestriction"}};
    const std::vector<CRouterRestrictionI> noTrucks{{u"Slow"}};
    const struct {
        const char* what;
        std::vector<CRouterRestrictionI> rules;
        std::optional<SEdgePosition> barrier;  ///< on a street
        std::vector<uint32_t> streets;
    } cases[] = {
        {"an open road", {}, {}, {0, 1, 3}},
        {"a barrier ahead", {}, {{1, 50}}, {0}},
        {"a barrier farther on", {}, {{3, 50}}, {0, 1, 3}},
        {"a barrier where the walk is over", {}, {{3, 30}}, {0, 1}},
        {"a barrier behind", {}, {{0, 40}}, {0, 1, 3}},
        {"a barrier on the first street", {}, {{0, 60}}, {}},
        {"a road that is closed to some", noTrucks, {}, {0, 1}},
        {"a banned manoeuvre", rules, {}, {0, 1}},
    };
    // 0 -- 0 -- 1 -- 1 -- 2 -- 3 -- 3, with a side street at junction 1
    writer::Network road = DrawFork(0, 60);
    road.junctions.push_back({10 + 3 * kStep, 50});
    road.streets.push_back({.from = 2, .to = 4, .kmh = 30});
    constexpr char kSlow[] = R"(<tgx:FieldDef name="Slow" type="Boolean" usagetype="restriction"
        value="True WHERE streets.SPEED = '30'"/>)";
    for (const auto& [what, restrictions, barrier, streets] : cases) {
        // The last argument bans driving edges 0, 2 and 6 in a row, which is streets 0, 1 and 3.
        // It counts only for the case that applies the turn rule, just as the low speed of street
        // 3 counts only under Slow.
        StreetTown town(writer::NumberNetwork(road, writer::kNineLayout), kSlow, {{0, 2, 6}});
        if (barrier)
            for (const bool isAlong : {true, false})
                town.Level().GetBarriers().Add(2 * barrier->edge + (isAlong ? 0 : 1),
                                               isAlong ? barrier->percent : 100 - barrier->percent, 1);
        // Starting at 50 percent, 1.9 lengths use half of street 0, all of street 1 and 40 percent
        // of street 3. A barrier at 50 there is out of reach, while one at 30 keeps the walk off
        // street 3 altogether.
        const std::vector<SStraightWalk> walks =
            Walk(town, StopAt(0, 50, 1.9 * town.Map().GetLength(0)), StopAt(2, 50), restrictions);
        std::vector<uint32_t> driven;
        // If the way east is blocked on the first street, that walk is missing and the first one
        // left leads west on edge 1. It must not be counted.
        if (!walks.empty() && walks[0].path[0].edge == 0)
            for (const SResultPathElement& element : walks[0].path)
                driven.push_back(element.edge / 2);
        EXPECT_EQ(driven, streets) << what;
    }

    // Bans the turn from street 0 into street 1, so under the rules the walk has to end at the
    // junction.
    road.bans = {{0, 1}};
    StreetTown town(writer::NumberNetwork(road, writer::kNineLayout));
    const CRtStop start = StopAt(0, 50, town.Map().GetLength(0));
    EXPECT_EQ(Walk(town, start, StopAt(2, 50)).at(0).path.size(), 1u) << "a banned turn";
    EXPECT_EQ(Walk(town, start, StopAt(2, 50), {}).at(0).path.size(), 2u) << "a turn that anybody may take";
}

TEST(StraightWalk, EndsAtTheNextStop) {
    StreetTown town = Fork(0, 60);
    // The miles run out at 50 percent of street 1, yet a stop at 90 on that street still counts as
    // reached and the walk is extended to it. A stop that keeps its side lies here on edge 3,
    // which leads west, so the walk east on edge 2 passes it.
    const struct {
        const char* what;
        CRtStop next;
        bool keepsSide;
        std::optional<SEdgePosition> end;  ///< of the walk to the east
    } cases[] = {
        {"ahead on the same street", StopAt(0, 60), false, {{0, 60}}},
        {"behind", StopAt(0, 40), false, std::nullopt},
        {"on the next street", StopAt(1, 30), false, {{2, 30}}},
        {"ahead on the last street", StopAt(1, 90), false, {{2, 90}}},
        {"round the corner", StopAt(2, 30), false, std::nullopt},
        {"on the other side", StopAt(1, 30), true, std::nullopt},
    };
    for (const auto& [what, place, keepsSide, end] : cases) {
        CRtStop next = place;
        next.keepsSide = keepsSide;
        const SStraightWalk walk = Walk(town, StopAt(0, 50, town.Map().GetLength(0)), next).at(0);
        const SEdgePosition last{walk.path.back().edge, walk.path.back().to};
        EXPECT_EQ(walk.hasReachedNext ? std::optional(last) : std::nullopt, end) << what;
    }
}

TEST(StraightWalk, StartsInTheDirectionsInWhichAStopMayBeLeft) {
    StreetTown town = Fork(0, 60, true);
    const struct {
        const char* what;
        uint32_t record;
        float percent;
        bool keepsSide;
        size_t walks;
        size_t walksWithoutRules;
    } cases[] = {
        {"a street for both directions", 0, 50, false, 2, 2},
        {"a one-way street", 1, 50, false, 1, 2},
        {"one side", 0, 50, true, 1, 1},
        {"the closed side of a one-way street", 1, 50, true, 0, 1},
    };
    for (const auto& [what, record, percent, keepsSide, walks, walksWithoutRules] : cases) {
        // A tenth of a mile is less than half a street, so the walks stay on their first street
        // and only the start decides how many there are.
        CRtStop stop = StopAt(record, percent, 0.1);
        stop.keepsSide = keepsSide;
        EXPECT_EQ(Walk(town, stop, StopAt(2, 50)).size(), walks) << what;
        EXPECT_EQ(Walk(town, stop, StopAt(2, 50), {}).size(), walksWithoutRules) << what;
    }
    // Who may drive against a one-way street also goes on into it.
    const CRtStop start = StopAt(0, 50, town.Map().GetLength(0));
    // With street 1 closed, street 2 is the only way on, even at 60 degrees.
    EXPECT_EQ(Walk(town, start, StopAt(2, 50)).at(0).path.back().edge / 2, 2u);
    EXPECT_EQ(Walk(town, start, StopAt(2, 50), {}).at(0).path.back().edge / 2, 1u);
    // Without a distance the stop has 0 miles to go, which AdvanceStop refuses.
    EXPECT_THROW(Walk(town, StopAt(0, 50), StopAt(2, 50)), CException);
}

}  // namespace
