#include <algorithm>
#include <random>
#include <unordered_map>
#include <vector>

#include <benchmark/benchmark.h>

#include "blockdb/index/attribute_index.h"
#include "blockdb/storage/database/database.h"
#include "blockdb/storage/writer/index_writer.h"
#include "blockdb/storage/writer/table_writer.h"

// An index of a million records with different numbers.

namespace {

constexpr int32_t kRecords = 1'000'000;

class NumberTable {
public:
    /// The numbers lie at random distances from each other, `distance` on average.
    explicit NumberTable(int64_t distance) {
        std::mt19937 random(1);
        int32_t key = 0;
        for (int32_t record = 0; record < kRecords; ++record) {
            values.push_back(key);
            key += static_cast<int32_t>(random() % static_cast<uint32_t>(2 * distance - 1)) + 1;
        }
        std::ranges::shuffle(values, random);
        keys = values;
        std::ranges::shuffle(keys, random);

        writer::Table table;
        table.SetBlocks(values.size(), 1000);
        table.AddIntegers("ID", values);
        file_ = writer::WriteTable(table);
        writer::AttributeIndex source = writer::IndexNumbers(0, values);
        source.blockSize = 4096;
        indexFile_ = writer::WriteAttributeIndex(source);
        database_ = MakeCounted<CKTLLDatabaseXI>(std::make_unique<CCompStream>(MakeMemorySource(file_)),
                                                 CKTLLDatabaseXI::Options{});
    }
    CKTIndexImpl2 OpenIndex() const {
        return CKTIndexImpl2(std::make_unique<CCompStream>(MakeMemorySource(indexFile_)), *database_);
    }

    std::vector<int32_t> values;  ///< of the records, in random order
    std::vector<int32_t> keys;    ///< the same in another order

private:
    std::vector<std::byte> file_;
    std::vector<std::byte> indexFile_;
    CMyUnkPtr<CKTLLDatabaseXI> database_;
};

const NumberTable& TableOf(int64_t distance) {
    static std::unordered_map<int64_t, NumberTable> tables;
    return tables.try_emplace(distance, distance).first->second;
}

// Single numbers in random order, when all index blocks are decoded, beside a hash map of the same numbers.
// The argument is the distance between them.

void FindInIndex(benchmark::State& state) {
    const NumberTable& table = TableOf(state.range(0));
    CKTIndexImpl2 index = table.OpenIndex();
    const auto findAll = [&] {
        uint32_t sum = 0;
        for (const int32_t key : table.keys)
            if (const auto records = index.FindRecords(key)) sum += records->front().index;
        benchmark::DoNotOptimize(sum);
    };
    findAll();
    for (auto _ : state)
        findAll();
    state.SetItemsProcessed(state.iterations() * kRecords);
}
BENCHMARK(FindInIndex)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

void FindInHashMap(benchmark::State& state) {
    const NumberTable& table = TableOf(state.range(0));
    std::unordered_map<uint32_t, uint32_t> records;
    for (const int32_t value : table.values)
        records.emplace(value, records.size());
    for (auto _ : state) {
        uint32_t sum = 0;
        for (const int32_t key : table.keys)
            sum += records.find(static_cast<uint32_t>(key))->second;
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * kRecords);
}
BENCHMARK(FindInHashMap)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

/// The time grows in step with the length of the list.
void FindAList(benchmark::State& state) {
    const NumberTable& table = TableOf(1);
    const std::vector<CRDataType> values(table.keys.begin(), table.keys.begin() + state.range(0));
    CKTIndexImpl2 index = table.OpenIndex();
    for (auto _ : state)
        benchmark::DoNotOptimize(index.Evaluate(ClauseKind::equal, values));
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(FindAList)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

}  // namespace
