#include <algorithm>

#include <benchmark/benchmark.h>

#include "costs/turns/turn_index.h"
#include "network/writer/turn_writer.h"

// Searches ask about turns over several edges at every edge that they settle, and for every edge that they
// may go on to. One edge in fifty has such turns. Asking may cost a few nanoseconds for the others, and no
// memory.

namespace {

constexpr uint32_t kEdges = 1 << 20;

/// Turns from every 50th edge over the next ones.
CTurnsIndexI& Index() {
    static CBlockCache cache(size_t{64} << 20);
    static const std::vector<std::byte> file = [] {
        std::vector<writer::Manoeuvre> turns;
        for (uint32_t edge = 0; edge + 2 < kEdges; edge += 50)
            turns.push_back({edge, edge + 1, edge + 2});
        return writer::WriteTurns(turns);
    }();
    static CTurnsDatabaseIm database(CCompStream{MakeMemorySource(file)}, cache);
    return database.GetIndex(0);
}

void SettleEdges(benchmark::State& state) {
    CTurnsIndexI& index = Index();
    index.OpenCursor(0, TurnOrder::reversed);
    const auto step = static_cast<uint32_t>(state.range(0));
    uint32_t driven = 0;
    uint32_t edge = 1;
    for (auto _ : state) {
        edge = (edge + step) % (kEdges - 2);
        const CTurnsCursorI cursor = index.OpenCursor(edge, TurnOrder::reversed);
        if (cursor.IsEmpty()) continue;
        for (CCTBrowserI& turn : cursor.GetBrowsers(edge + 1))
            driven += turn.Advance(edge) == CCTBrowserI::State::goesOn &&
                      turn.Advance(edge - 1) == CCTBrowserI::State::complete;
    }
    benchmark::DoNotOptimize(driven);
}
BENCHMARK(SettleEdges)->ArgName("step")->Arg(7)->Arg(50);  // few with turns; all of them

}  // namespace
