/*
 * Checks the order that OptimizeStopOrder gives to stops, by the length of the way through them.
 * Optimize feeds it straight distances between points and Length measures the result, which is
 * compared with the best order, with small changes or with a known bound. The first and the last
 * stop have to keep their places, so the loops only move those between them. Random towns start
 * from fixed seeds, but std::uniform_real_distribution and std::shuffle may draw differently in
 * another standard library.
 */
#include "routing/order/stop_order.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <random>

#include <gtest/gtest.h>

namespace {

struct Point {
    double x;
    double y;
};

std::vector<uint32_t> Optimize(const std::vector<Point>& points) {
    return OptimizeStopOrder(static_cast<uint32_t>(points.size()), [&](uint32_t a, uint32_t b) {
        return std::hypot(points[a].x - points[b].x, points[a].y - points[b].y);
    });
}
// Orders of fewer than two stops have the length 0.
double Length(const std::vector<Point>& points, const std::vector<uint32_t>& order) {
    double length = 0;
    for (size_t i = 1; i < order.size(); ++i)
        length += std::hypot(points[order[i]].x - points[order[i - 1]].x,
                             points[order[i]].y - points[order[i - 1]].y);
    return length;
}

std::vector<Point> DrawTown(size_t stops, std::mt19937& random) {
    std::uniform_real_distribution<double> coordinate(0, 1);
    std::vector<Point> points(stops);
    for (Point& point : points)
        point = {coordinate(random), coordinate(random)};
    return points;
}

TEST(StopOrder, KeepsTheFirstAndTheLastStop) {
    // Up to three stops leave nothing to choose, as at most one lies between the fixed ends.
    for (uint32_t stops = 0; stops < 4; ++stops) {
        std::vector<uint32_t> order(stops);
        std::iota(order.begin(), order.end(), 0);
        EXPECT_EQ(OptimizeStopOrder(stops, [](uint32_t, uint32_t) { return 1.0; }), order);
    }
    // Stop 2 lies before stop 1, so the way shrinks from 2 + 1 + 2 = 5 to 3.
    EXPECT_EQ(Optimize({{0, 0}, {2, 0}, {1, 0}, {3, 0}}), (std::vector<uint32_t>{0, 2, 1, 3}));
    // Three stops share one place, so every order of them has the length 2, and the given one
    // stays.
    EXPECT_EQ(Optimize({{0, 0}, {1, 0}, {1, 0}, {1, 0}, {0, 0}}), (std::vector<uint32_t>{0, 1, 2, 3, 4}));
    EXPECT_EQ(Optimize({{0, 0}, {5, 0}, {3, 0}, {1, 0}, {4, 0}, {2, 0}, {6, 0}}),
              (std::vector<uint32_t>{0, 3, 5, 2, 4, 1, 6}));
}

TEST(StopOrder, ComesCloseToTheShortestWay) {
    std::mt19937 random(1);
    int shortest = 0;
    constexpr int kTowns = 200;
    for (int town = 0; town < kTowns; ++town) {
        const std::vector<Point> points = DrawTown(8, random);
        std::vector<uint32_t> order(points.size());
        std::iota(order.begin(), order.end(), 0);
        // The given order is measured here because next_permutation moves on before the first
        // comparison. Starting from the sorted order, the loop then sees the other 719 of the 6! =
        // 720 orders of the stops in the middle.
        double best = Length(points, order);
        while (std::next_permutation(order.begin() + 1, order.end() - 1))
            best = std::min(best, Length(points, order));
        const double found = Length(points, Optimize(points));
        EXPECT_LE(found, best * 1.2);
        // Equal ways may differ by rounding when they are added up in another order, hence the
        // 1e-6. At least 190 of the 200 towns must reach the shortest way.
        shortest += found <= best + 1e-6;
    }
    EXPECT_GE(shortest, kTowns * 95 / 100);
}

TEST(StopOrder, LeavesNoStopsThatAreBetterElsewhere) {
    std::mt19937 random(1);
    for (int town = 0; town < 20; ++town) {
        std::vector<Point> points = DrawTown(60, random);
        // Makes a round trip, whose ends are two stops at one place.
        points.back() = points.front();
        const std::vector<uint32_t> order = Optimize(points);
        const double length = Length(points, order);
        const auto expectLonger = [&](const std::vector<uint32_t>& changed, size_t from, size_t end) {
            // A failing ASSERT_GE leaves only this lambda, so the loops go on to the other
            // changes.
            ASSERT_GE(Length(points, changed), length - 1e-5)
                << "town " << town << ", stops from position " << from << " up to " << end;
        };
        // A run holds the positions from `from` up to, but without, `end`. As `end` stays below
        // the size of the order, the last stop is never part of it.
        for (size_t from = 1; from + 1 < order.size(); ++from)
            for (size_t end = from + 1; end < order.size(); ++end) {
                std::vector<uint32_t> turned = order;
                std::reverse(turned.begin() + from, turned.begin() + end);
                expectLonger(turned, from, end);
                // Runs of up to three stops are also tried at other places, both as they are and
                // turned round. Longer ones are only turned where they stand.
                if (end - from > 3) continue;
                for (const std::vector<uint32_t>& source : {order, turned}) {
                    std::vector<uint32_t> others = source;
                    others.erase(others.begin() + from, others.begin() + end);
                    // Inserting at 1 at the earliest, and just before the last stop at the latest,
                    // keeps both ends in place.
                    for (size_t to = 1; to < others.size(); ++to) {
                        std::vector<uint32_t> moved = others;
                        moved.insert(moved.begin() + to, source.begin() + from, source.begin() + end);
                        expectLonger(moved, from, end);
                    }
                }
            }
    }
}

TEST(StopOrder, BringsOrderIntoManyStops) {
    constexpr int kRows = 25;
    std::vector<Point> points;
    for (int i = 0; i < kRows * kRows; ++i)
        points.push_back({static_cast<double>(i % kRows), static_cast<double>(i / kRows)});
    std::shuffle(points.begin(), points.end(), std::mt19937(1));
    // 625 points need 624 steps of length 1, so the way found must stay below 748.8.
    const auto shortest = static_cast<double>(points.size() - 1);  // each step leads to a neighbour
    EXPECT_LT(Length(points, Optimize(points)), shortest * 1.2);
}

// A host may have put a stop at a place that is none.
TEST(StopOrder, EndsWhereDistancesAreNoNumbers) {
    constexpr double kNowhere = std::numeric_limits<double>::quiet_NaN();
    // Distances to stop 2 are NaN, and ordering comparisons with NaN are false. The search must
    // still end and name each stop once; where stop 2 comes is left open.
    std::vector<uint32_t> order = Optimize({{0, 0}, {2, 0}, {kNowhere, 0}, {1, 0}, {3, 0}});
    EXPECT_EQ(order.back(), 4u);
    std::ranges::sort(order);
    EXPECT_EQ(order, (std::vector<uint32_t>{0, 1, 2, 3, 4}));
}

}  // namespace
