#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "blockdb/storage/database/block_set.h"
#include "blockdb/storage/database/database.h"
#include "blockdb/storage/streams/byte_source.h"
#include "blockdb/storage/writer/table_writer.h"

// Directions look up all edges of a route by one IN list. It takes time in step with its length, whether an
// index answers it or every record is tested.

namespace {

constexpr int32_t kRecords = 100'000;

const std::vector<std::byte>& TableFile() {
    static const std::vector<std::byte> file = [] {
        std::vector<int32_t> values;
        for (int32_t i = 0; i < kRecords; ++i)
            values.push_back(i * 2);
        writer::Table table;
        table.SetBlocks(kRecords, 1000);
        table.AddIntegers("EDGE", values);
        return writer::WriteTable(table);
    }();
    return file;
}

/// As many numbers as the benchmark asks for, in no order.
std::u16string MakeQuery(std::u16string_view field, int64_t count) {
    std::u16string query(field);
    query += u" IN (0";
    for (int64_t i = 1; i < count; ++i) {
        const std::string number = std::to_string(i * 7919 % kRecords);
        query.append(u", ").append(number.begin(), number.end());
    }
    return query + u")";
}

void SelectByList(benchmark::State& state, std::u16string_view field) {
    const auto database = MakeCounted<CKTLLDatabaseXI>(
        std::make_unique<CCompStream>(MakeMemorySource(TableFile())),
        CKTLLDatabaseXI::Options{.spatialStream = nullptr, .indexPath = {}, .objectIdName = u"ID"});
    const auto blocks = database->GetBlockSet(1);
    const std::u16string query = MakeQuery(field, state.range(0));
    size_t found = 0;
    for (auto _ : state) {
        found = 0;
        auto browser = database->GetQueryProcessor()->Query(query, blocks);
        while (const std::optional<CKTBrowsedBlock> block = browser.Next())
            found += block->records.size();
    }
    state.counters["found"] = static_cast<double>(found);
}

void SelectByIndex(benchmark::State& state) {
    SelectByList(state, u"ID");
}
BENCHMARK(SelectByIndex)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(benchmark::kMillisecond);

void SelectByTestingRecords(benchmark::State& state) {
    SelectByList(state, u"EDGE");
}
BENCHMARK(SelectByTestingRecords)->RangeMultiplier(10)->Range(1000, 100'000)->Unit(benchmark::kMillisecond);

}  // namespace
