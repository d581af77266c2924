#include <algorithm>
#include <random>

#include <benchmark/benchmark.h>

#include "country.h"
#include "network/source/data_source.h"
#include "routing/places/flag_creator.h"

// Points are put on the streets of a network with a million edges: anywhere, and in a small and a large town
// whose blocks are known after a while.

namespace {

void PutPointsOnStreets(benchmark::State& state) {
    CStreetsNetDataSourceI network({.path = Country::Get().GetPath("city.rs")});
    CStreetMap map(network.GetLevel(0), network.GetDataset());
    CRtFlagCreatorI creator(map);
    const auto size = static_cast<double>(state.range(0));
    std::mt19937 random(1);
    std::uniform_real_distribution<double> column(0, std::min<double>(size, Country::kColumns - 1));
    std::uniform_real_distribution<double> row(0, std::min<double>(size, Country::kRows - 1));
    int64_t placed = 0;
    for (auto _ : state)
        placed += creator
                      .CreateFlag({.point = {10 + column(random) * Country::kCell,
                                             50 + row(random) * Country::kCell}})
                      .has_value();
    state.counters["placed"] = static_cast<double>(placed) / static_cast<double>(state.iterations());
}
BENCHMARK(PutPointsOnStreets)->ArgName("cells")->Arg(20)->Arg(300)->Arg(1000)->Unit(benchmark::kMicrosecond);

}  // namespace
