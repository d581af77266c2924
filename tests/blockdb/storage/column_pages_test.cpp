/*
 * Checks that records can be read in any order from columns too long to be decoded in one go. The
 * first test writes a whole table, opens it and shows records from distant places. The second
 * drives CColumnPages directly with a decoder that counts records and can be told to fail once.
 */
#include "blockdb/storage/database/column_pages.h"

#include <new>
#include <numeric>
#include <string>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/table_writer.h"

// Columns of more records than are decoded at once.

namespace {

using writer::Generation;

TEST(ColumnPages, HaveTheirValuesInAnyOrder) {
    constexpr int32_t kRecords = 150'000;
    std::vector<int32_t> numbers;
    std::vector<std::string> texts;
    std::vector<writer::Shape> lines;
    for (int32_t i = 0; i < kRecords; ++i) {
        numbers.push_back(i);
        // The two halves differ in length of text and in shape, so a value taken from the wrong
        // part of the column is noticed.
        texts.push_back(i < kRecords / 2 ? std::string(40, 'x') : "y");
        lines.push_back(i < kRecords / 2 ? writer::Shape{{{3, 0}, {3, 5}}} : writer::Shape{{{i, 7}, {i, 9}}});
    }
    for (const Generation generation : {Generation::first, Generation::second}) {
        writer::Table table{.generation = generation};
        table.SetBlocks(kRecords, kRecords);
        table.AddIntegers("number", numbers);
        table.AddTexts("text", texts);
        table.AddLines("line", lines, 1.0);
        const std::vector<std::byte> file = writer::WriteTable(table);
        const std::vector<std::byte> extents(16);
        const auto database =
            OpenTable(file, {.spatialStream = std::make_unique<CCompStream>(MakeMemorySource(extents))});
        const auto block = database->GetBlockSet(1)->GetBlock(0);
        // Starts at the end and jumps back and forth, with 65'535 and 65'536 on either side of a
        // multiple of 2^16. Record 131'072 is in the second half and must show as "131072; y;
        // 131072,7 131072,9".
        for (const uint32_t record : {kRecords - 1, 0, 65'536, 65'535, 131'072, 70'000, 1}) {
            const std::string number = std::to_string(record);
            const std::string rest =
                record < kRecords / 2 ? texts[0] + "; 3,0 3,5" : "y; " + number + ",7 " + number + ",9";
            EXPECT_EQ(ShowRecord(*block, record), number + "; " + rest);
        }
    }
}

/// Its numbers are those of the records.
struct CountingDecoder {
    using Page = std::vector<uint32_t>;

    // Clears the flag before throwing, so exactly one start fails each time the test sets it.
    void Start(CCompStream&) {
        next = 0;
        if (std::exchange(isRefused, false)) throw std::bad_alloc();
    }
    uint64_t GetMostBytes(uint64_t records) const { return records * sizeof(uint32_t); }
    // Carries on where the previous read ended: after a start, reading 3 and then 2 records gives
    // 0, 1, 2 and 3, 4.
    Page Read(CCompStream&, uint32_t records) {
        Page page(records);
        std::iota(page.begin(), page.end(), std::exchange(next, next + records));
        return page;
    }
    void Finish() {}

    // A reference, so the test can still set it after handing the decoder over.
    bool& isRefused;
    uint32_t next = 0;
};

TEST(ColumnPages, AreReadAgainAfterAFailureThatHasPassed) {
    constexpr uint32_t kRecords = 200'000;
    CCompStream stream(MakeMemorySource({}));
    CBlockCache cache(0);  // keeps the last page only
    CItemsRead itemsRead(stream, kRecords);
    bool isRefused = false;
    CColumnPages pages({stream, cache, itemsRead, 0, 0, kRecords}, CountingDecoder{isRefused});
    const auto read = [&](uint32_t record) { return pages.Look(record)[pages.GetIndex(record)]; };
    EXPECT_EQ(read(70'000), 70'000u);
    // Record 5 lies before the page just read, so the decoder has to start again and meets the
    // failure. The reads after it must be right, as if it had never happened.
    isRefused = true;
    EXPECT_THROW(read(5), std::bad_alloc);
    EXPECT_EQ(read(140'000), 140'000u);
    EXPECT_EQ(read(5), 5u);
}

}  // namespace
