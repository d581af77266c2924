#include <chrono>
#include <random>
#include <vector>

#include <benchmark/benchmark.h>

#include "costs/calendar/time_domain_rows.h"

// A search asks for the value of every edge that it looks at. Its times mostly lie within one range of the
// answer; a new range costs the work over the calendar.

namespace {

using namespace std::chrono_literals;

constexpr std::chrono::local_seconds kMonday(std::chrono::local_days(std::chrono::year(2024) / 7 / 1));

/// Times that are spread over `state.range(0)` hours of a Monday and the days after it.
std::vector<std::chrono::local_seconds> Times(const benchmark::State& state) {
    std::mt19937 random(1);
    std::vector<std::chrono::local_seconds> times(4096);
    for (auto& time : times)
        time = kMonday + 7h + std::chrono::seconds(random() % (3600 * static_cast<unsigned>(state.range(0))));
    return times;
}

void Measure(benchmark::State& state, std::vector<std::pair<STimeDomainCode, STimeDomainCode>> patterns) {
    TimeDomainSets sets;
    std::vector<TimeDomainRow> rows;
    for (const auto& [start, stop] : patterns)
        rows.push_back({sets.Find(start, stop), 1.0});
    const auto times = Times(state);
    for (auto _ : state)
        for (const auto time : times)
            benchmark::DoNotOptimize(EvaluateTimeDomainRows(rows, time));
    state.SetItemsProcessed(state.iterations() * static_cast<int64_t>(times.size()));
}

void Spread(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgName("hours")->Arg(1)->Arg(24)->Arg(24 * 365);
}

BENCHMARK_CAPTURE(Measure, WorkdayMornings, {{0x808011C0, 0x00803240}})->Apply(Spread);
BENCHMARK_CAPTURE(Measure, DatedClosure, {{0x0B26F25E, 0x0B28595E}})->Apply(Spread);
BENCHMARK_CAPTURE(Measure, ThreeTimesOfDay,
                  {{0x808011C0, 0x00803240}, {0x80801400, 0x008034C0}, {0x00000580, 0x00000180}})
    ->Apply(Spread);

}  // namespace
