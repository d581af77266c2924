/*
 * Times how long it takes to find the value of an edge at a moment, from a timetable and from a
 * layered file. Both benchmarks write their data first and pass a function to Measure, which asks
 * both the same prepared questions.
 */
#include <random>
#include <vector>

#include <benchmark/benchmark.h>

#include "costs/timetables/evaluator_factory.h"
#include "network/writer/layers_writer.h"
#include "network/writer/timetable_writer.h"
#include "support/temporary_folder.h"

// A search that leaves at 7:50 asks for the time of every edge that it looks at, of which a tenth has values
// that depend on it.

namespace {

using namespace std::chrono_literals;

// Edges are numbered up to twice this, so questions and layers run to 2 * kStreets.
constexpr uint32_t kStreets = 50'000;
constexpr double kFirstMonday = 45474;
constexpr std::chrono::local_seconds kMonday(std::chrono::local_days(std::chrono::year(2024) / 7 / 1));

template <class Evaluate>
void Measure(benchmark::State& state, Evaluate evaluate) {
    std::mt19937 random(1);
    // 65,536 questions, made before the timed loop. Sixteen share each second, so the times move
    // on from 7:50:00 to 8:58:15.
    std::vector<std::pair<uint32_t, std::chrono::local_seconds>> questions(1 << 16);
    for (uint32_t i = 0; i < questions.size(); ++i)
        questions[i] = {static_cast<uint32_t>(random() % (2 * kStreets)),
                        kMonday + 7h + 50min + std::chrono::seconds(i / 16)};
    for (auto _ : state)
        for (const auto& [edge, moment] : questions)
            benchmark::DoNotOptimize(evaluate(edge, moment));
    state.SetItemsProcessed(state.iterations() * static_cast<int64_t>(questions.size()));
}

void Table(benchmark::State& state) {
    std::vector<writer::TimetableRow> rows;
    // Three rows for every tenth street, 15,000 in all; the other streets have none.
    for (uint32_t street = 0; street < kStreets; street += 10) {
        rows.push_back({street, 0x808011C0, 0x00803240, 1});
        rows.push_back({street, 0x80801400, 0x008034C0, 2});
        rows.push_back({street, 0x00000580, 0x00000180, 3});
    }
    // Declared before the factory, so the folder is removed only after the factory is gone.
    const TemporaryFolder folder;
    writer::WriteTimetable(folder.Native(), "times", rows, "Value", 1000);
    CBlockCache cache(64 << 20);
    CRtEvaluatorFactory factory({{u"Time", STimeDomain::Element::edge, folder.Path("times.rdc")}}, cache);
    const CNetWeightsCollectionI weights;
    Measure(state,
            factory.CreateEvaluator(u"Time", {0, STimeDomain::Element::edge, kStreets, weights, nullptr}));
}
BENCHMARK(Table);

/// A layer for every quarter of an hour of a week.
void LayeredFile(benchmark::State& state) {
    constexpr uint32_t kLayers = 4 * 24 * 7;
    writer::LayeredLevel level{.elements = 2 * kStreets, .elementsPerBlock = 4096, .isSequence = true};
    for (uint32_t i = 0; i < kLayers; ++i) {
        // Each layer lasts a 96th of a day and ends where the next begins. Layer 28 starts at 28 /
        // 96 of the first day, which is 7:00.
        writer::TimeLayer layer{.slice = {writer::TimeSlice::Kind::periodic, kFirstMonday + i / 96.0,
                                          kFirstMonday + (i + 1) / 96.0, 7},
                                .numbers = {}};
        // Only layers 28 to 39, from 7:00 to 10:00, get numbers. The questions fall into layers 31
        // to 35; the others stay empty but still have their slices in the file.
        const bool isAsked = i >= 7 * 4 && i < 10 * 4;
        for (uint32_t edge = 0; isAsked && edge < level.elements; edge += 10)
            layer.numbers[edge] = i;
        level.layers.push_back(std::move(layer));
    }
    const std::vector<std::byte> file = writer::WriteLayeredFile({level});
    CBlockCache cache(64 << 20);
    CRdtReader reader(CCompStream(MakeMemorySource(file)), cache);
    Measure(state, [&](uint32_t edge, std::chrono::local_seconds time) {
        return reader.GetLevel(0).Evaluate(edge, time);
    });
}
BENCHMARK(LayeredFile);

}  // namespace
