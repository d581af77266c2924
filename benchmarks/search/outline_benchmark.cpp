#include <cmath>

#include <benchmark/benchmark.h>

#include "search/outline/zone_outline.h"

// The time for an outline grows in step with the number of streets that it goes around, with a ferry among
// them as well, which is longer than all other segments.

namespace {

/// The streets of a town of square blocks, as far as they lie in a circle with some notches.
SDTLines MakeTown(int radius, const std::shared_ptr<CDTShapeStore>& store) {
    SDTLines streets{store};
    const auto isReached = [&](double x, double y) {
        const double notches = 1.0 - 0.2 * std::sin(9.0 * std::atan2(y, x));
        return std::hypot(x, y) < radius * notches;
    };
    for (double x = -2 * radius; x < 2 * radius; ++x)
        for (double y = -2 * radius; y < 2 * radius; ++y) {
            if (!isReached(x, y)) continue;
            streets.numbers.push_back(
                store->AddLine(std::vector<SGeoPoint>{{x, y}, {x + 0.5, y + 0.1}, {x + 1, y}}));
            streets.numbers.push_back(store->AddLine(std::vector<SGeoPoint>{{x, y}, {x, y + 1}}));
        }
    return streets;
}

void Outline(benchmark::State& state) {
    const auto store = std::make_shared<CDTShapeStore>();
    SDTLines streets = MakeTown(static_cast<int>(state.range(0)), store);
    if (state.range(1))
        streets.numbers.push_back(
            store->AddLine(std::vector<SGeoPoint>{{0, 0}, {static_cast<double>(2 * state.range(0)), 0}}));
    XJ::CProgressIndI progress;
    CW32UICntxNull quiet;
    for (auto _ : state)
        benchmark::DoNotOptimize(
            ComputeZoneOutline(streets, {0.0, 0.0}, kUsualSectorCount, progress, quiet.GetBreaker()));
    state.counters["lines"] = static_cast<double>(streets.numbers.size());
}
BENCHMARK(Outline)
    ->ArgNames({"radius", "ferry"})
    ->ArgsProduct({{30, 100, 300}, {0, 1}})
    ->Unit(benchmark::kMillisecond);

}  // namespace
