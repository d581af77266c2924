#include <algorithm>
#include <chrono>
#include <random>

#include <benchmark/benchmark.h>

#include "network/writer/levels.h"
#include "search/drive_time/drive_time_solver.h"
#include "search/opened_town.h"
#include "search/path_solver.h"

// Routes between random places in a town of a million streets. With all turn costs, a search may take 2.2
// times as long as one from both ends that knows only what streets cost, over the same arrays.

namespace {

/// With turn bans here and there, and a second level of the fast roads.
OpenedTown& Town() {
    static OpenedTown town = [] {
        writer::Network streets = writer::MakeGrid(700, 715, 1);
        // Few ways would lead through the upper level if its roads were one-way now here, now there.
        for (writer::Street& street : streets.streets)
            street.isOneWay &= !writer::IsFast(street);
        const writer::Network fastRoads = writer::MakeUpperLevel(streets);
        const writer::NumberedNetwork numbered = writer::NumberNetwork(streets, {.keepOrder = true});
        for (int street = 0; street + 3 < static_cast<int>(streets.streets.size()); street += 20) {
            const writer::TurnBan ban{street, street + 3};
            if (numbered.JunctionOf(ban)) streets.bans.push_back(ban);
        }
        return OpenedTown({writer::NumberNetwork(std::move(streets)), writer::NumberNetwork(fastRoads)},
                          "city.rni");
    }();
    return town;
}

const SSearchSettings kSettings{.impedance = u"Time",
                                .restrictions = {{u"OneWay"}, {u"TurnRestriction"}},
                                .turnCosts = {0, 10, 5, 15, 0}};

/// Searches from both ends for ways over junctions.
class PlainDijkstra {
public:
    explicit PlainDijkstra(CSearchLevel& level)
        : level_(level),
          costs_{CBlockArray<float>(level.GetLevel().GetJunctionCount(), kNoWay),
                 CBlockArray<float>(level.GetLevel().GetJunctionCount(), kNoWay)} {}

    float FindLeastCost(uint32_t departure, uint32_t arrival) {
        for (const uint32_t side : {0u, 1u}) {
            costs_[side].Clear();
            queues_[side].Clear();
            costs_[side].At(side == 0 ? departure : arrival) = 0;
            queues_[side].Push({.junction = side == 0 ? departure : arrival});
        }
        float least = kNoWay;
        while (queues_[0].GetLeastKey() + queues_[1].GetLeastKey() < least) {
            Advance<Travel::forward>(least);
            Advance<Travel::backward>(least);
        }
        return least;
    }

private:
    template <Travel travel>
    void Advance(float& least) {
        constexpr auto kSide = static_cast<size_t>(travel);
        const auto [cost, edge, junction] = queues_[kSide].Pop();
        if (cost > costs_[kSide][junction]) return;
        const auto& [stars, columns] = level_.GetBlockOf(junction, travel);
        const CStar star(*stars, junction, travel);
        for (const uint32_t slot : star.GetSlots()) {
            const uint32_t next = star.GetOtherJunction(slot);
            const float nextCost = cost + columns.costs[slot];
            float& known = costs_[kSide].At(next);
            if (nextCost >= known) continue;
            known = nextCost;
            queues_[kSide].Push({nextCost, star.GetEdge(slot), next});
            least = std::min(least, nextCost + costs_[1 - kSide][next]);
        }
    }

    CSearchLevel& level_;
    std::array<CBlockArray<float>, 2> costs_;
    std::array<CWaveHeap, 2> queues_{};
};

/// Times `search` between random edges, after it went through all of them once.
template <class Search>
void TimeSearches(benchmark::State& state, Search search) {
    constexpr size_t kPairs = 100;
    std::mt19937 random(1);
    std::vector<std::pair<uint32_t, uint32_t>> pairs(kPairs);
    for (auto& [departure, arrival] : pairs) {
        departure = static_cast<uint32_t>(random() % Town().GetLevel().GetEdgeCount());
        arrival = static_cast<uint32_t>(random() % Town().GetLevel().GetEdgeCount());
        search(departure, arrival);
    }
    std::vector<double> milliseconds;
    for (auto _ : state)
        for (const auto& [departure, arrival] : pairs) {
            const auto start = std::chrono::steady_clock::now();
            search(departure, arrival);
            const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
            milliseconds.push_back(taken.count());
        }
    std::ranges::sort(milliseconds);
    state.counters["median ms"] = milliseconds[milliseconds.size() / 2];
    state.counters["95 % ms"] = milliseconds[milliseconds.size() * 95 / 100];
}

void SearchOverJunctions(benchmark::State& state) {
    CSearchLevel level(Town().GetLevel(), kSettings);
    PlainDijkstra dijkstra(level);
    TimeSearches(state, [&](uint32_t departure, uint32_t arrival) {
        benchmark::DoNotOptimize(dijkstra.FindLeastCost(level.GetLevel().GetEdgeJunctions(departure).to,
                                                        level.GetLevel().GetEdgeJunctions(arrival).from));
    });
}
BENCHMARK(SearchOverJunctions)->Unit(benchmark::kMillisecond);

void SearchWithTurnCosts(benchmark::State& state) {
    CSearchLevel level(Town().GetLevel(), kSettings);
    CDoubleWave waves(level, UTurns::always);
    CW32UICntxNull context;
    TimeSearches(state, [&](uint32_t departure, uint32_t arrival) {
        waves.Start(std::vector<SWavePoint>{{departure, 50}, {departure ^ 1, 50}},
                    std::vector<SWavePoint>{{arrival, 50}, {arrival ^ 1, 50}});
        waves.Run(context.GetBreaker());
    });
}
BENCHMARK(SearchWithTurnCosts)->Unit(benchmark::kMillisecond);

SSearchSettings SettingsFor(const char16_t* impedance, bool usesUpperLevel) {
    SSearchSettings settings = kSettings;
    settings.impedance = impedance;
    if (!usesUpperLevel) settings.levels = {{.areaMax = std::numeric_limits<uint32_t>::max()}};
    return settings;
}

/// The middle of a street, in both directions.
SStopPosition PlaceOn(uint32_t edge) {
    CNetworkLevelI& level = Town().GetLevel();
    const auto get = [&](std::u16string_view weight) {
        return level.GetEdgeValue(edge, level.GetWeights().FindWeight(weight).value());
    };
    return {.places = {{edge, 50}, {edge ^ 1, 50}}, .point = {get(u"FromX"), get(u"FromY")}};
}

/// Whole routes, on the lowest level only or on both.
void SolveLegs(benchmark::State& state, const char16_t* impedance, bool usesUpperLevel) {
    CPathSolver solver(Town().GetNetwork(), SettingsFor(impedance, usesUpperLevel));
    CW32UICntxNull context;
    TimeSearches(state, [&](uint32_t departure, uint32_t arrival) {
        solver.Run(std::vector{PlaceOn(departure), PlaceOn(arrival)}, context);
    });
}
BENCHMARK_CAPTURE(SolveLegs, Time, u"Time", false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SolveLegs, TimeOnTwoLevels, u"Time", true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SolveLegs, Length, u"Length", false)->Unit(benchmark::kMillisecond);

/// The first route after a dataset was opened, and how much longer it takes than the same one again: that is
/// spent on reading.
void SolveFirstLeg(benchmark::State& state) {
    constexpr uint32_t kDepartures = 20;
    std::mt19937 random(1);
    CW32UICntxNull context;
    std::chrono::duration<double, std::milli> first{};
    std::chrono::duration<double, std::milli> again{};
    for (auto _ : state)
        for (uint32_t i = 0; i < kDepartures; ++i) {
            const auto makeEdge = [&] {
                return static_cast<uint32_t>(random() % Town().GetLevel().GetEdgeCount());
            };
            const std::vector stops{PlaceOn(makeEdge()), PlaceOn(makeEdge())};
            Town().GetNetwork().ReleaseCaches();
            const auto start = std::chrono::steady_clock::now();
            CPathSolver solver(Town().GetNetwork(), SettingsFor(u"Time", false));
            solver.Run(stops, context);
            const auto middle = std::chrono::steady_clock::now();
            solver.Run(stops, context);
            first += middle - start;
            again += std::chrono::steady_clock::now() - middle;
        }
    const double routes = static_cast<double>(state.iterations()) * kDepartures;
    state.counters["mean ms"] = first.count() / routes;
    state.counters["reading ms"] = (first - again).count() / routes;
}
BENCHMARK(SolveFirstLeg)->Unit(benchmark::kMillisecond);

// What can be reached from the middle of the town within so many minutes. The time grows in step with the
// number of streets.

void ReachStreets(benchmark::State& state) {
    CSearchLevel level(Town().GetLevel(), {.impedance = u"Time"});
    const std::vector<float> limits{static_cast<float>(state.range(0)) * 60};
    size_t edges = 0;
    for (auto _ : state) {
        CDTWave wave(level, Travel::forward, limits);
        wave.AddStart({Town().GetLevel().GetEdgeCount() / 2, 50});
        while (wave.Step()) {
        }
        edges = wave.GetPortions(0).size();
    }
    state.counters["edges"] = static_cast<double>(edges);
}
BENCHMARK(ReachStreets)->ArgName("minutes")->Arg(15)->Arg(30)->Arg(60)->Unit(benchmark::kMillisecond);

/// With the outline, and with the upper level when the area gets large.
void SolveArea(benchmark::State& state) {
    CStreetsNetDataSourceI& network = Town().GetNetwork();
    const CDTInputsI inputs{.impedance = u"Time",
                            .start = PlaceOn(Town().GetLevel().GetEdgeCount() / 2),
                            .limits = {static_cast<float>(state.range(0)) * 60}};
    XJ::CProgressIndI progress;
    CW32UICntxNull context;
    for (auto _ : state)
        benchmark::DoNotOptimize(CDriveTimeSolver(network, network.GetDataset().distance)
                                     .Solve(inputs, progress, context.GetBreaker()));
}
BENCHMARK(SolveArea)->ArgName("minutes")->Arg(15)->Arg(30)->Arg(60)->Unit(benchmark::kMillisecond);

}  // namespace
