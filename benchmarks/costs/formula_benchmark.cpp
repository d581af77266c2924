#include <benchmark/benchmark.h>

#include "costs/formulas/formula_weight.h"

// The values of a weight are computed once for each street that a search reaches. A formula may cost some
// nanoseconds more than the same arithmetic written out in C++.

namespace {

CNetWeightsCollectionI MakeWeights() {
    CNetWeightsCollectionI weights;
    for (const char16_t* name : {u"Length", u"Speed"})
        weights.AddEdgeWeight(
            {.name = name, .edge = [](uint32_t street) { return static_cast<double>(street + 1); }});
    return weights;
}

void Evaluate(benchmark::State& state, const CWeightsEvalI& weight) {
    uint32_t street = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(weight(++street));
}

void WeightByHand(benchmark::State& state) {
    const CNetWeightsCollectionI weights = MakeWeights();
    Evaluate(state, [length = weights.GetWeight(0).edge, speed = weights.GetWeight(1).edge](uint32_t street) {
        return length(street) / speed(street) * 60;
    });
}
BENCHMARK(WeightByHand);

void WeightByFormula(benchmark::State& state) {
    Evaluate(state, CompileFormulaWeight(u"Length / Speed * 60", MakeWeights())->edge);
}
BENCHMARK(WeightByFormula);

}  // namespace
