#include <benchmark/benchmark.h>

#include "records.h"
#include "values/queries/query.h"

// A filter runs once for every street of a network. It may cost three times as much as the same test written
// out in C++ over the same fields.

namespace {

template <class Test>
void CountMatches(benchmark::State& state, Test test) {
    static Streets streets;
    for (auto _ : state) {
        int64_t matches = 0;
        streets.ForEach([&](XJ::CSTRecordI& street) { matches += test(street); });
        benchmark::DoNotOptimize(matches);
        state.counters["matches"] = static_cast<double>(matches);
    }
}

void FilterByHand(benchmark::State& state) {
    CountMatches(state, [](XJ::CSTRecordI& street) {
        const CRDataType* roadClass = street.GetValue(Streets::kClass);
        const auto* text = roadClass ? roadClass->Get<CMyString>() : nullptr;
        if (!text || *text != u"2") return false;
        const CRDataType* speed = street.GetValue(Streets::kSpeed);
        const auto* number = speed ? speed->Get<int32_t>() : nullptr;
        return number && *number > 50;
    });
}
BENCHMARK(FilterByHand)->Unit(benchmark::kMillisecond);

void FilterByQuery(benchmark::State& state) {
    const std::vector<SQueryField> fields{{u"CLASS", Streets::kClass, QueryKind::text},
                                          {u"SPEED", Streets::kSpeed, QueryKind::number}};
    std::optional<CQueryOperI> query = CompileQuery(uR"(CLASS = "2" AND SPEED > "50")", fields);
    CountMatches(state, [&](XJ::CSTRecordI& street) { return query->Test(street); });
}
BENCHMARK(FilterByQuery)->Unit(benchmark::kMillisecond);

}  // namespace
