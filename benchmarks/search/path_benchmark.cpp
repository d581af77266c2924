#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <functional>
#include <queue>
#include <random>

#include <benchmark/benchmark.h>

#include "network/writer/levels.h"
#include "search/drive_time/drive_time_solver.h"
#include "search/opened_town.h"
#include "search/path_solver.h"

// Routes between random places in towns of a million streets, and what can be reached there. `City` has
// blocks of about 100 m, so that turning round costs more than to drive past several of them; those of `Town`
// are eight times as long. `Country` has four million streets as short as those of `City`. In `Suburbs`, most
// streets are a few metres long, and the others ten kilometres.
//
//     --benchmark_filter=City    the figures that matter, in less than a minute

namespace {

/// With turn bans here and there, and a second level of the fast roads.
std::vector<writer::NumberedNetwork> Draw(double block, int size = 700) {
    writer::Network streets = writer::MakeGrid(size, size + 15, 1, block);
    // Few ways would lead through the upper level if its roads were one-way now here, now there.
    for (writer::Street& street : streets.streets)
        street.isOneWay &= !writer::IsFast(street);
    const writer::Network fastRoads = writer::MakeUpperLevel(streets);
    const writer::NumberedNetwork numbered = writer::NumberNetwork(streets, {.keepOrder = true});
    for (int street = 0; street + 3 < static_cast<int>(streets.streets.size()); street += 20) {
        const writer::TurnBan ban{street, street + 3};
        if (numbered.JunctionOf(ban)) streets.bans.push_back(ban);
    }
    return {writer::NumberNetwork(std::move(streets)), writer::NumberNetwork(fastRoads)};
}

OpenedTown& Town() {
    static OpenedTown town(Draw(1.0 / 128), "city.rni");
    return town;
}

OpenedTown& City() {
    static OpenedTown city(Draw(1.0 / 1024), "city.rni");
    return city;
}

OpenedTown& Country() {
    static OpenedTown country(Draw(1.0 / 1024, 1400), "city.rni");
    return country;
}

OpenedTown& Suburbs() {
    constexpr double kBlock = 1.0 / 128;
    constexpr double kBlocksPerSuburb = 8;
    const auto shrink = [](double& degrees) {
        const double blocks = degrees / kBlock;
        const double suburb = std::floor(blocks / kBlocksPerSuburb) * kBlocksPerSuburb;
        degrees = (suburb + (blocks - suburb) / 500) * kBlock;
    };
    const auto draw = [&] {
        writer::Network streets = writer::MakeGrid(700, 715, 1, kBlock);
        const auto move = [&](writer::LonLat& point) {
            shrink(point.lon);
            shrink(point.lat);
        };
        std::ranges::for_each(streets.junctions, move);
        for (writer::Street& street : streets.streets)
            std::ranges::for_each(street.via, move);
        return std::vector{writer::NumberNetwork(std::move(streets))};
    };
    static OpenedTown suburbs(draw(), "city.rni");
    return suburbs;
}

/// On workdays from 7:00 to 9:00, every tenth street takes twelve seconds, mostly about twice as long as
/// else.
OpenedTown& BusyCity() {
    const auto draw = [] {
        return std::vector{writer::NumberNetwork(writer::MakeGrid(700, 715, 1, 1.0 / 1024))};
    };
    const auto jam = [] {
        Timetable times{"Time", "edge", {}};
        for (uint32_t street = 0; street < 999'000; street += 10)
            times.rows.push_back({street, 0x808011C0, 0x00803240, 12});
        return times;
    };
    static OpenedTown city(draw(), "city.rs", {}, {jam()});
    return city;
}

using Place = OpenedTown& (*)();

const SSearchSettings kSettings{.impedance = u"Time",
                                .restrictions = {{u"OneWay"}, {u"TurnRestriction"}},
                                .turnCosts = {0, 10, 5, 15, 0}};

/// The search that a textbook has: from both ends over junctions, where turns cost nothing, in plain arrays
/// and with the queue of the library.
class PlainDijkstra {
public:
    explicit PlainDijkstra(CSearchLevel& level) {
        const uint32_t junctions = level.GetLevel().GetJunctionCount();
        for (const Travel travel : {Travel::forward, Travel::backward}) {
            Side& side = sides_[static_cast<size_t>(travel)];
            side.costs.assign(junctions, kNoWay);
            for (uint32_t junction = 0; junction < junctions; ++junction) {
                side.firstWays.push_back(side.ways.size());
                for (const SStarEdge& next : level.GetStar(junction, travel))
                    if (next.cost < kNoWay) side.ways.push_back({next.cost, next.otherJunction});
            }
            side.firstWays.push_back(side.ways.size());
        }
    }

    float FindLeastCost(uint32_t departure, uint32_t arrival) {
        for (Side& side : sides_) {
            for (const uint32_t junction : side.reached)
                side.costs[junction] = kNoWay;
            side.reached.clear();
            side.queue = {};
        }
        float least = kNoWay;
        Enter(sides_[0], sides_[1], {0, departure}, least);
        Enter(sides_[1], sides_[0], {0, arrival}, least);
        while (!sides_[0].queue.empty() && !sides_[1].queue.empty() &&
               sides_[0].queue.top().cost + sides_[1].queue.top().cost < least) {
            Advance(sides_[0], sides_[1], least);
            Advance(sides_[1], sides_[0], least);
        }
        return least;
    }

private:
    struct Way {
        float cost;
        uint32_t junction;
        auto operator<=>(const Way&) const = default;
    };
    struct Side {
        std::vector<size_t> firstWays{};  ///< from each junction
        std::vector<Way> ways{};
        std::vector<float> costs{};
        std::vector<uint32_t> reached{};
        std::priority_queue<Way, std::vector<Way>, std::greater<>> queue{};
    };

    static void Enter(Side& side, const Side& other, Way way, float& least) {
        float& known = side.costs[way.junction];
        if (way.cost >= known) return;
        if (known == kNoWay) side.reached.push_back(way.junction);
        known = way.cost;
        side.queue.push(way);
        least = std::min(least, way.cost + other.costs[way.junction]);
    }

    static void Advance(Side& side, const Side& other, float& least) {
        if (side.queue.empty()) return;
        const auto [cost, junction] = side.queue.top();
        side.queue.pop();
        if (cost > side.costs[junction]) return;
        for (size_t i = side.firstWays[junction]; i < side.firstWays[junction + 1]; ++i)
            Enter(side, other, {cost + side.ways[i].cost, side.ways[i].junction}, least);
    }

    std::array<Side, 2> sides_{};
};

SSearchSettings SettingsFor(const char16_t* impedance, bool usesUpperLevel) {
    SSearchSettings settings = kSettings;
    settings.impedance = impedance;
    if (!usesUpperLevel) settings.levels = {{.areaMax = std::numeric_limits<uint32_t>::max()}};
    return settings;
}

/// The middle of a street, in both directions.
SStopPosition PlaceOn(CNetworkLevelI& level, uint32_t edge) {
    const auto get = [&](std::u16string_view weight) {
        return level.GetEdgeValue(edge, level.GetWeights().FindWeight(weight).value());
    };
    return {.places = {{edge, 50}, {edge ^ 1, 50}}, .point = {get(u"FromX"), get(u"FromY")}};
}

/// So many pairs of stops, the same ones for the same place.
std::vector<std::vector<SStopPosition>> MakeTrips(CNetworkLevelI& level, size_t count) {
    std::mt19937 random(1);
    const auto makeStop = [&] {
        return PlaceOn(level, static_cast<uint32_t>(random() % level.GetEdgeCount()));
    };
    std::vector<std::vector<SStopPosition>> trips(count);
    for (std::vector<SStopPosition>& trip : trips)
        trip = {makeStop(), makeStop()};
    return trips;
}

template <class Work>
double TimeInMilliseconds(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

/// Whole routes after they were found once, on the lowest level only or on both, each beside a plain search
/// between the same places.
void WarmRoute(benchmark::State& state, Place place, const char16_t* impedance, bool usesUpperLevel) {
    const SSearchSettings settings = SettingsFor(impedance, usesUpperLevel);
    CNetworkLevelI& network = place().GetLevel();
    const std::vector<std::vector<SStopPosition>> trips = MakeTrips(network, 50);
    CPathSolver solver(place().GetNetwork(), settings);
    CSearchLevel level(network, settings);
    PlainDijkstra dijkstra(level);
    CW32UICntxNull context;
    const auto searchPlainly = [&](const std::vector<SStopPosition>& trip) {
        benchmark::DoNotOptimize(
            dijkstra.FindLeastCost(network.GetEdgeJunctions(trip[0].places[0].edge).to,
                                   network.GetEdgeJunctions(trip[1].places[0].edge).from));
    };
    for (const std::vector<SStopPosition>& trip : trips) {
        solver.Run(trip, context);
        searchPlainly(trip);
    }
    std::vector<double> routes;
    double routesSum = 0;
    double plainSum = 0;
    for (auto _ : state)
        for (const std::vector<SStopPosition>& trip : trips) {
            routes.push_back(TimeInMilliseconds([&] { solver.Run(trip, context); }));
            routesSum += routes.back();
            plainSum += TimeInMilliseconds([&] { searchPlainly(trip); });
        }
    std::ranges::sort(routes);
    state.counters["median ms"] = routes[routes.size() / 2];
    state.counters["95 % ms"] = routes[routes.size() * 95 / 100];
    state.counters["mean ms"] = routesSum / static_cast<double>(routes.size());
    state.counters["times plain"] = routesSum / plainSum;
}
BENCHMARK_CAPTURE(WarmRoute, City, City, u"Time", false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WarmRoute, CityByLength, City, u"Length", false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WarmRoute, Country, Country, u"Time", false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WarmRoute, Suburbs, Suburbs, u"Time", false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WarmRoute, Town, Town, u"Time", false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WarmRoute, TownByLength, Town, u"Length", false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(WarmRoute, TownOnTwoLevels, Town, u"Time", true)->Unit(benchmark::kMillisecond);

/// Warm routes with a departure at 7:50, and how many times as long they take as the usual ones.
void RouteByTheClock(benchmark::State& state) {
    constexpr double kDeparture = 45474 + (7 * 60 + 50) / 1440.0;  // a Monday
    const MakeLegClock makeClock = [](float guess) {
        return SLegClock{[](float driven) { return kDeparture + driven / 86400; },
                         [guess](float left) { return kDeparture + (guess - left) / 86400; }};
    };
    const std::vector<std::vector<SStopPosition>> trips = MakeTrips(BusyCity().GetLevel(), 20);
    SSearchSettings settings = SettingsFor(u"Time", false);
    settings.timeWeight = u"Time";
    CPathSolver solver(BusyCity().GetNetwork(), settings);
    CW32UICntxNull context;
    for (const std::vector<SStopPosition>& trip : trips)
        solver.Run(trip, context, makeClock);
    double byTheClock = 0;
    double usual = 0;
    for (auto _ : state)
        for (const std::vector<SStopPosition>& trip : trips) {
            byTheClock += TimeInMilliseconds([&] { solver.Run(trip, context, makeClock); });
            usual += TimeInMilliseconds([&] { solver.Run(trip, context); });
        }
    state.counters["mean ms"] =
        byTheClock / static_cast<double>(static_cast<size_t>(state.iterations()) * trips.size());
    state.counters["times usual"] = byTheClock / usual;
}
BENCHMARK(RouteByTheClock)->Unit(benchmark::kMillisecond);

/// The first route after a dataset was opened, and how much longer it takes than the same one again: that is
/// spent on reading.
void FirstRoute(benchmark::State& state, Place place) {
    CStreetsNetDataSourceI& network = place().GetNetwork();
    const std::vector<std::vector<SStopPosition>> trips = MakeTrips(place().GetLevel(), 20);
    CW32UICntxNull context;
    double first = 0;
    double again = 0;
    for (auto _ : state)
        for (const std::vector<SStopPosition>& trip : trips) {
            network.ReleaseCaches();
            std::optional<CPathSolver> solver;
            first += TimeInMilliseconds(
                [&] { solver.emplace(network, SettingsFor(u"Time", false)).Run(trip, context); });
            again += TimeInMilliseconds([&] { solver->Run(trip, context); });
        }
    const auto routes = static_cast<double>(static_cast<size_t>(state.iterations()) * trips.size());
    state.counters["mean ms"] = first / routes;
    state.counters["reading ms"] = (first - again) / routes;
}
BENCHMARK_CAPTURE(FirstRoute, City, City)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(FirstRoute, Town, Town)->Unit(benchmark::kMillisecond);

// What can be reached from the middle within so many minutes. The time grows in step with the number of
// streets.

void ReachStreets(benchmark::State& state, Place place) {
    CSearchLevel level(place().GetLevel(), {.impedance = u"Time"});
    const std::vector<float> limits{static_cast<float>(state.range(0)) * 60};
    size_t edges = 0;
    for (auto _ : state) {
        CDTWave wave(level, Travel::forward, limits);
        wave.AddStart({place().GetLevel().GetEdgeCount() / 2, 50});
        while (wave.Step()) {
        }
        edges = wave.GetPortions(0).size();
    }
    state.counters["edges"] = static_cast<double>(edges);
}

/// With the outline, on the lowest level only or on both.
void Area(benchmark::State& state, Place place, bool usesUpperLevel) {
    CStreetsNetDataSourceI& network = place().GetNetwork();
    const CDTInputsI inputs{.start = PlaceOn(place().GetLevel(), place().GetLevel().GetEdgeCount() / 2),
                            .limits = {static_cast<float>(state.range(0)) * 60},
                            .usesUpperLevels = usesUpperLevel};
    XJ::CProgressIndI progress;
    CW32UICntxNull context;
    CDriveTimeSolver solver(network, {.impedance = u"Time"});
    solver.Solve(inputs, progress, context.GetBreaker());  // reads the streets
    for (auto _ : state)
        benchmark::DoNotOptimize(solver.Solve(inputs, progress, context.GetBreaker()));
}

void SetMinutes(benchmark::internal::Benchmark* measured) {
    measured->ArgName("minutes")->Arg(15)->Arg(30)->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(ReachStreets, City, City)->Apply(SetMinutes);
BENCHMARK_CAPTURE(ReachStreets, Town, Town)->Apply(SetMinutes);
BENCHMARK_CAPTURE(Area, City, City, false)->Apply(SetMinutes);
BENCHMARK_CAPTURE(Area, CityOnTwoLevels, City, true)->Apply(SetMinutes);
BENCHMARK_CAPTURE(Area, TownOnTwoLevels, Town, true)->Apply(SetMinutes);

}  // namespace
