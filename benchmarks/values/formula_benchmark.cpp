/*
 * Times the same cost calculation over all records of Streets, once as C++ and once as a compiled
 * formula. AddCosts holds the shared loop and adds up what the given function returns for each
 * record. The sum is shown as a counter, so the results of both ways can be compared as well as
 * their times.
 */
#include <benchmark/benchmark.h>

#include "records.h"
#include "values/formulas/formula_field.h"

// The cost of a street is computed whenever a search reaches it. A formula may cost three times as much as
// the same arithmetic written out in C++ over the same fields.

namespace {

template <class Compute>
void AddCosts(benchmark::State& state, Compute compute) {
    static Streets streets;
    for (auto _ : state) {
        double total = 0.0;
        streets.ForEach([&](XJ::CSTRecordI& street) { total += compute(street); });
        benchmark::DoNotOptimize(total);
        state.counters["total"] = total;
    }
}

void CostByHand(benchmark::State& state) {
    AddCosts(state, [](XJ::CSTRecordI& street) {
        const CRDataType* length = street.GetValue(Streets::kLength);
        const auto* miles = length ? length->Get<double>() : nullptr;
        const CRDataType* speed = street.GetValue(Streets::kSpeed);
        const auto* milesPerHour = speed ? speed->Get<int32_t>() : nullptr;
        // A missing value or a speed of 0 counts as no cost. Otherwise 5 miles at 50 miles per
        // hour give 5 / 50 * 60 = 6 minutes.
        if (!miles || !milesPerHour) return 0.0;
        return *milesPerHour == 0 ? 0.0 : *miles / *milesPerHour * 60;
    });
}
BENCHMARK(CostByHand)->Unit(benchmark::kMillisecond);

void CostByFormula(benchmark::State& state) {
    CFormulaFieldFactory formulas{.tableName = u"Streets",
                                  .fields = {{u"Length", Streets::kLength, {.type = CDFieldType::FLOAT64}},
                                             {u"Speed", Streets::kSpeed, {.type = CDFieldType::INT32}}},
                                  .attributes = {},
                                  .otherTables = {},
                                  .lineLength = {}};
    // Compiled once ahead of the loop, so the time covers evaluation alone.
    std::optional<CFormulaFieldI> cost =
        formulas.Compile(FormulaKind::number, u"Streets.Length / Streets.Speed * 60");
    CRDataType room;
    AddCosts(state, [&](XJ::CSTRecordI& street) {
        const CRDataType* value = cost->Evaluate(street, cost->GetFields(), room);
        return value ? *value->Get<double>() : 0.0;
    });
}
BENCHMARK(CostByFormula)->Unit(benchmark::kMillisecond);

}  // namespace
