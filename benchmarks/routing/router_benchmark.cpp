#include <chrono>
#include <random>

#include <benchmark/benchmark.h>

#include "country.h"
#include "routing/router/router.h"

namespace {

std::unique_ptr<CRouterI> OpenRouter() {
    return std::make_unique<CRouterI>(Country::Get().GetPath("city.rs"), Country::Get().GetPath("city.xml"));
}

/// Reads headers and directories only, so that it takes no longer in a large country. Others that are open do
/// not matter.
void Open(benchmark::State& state) {
    const std::unique_ptr<CRouterI> other = OpenRouter();
    for (auto _ : state)
        benchmark::DoNotOptimize(OpenRouter());
}
BENCHMARK(Open)->Unit(benchmark::kMillisecond);

/// Whole routes across the country, after they were found once. As many hosts do, this one sets everything
/// before each.
void Solve(benchmark::State& state) {
    const std::unique_ptr<CRouterI> router = OpenRouter();
    router->ChangeSettings().roadPreference = static_cast<float>(state.range(0));
    std::mt19937 random(1);
    const uint32_t streets = router->GetNetwork().GetLevel(0).GetEdgeCount() / 2;
    std::vector<std::array<CRtStop, 2>> routes(30);
    for (std::array<CRtStop, 2>& stops : routes) {
        for (CRtStop& stop : stops)
            stop.flag = router->GetStreets().MakeFlag({static_cast<uint32_t>(2 * (random() % streets)), 50});
        router->Solve(stops);
    }
    for (auto _ : state)
        for (std::array<CRtStop, 2>& stops : routes) {
            router->ChangeCosts().SetImpedance(u"Time");
            router->Solve(stops);
        }
    state.counters["per route"] =
        benchmark::Counter(static_cast<double>(routes.size()),
                           benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(Solve)->ArgName("preference")->Arg(50)->Arg(75)->Unit(benchmark::kMillisecond);

}  // namespace
