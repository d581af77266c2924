/*
 * Compares two ways of reading the same values at random: from one vector for each block, and from
 * a single flat vector. The level is written to memory, opened again as a database, and its
 * formula is worked out block by block before any timing starts. What is timed is therefore the
 * indexing and the memory access, not the formula. Both benchmarks go through ReadAll and differ
 * in the function that turns a street number into a value.
 */
#include <algorithm>
#include <numeric>
#include <random>

#include <benchmark/benchmark.h>

#include "blockdb/storage/database/database.h"
#include "blockdb/storage/writer/network.h"
#include "tables/network_level.h"

// Numbers that a formula gives for the streets of a level, read in random order from columns that stand in
// memory, beside a plain array of the same numbers.

namespace {

// The writer gets this size and ReadColumns divides by it, so every block but the last must hold
// exactly this many rows. Street 2345 is then row 345 of block 2.
constexpr uint32_t kPerBlock = 1000;

class Level {
public:
    Level() : file_(WriteTable(writer::MakeStreetTable(writer::MakeGrid(700, 700, 1), kPerBlock))) {
        const auto database = MakeCounted<CKTLLDatabaseXI>(
            std::make_unique<CCompStream>(MakeMemorySource(file_)), CKTLLDatabaseXI::Options{});
        const auto table = MakeCounted<CNetLevelCommonDB>(database->GetBlockSet(1),
                                                          CFormulaFieldFactory{.tableName = u"streets",
                                                                               .fields = {},
                                                                               .attributes = {},
                                                                               .otherTables = {},
                                                                               .lineLength = {}});
        table->AddFormulaField(u"Pace", FormulaKind::number, u"60 / streets.SPEED");
        for (uint32_t block = 0; block < table->GetBlockCount(); ++block) {
            columns.push_back(table->ReadNumbers(block, 0).numbers);
            numbers.insert(numbers.end(), columns.back().begin(), columns.back().end());
        }
        order.resize(numbers.size());
        std::iota(order.begin(), order.end(), 0);
        // The fixed seed gives both benchmarks the same order, in which each street comes once.
        std::ranges::shuffle(order, std::mt19937(1));
    }

    std::vector<std::vector<double>> columns;  ///< of each block
    std::vector<double> numbers;
    std::vector<uint32_t> order;

private:
    std::vector<std::byte> file_;
};

template <class Read>
void ReadAll(benchmark::State& state, Read read) {
    // Built once for each type of Read, so repeated calls by the library reuse it, while the two
    // benchmarks have a level each.
    static const Level level;
    for (auto _ : state) {
        double sum = 0;
        for (const uint32_t street : level.order)
            sum += read(level, street);
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * static_cast<int64_t>(level.order.size()));
}

void ReadColumns(benchmark::State& state) {
    ReadAll(state, [](const Level& level, uint32_t street) {
        return level.columns[street / kPerBlock][street % kPerBlock];
    });
}
BENCHMARK(ReadColumns)->Unit(benchmark::kMillisecond);

void ReadArray(benchmark::State& state) {
    ReadAll(state, [](const Level& level, uint32_t street) { return level.numbers[street]; });
}
BENCHMARK(ReadArray)->Unit(benchmark::kMillisecond);

}  // namespace
