/*
 * Times opening a street table with one read, and reading one record from each block, and reports
 * the memory held by the open set. FileOf writes the table for each size once, before the timed
 * loop starts, and the benchmarks share it.
 */
#include <cmath>
#include <map>

#include <benchmark/benchmark.h>
#include <malloc.h>

#include "blockdb/storage/database/open_streets.h"
#include "blockdb/storage/writer/network.h"
#include "support/temporary_folder.h"

// A table of a million streets may take a few times as long to open as one of a thousand, and no more memory
// than its block set keeps and 4 bytes for each column of each block.

namespace {

constexpr uint32_t kRecordsPerBlock = 1000;

/// A made-up town as a file.
class StreetFile {
public:
    explicit StreetFile(int64_t streets) {
        // A grid has about two streets for each junction, so a side is the root of half the
        // streets, rounded up. For 1000 streets that is 22.4, cut to 22, plus 1 = 23.
        const auto side = static_cast<int>(std::sqrt(static_cast<double>(streets) / 2)) + 1;
        const writer::Network town = writer::MakeGrid(side, side, 1);
        folder_.Write(kName, writer::WriteTable(writer::MakeStreetTable(town, kRecordsPerBlock)));
    }

    CMyUnkPtr<CKTBlockSetI> Open() const { return OpenStreets(folder_.Path(kName)); }

private:
    static constexpr const char* kName = "streets.tgx";

    // Owns the file, so the table can be opened as long as this object lives.
    TemporaryFolder folder_{};
};

const StreetFile& FileOf(benchmark::State& state) {
    static std::map<int64_t, StreetFile> files;
    // The file is made only if its size is new. A map does not move its entries, so the references
    // handed out stay valid.
    return files.try_emplace(state.range(0), state.range(0)).first->second;
}

void ReadRecord(CKTBlockSetI& blocks, uint32_t number) {
    constexpr uint32_t kName = 1;
    const auto block = blocks.GetBlock(number);
    // The record set holds only the column kName, which is therefore value 0 of the record.
    const auto record = block->CreateRecordSet(std::array{kName})->GetRecord(block->GetRecordCount() / 2);
    benchmark::DoNotOptimize(record->GetValue(0));
}

void OpenAndReadARecord(benchmark::State& state) {
    const StreetFile& file = FileOf(state);
    for (auto _ : state) {
        const auto blocks = file.Open();
        ReadRecord(*blocks, blocks->GetDatabase().GetRecords().GetBlockCount() / 2);
    }
}
BENCHMARK(OpenAndReadARecord)->Arg(1000)->Arg(1'000'000)->Unit(benchmark::kMicrosecond);

void ReadARecordOfEachBlock(benchmark::State& state) {
    constexpr uint32_t kKeptBlocks = 10;
    const StreetFile& file = FileOf(state);
    // Taken before the table is opened, so that the difference after the loop, while blocks is
    // still alive, includes all that the open set keeps.
    const size_t before = mallinfo2().uordblks;
    const auto blocks = file.Open()->GetDatabase().GetBlockSet(kKeptBlocks);
    const uint32_t count = blocks->GetDatabase().GetRecords().GetBlockCount();
    for (auto _ : state)
        for (uint32_t number = 0; number < count; ++number)
            ReadRecord(*blocks, number);
    state.SetItemsProcessed(state.iterations() * count);
    state.counters["KiB held"] = static_cast<double>(mallinfo2().uordblks - before) / 1024;
}
BENCHMARK(ReadARecordOfEachBlock)->Arg(100'000)->Arg(1'000'000)->Unit(benchmark::kMillisecond);

}  // namespace
