/*
 * Times three operations of a bit vector at random places, for three sizes. Measuring a fixed
 * number of places at each size shows whether the cost of one access grows with the set.
 */
#include <random>
#include <vector>

#include <benchmark/benchmark.h>

#include "framework/util/bit_vector.h"

// Access at random places must not grow with the set: the blocks of a country are millions.

namespace {

template <class Access>
void MeasureAtRandom(benchmark::State& state, Access access) {
    const auto size = static_cast<uint32_t>(state.range(0));
    std::mt19937 random(1);
    CBitVector bits(size);
    // Places may be drawn twice, so at most a quarter of the bits are set.
    for (uint32_t i = 0; i < size / 4; ++i)
        bits.Set(static_cast<uint32_t>(random() % size));
    std::vector<uint32_t> places(4096);
    // Places stay below GetCount() for all three operations, so that they share one way of
    // choosing them.
    for (uint32_t& place : places)
        place = static_cast<uint32_t>(random() % bits.GetCount());
    for (auto _ : state)
        for (const uint32_t place : places)
            benchmark::DoNotOptimize(access(bits, place));
    state.SetItemsProcessed(state.iterations() * static_cast<int64_t>(places.size()));
}

void Sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(10'000)->Arg(1'000'000)->Arg(100'000'000);
}

BENCHMARK_CAPTURE(MeasureAtRandom, Rank, [](const CBitVector& bits, uint32_t place) {
    return bits.Rank(place);
})->Apply(Sizes);
BENCHMARK_CAPTURE(MeasureAtRandom, Select, [](const CBitVector& bits, uint32_t place) {
    return bits.Select(place);
})->Apply(Sizes);
// Changes the vector, unlike the other two. After the first pass over the places their bits are
// already set, so later passes set them again.
BENCHMARK_CAPTURE(MeasureAtRandom, Set, [](CBitVector& bits, uint32_t place) {
    bits.Set(place);
    return place;
})->Apply(Sizes);

}  // namespace
