/*
 * Times a query with one long IN list, with an index and without. GetFiles builds the table and
 * its index in memory once, and SelectByList opens them, then runs the query and reads all its
 * results in each iteration. The two benchmarks differ only in whether the index is added.
 */
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "blockdb/index/attribute_index.h"
#include "blockdb/index/indexes.h"
#include "blockdb/index/query_processor.h"
#include "blockdb/storage/database/block_set.h"
#include "blockdb/storage/database/database.h"
#include "blockdb/storage/streams/byte_source.h"
#include "blockdb/storage/writer/index_writer.h"
#include "blockdb/storage/writer/table_writer.h"

// Directions look up all edges of a route by one IN list. It takes time in step with its length, whether an
// index answers it or every record is tested.

namespace {

constexpr int32_t kRecords = 100'000;

struct Files {
    std::vector<std::byte> table;
    std::vector<std::byte> index;
};

const Files& GetFiles() {
    static const Files files = [] {
        std::vector<int32_t> edges;
        // Even numbers only, from 0 to 199,998, so odd numbers in a query match nothing.
        for (int32_t i = 0; i < kRecords; ++i)
            edges.push_back(i * 2);
        writer::Table table;
        table.SetBlocks(kRecords, 1000);
        table.AddIntegers("EDGE", edges);
        return Files{writer::WriteTable(table), writer::WriteAttributeIndex(writer::IndexNumbers(0, edges))};
    }();
    return files;
}

std::unique_ptr<CCompStream> Open(const std::vector<std::byte>& file) {
    return std::make_unique<CCompStream>(MakeMemorySource(file));
}

/// As many numbers as the benchmark asks for, in no order.
std::u16string MakeQuery(int64_t count) {
    std::u16string query = u"EDGE IN (0";
    for (int64_t i = 1; i < count; ++i) {
        // 7919 shares no factor with 100,000, so the numbers do not repeat within a list: 7919,
        // 15838, and for i = 13, 102,947 becomes 2947. The full list holds each number below
        // 100,000 once, and its 50,000 even ones are found.
        const std::string number = std::to_string(i * 7919 % kRecords);
        query.append(u", ").append(number.begin(), number.end());
    }
    return query + u")";
}

void SelectByList(benchmark::State& state, bool hasIndex) {
    // Declared first, so that it outlives the index and the query processor, which are built on
    // it.
    const auto database = MakeCounted<CKTLLDatabaseXI>(Open(GetFiles().table), CKTLLDatabaseXI::Options{});
    CKTIndexesI indexes;
    if (hasIndex) indexes.Add(std::make_unique<CKTIndexImpl2>(Open(GetFiles().index), *database));
    const CKTQueryProcessorI queries(*database, indexes);
    const auto blocks = database->GetBlockSet(1);
    const std::u16string query = MakeQuery(state.range(0));
    size_t found = 0;
    for (auto _ : state) {
        // Reset each time, so the counter tells the matches of one query and should be equal in
        // both benchmarks.
        found = 0;
        auto browser = queries.Query(query, blocks);
        // Results come block by block, so the query is done only when Next returns nothing.
        while (const std::optional<CKTBrowsedBlock> block = browser.Next())
            found += block->records.size();
    }
    state.counters["found"] = static_cast<double>(found);
}

void SelectByIndex(benchmark::State& state) {
    SelectByList(state, true);
}
BENCHMARK(SelectByIndex)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(benchmark::kMillisecond);

void SelectByTestingRecords(benchmark::State& state) {
    SelectByList(state, false);
}
BENCHMARK(SelectByTestingRecords)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(benchmark::kMillisecond);

}  // namespace
