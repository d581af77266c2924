/*
 * Times OptimizeStopOrder on 100 and 1000 random points in a unit square, drawn with a fixed seed.
 */
#include <cmath>
#include <random>

#include <benchmark/benchmark.h>

#include "routing/order/stop_order.h"

namespace {

void OrderStops(benchmark::State& state) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> coordinate(0, 1);
    const auto stops = static_cast<uint32_t>(state.range(0));
    std::vector<std::pair<double, double>> points(stops);
    for (auto& [x, y] : points)
        x = coordinate(random), y = coordinate(random);
    for (auto _ : state)
        benchmark::DoNotOptimize(OptimizeStopOrder(stops, [&](uint32_t a, uint32_t b) {
            // Straight-line distance, worked out at every call instead of taken from a table, so
            // its cost is part of the time.
            return std::hypot(points[a].first - points[b].first, points[a].second - points[b].second);
        }));
}
BENCHMARK(OrderStops)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

}  // namespace
