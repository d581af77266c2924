#include "routing/places/straight_walk.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "routing/places/street_town.h"

namespace {

constexpr double kStep = 1.0 / 128;

/// Street 0 leads east to a junction, where streets 1 and 2 go on at some angles to it.
StreetTown Fork(double first, double second, bool isFirstClosed = false) {
    const auto end = [](double angle) {
        return writer::LonLat{10 + kStep + kStep * std::cos(angle * kRadiansPerDegree),
                              50 - kStep * std::sin(angle * kRadiansPerDegree)};
    };
    writer::Network town{.junctions = {{10, 50}, {10 + kStep, 50}, end(first), end(second)},
                         .streets = {{0, 1}, {1, 2}, {1, 3}}};
    if (isFirstClosed) town.streets[1] = {.from = 2, .to = 1, .isOneWay = true};
    return StreetTown(writer::NumberNetwork(std::move(town), writer::kNineLayout));
}

CRtStop StopAt(uint32_t record, float percent, double milesStraightAhead = 0) {
    return {.flag = CRtFlag{.record = record, .percent = percent}, .milesStraightAhead = milesStraightAhead};
}

SWalkWeights WeightsOf(StreetTown& town) {
    const CNetWeightsCollectionI& weights = town.Level().GetWeights();
    return {.impedance = weights.FindWeight(u"Length").value(), .time = weights.FindWeight(u"Time")};
}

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
        const std::vector<SStraightWalk> walks =
            AdvanceStop(StopAt(0, 50, length), StopAt(0, 0), WeightsOf(town), 0, town.Map());
        ASSERT_EQ(walks.size(), 2u);
        const CResultPath& path = walks[0].path;
        ASSERT_EQ(path.size(), next ? 2u : 1u) << first << " " << second;
        EXPECT_EQ(path[0].edge, 0u);
        EXPECT_EQ(path[0].from, 50);
        EXPECT_EQ(path[0].to, 100);
        if (!next) continue;
        EXPECT_EQ(path[1].edge / 2, *next) << first << " " << second;
        EXPECT_NEAR(path[1].cost, length, 1e-6);
    }
}

TEST(StraightWalk, CountsWhatItDrives) {
    StreetTown town = Fork(0, 60);
    const double length = town.Map().GetLength(0);
    const SWalkWeights weights = WeightsOf(town);
    CRtStop stop = StopAt(0, 75, length / 2);
    stop.time = 40000.5;
    stop.secondsThere = 60;
    const CResultPath path = AdvanceStop(stop, StopAt(2, 0), weights, 10, town.Map()).at(0).path;
    ASSERT_EQ(path.size(), 2u);
    EXPECT_NEAR(path[1].to, 25, 0.01);
    EXPECT_NEAR(path[0].cost, 10 + length / 4, 1e-5);
    EXPECT_NEAR(path[1].cost, 10 + length / 2, 1e-5);
    const double seconds = town.Level().GetEdgeValue(0, *weights.time) / 4;
    ASSERT_TRUE(path[0].time && path[1].time);
    EXPECT_NEAR(path[0].time->seconds, seconds, 0.01);
    EXPECT_NEAR(path[0].time->start, 40000.5 + 60.0 / 86400, 1e-9);
    EXPECT_NEAR(path[1].time->start, 40000.5 + (60.0 + seconds) / 86400, 1e-7);
}

TEST(StraightWalk, EndsAtTheNextStop) {
    StreetTown town = Fork(0, 60);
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
        const SStraightWalk walk =
            AdvanceStop(StopAt(0, 50, town.Map().GetLength(0)), next, WeightsOf(town), 0, town.Map()).at(0);
        const SEdgePosition last{walk.path.back().edge, walk.path.back().to};
        EXPECT_EQ(walk.hasReachedNext ? std::optional(last) : std::nullopt, end) << what;
    }
}

TEST(StraightWalk, StartsInTheDirectionsInWhichAStopMayBeLeft) {
    StreetTown town = Fork(0, 60, true);
    const auto countWalks = [&](CRtStop stop) {
        return AdvanceStop(stop, StopAt(2, 0), WeightsOf(town), 0, town.Map()).size();
    };
    EXPECT_EQ(countWalks(StopAt(0, 50, 0.1)), 2u);
    EXPECT_EQ(countWalks(StopAt(1, 50, 0.1)), 1u);
    CRtStop stop = StopAt(0, 50, 0.1);
    stop.keepsSide = true;
    EXPECT_EQ(countWalks(stop), 1u);
    stop = StopAt(1, 50, 0.1);
    stop.keepsSide = true;
    EXPECT_THROW(countWalks(stop), CXJExceptionEx);
    EXPECT_THROW(countWalks(StopAt(0, 50)), CException);
}

}  // namespace
