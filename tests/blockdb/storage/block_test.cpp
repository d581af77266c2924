#include "blockdb/storage/database/block.h"

#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/table_writer.h"

namespace {

/// Blocks of three records: a number, a text and a line, which every third record lacks.
std::vector<std::byte> WriteBlocks(uint32_t blocks) {
    std::vector<int32_t> numbers;
    std::vector<std::string> texts;
    std::vector<writer::Shape> lines;
    for (int32_t i = 0; i < static_cast<int32_t>(3 * blocks); ++i) {
        numbers.push_back(i);
        texts.push_back("text " + std::to_string(i));
        lines.push_back(i % 3 == 2 ? writer::Shape() : writer::Shape{{{i, 0}, {i, 5}}});
    }
    writer::Table table;
    table.SetBlocks(numbers.size(), 3);
    table.AddIntegers("number", numbers);
    table.AddTexts("text", texts);
    table.AddLines("line", lines, 1.0);
    return writer::WriteTable(table);
}

TEST(Block, RefillsTheRecordsThatNobodyHolds) {
    const std::vector<std::byte> file = WriteBlocks(1);
    const auto records = OpenTable(file)->GetBlockSet(1)->GetBlock(0)->CreateRecordSet(std::vector{1u, 2u});
    auto first = records->GetRecord(0);
    const auto second = records->GetRecord(1);
    EXPECT_EQ(Show(first->GetValue(0)), "text 0");
    EXPECT_EQ(Show(second->GetValue(0)), "text 1");
    EXPECT_EQ(records->GetRecord(1), second);

    const CMyUnkPtr<CShape32I> line = *first->GetValue(1)->Get<CMyUnkPtr<CShape32I>>();
    const auto* const released = first.Get();
    first.Release();
    const auto third = records->GetRecord(2);
    EXPECT_EQ(third.Get(), released);
    EXPECT_EQ(Show(third->GetValue(0)), "text 2");
    EXPECT_EQ(Show(third->GetValue(1)), "null");
    EXPECT_EQ(line->GetPart(0)[1], (SPoint32{0, 5}));
}

TEST(Block, AnswersOnlyWhatThereIs) {
    const std::vector<std::byte> file = WriteBlocks(1);
    const auto block = OpenTable(file)->GetBlockSet(1)->GetBlock(0);
    CXJExceptionImpl error;
    EXPECT_FALSE(block->CreateRecordSet(std::vector{0u, 3u}, &error));
    EXPECT_EQ(error.code, kXJUnexpected);

    const auto records = block->CreateRecordSet(std::vector{0u});
    error.code = 0;
    EXPECT_FALSE(records->GetRecord(3, &error));
    EXPECT_EQ(error.code, kXJUnexpected);
    EXPECT_EQ(records->GetRecord(0)->GetValue(1), nullptr);
}

TEST(Block, LivesAsLongAsItsShapes) {
    const std::vector<std::byte> file = WriteBlocks(1);
    CMyUnkPtr<CShape32I> line;
    {
        const auto records = OpenTable(file)->GetBlockSet(1)->GetBlock(0)->CreateRecordSet(std::vector{2u});
        line = *records->GetRecord(1)->GetValue(0)->Get<CMyUnkPtr<CShape32I>>();
    }
    EXPECT_EQ(line->GetPart(0)[1], (SPoint32{1, 5}));
}

// Which blocks are read again shows what the cache has dropped.
TEST(BlockSet, DropsTheOldestBlockThatNobodyHolds) {
    int reads = 0;
    const auto database = MakeCounted<CKTLLDatabaseXI>(
        std::make_unique<CCompStream>(std::make_unique<CountingSource>(WriteBlocks(4), reads), 1),
        CKTLLDatabaseXI::Options());
    const auto blocks = database->GetBlockSet(2);
    const auto isCached = [&](uint32_t number) {
        const auto block = blocks->GetBlock(number);
        const int before = reads;
        EXPECT_EQ(ShowRecord(*block, 0).substr(0, 2), std::to_string(3 * number) + ";");
        return reads == before;
    };

    EXPECT_FALSE(isCached(0));
    EXPECT_FALSE(isCached(1));
    EXPECT_TRUE(isCached(0));
    EXPECT_FALSE(isCached(2));  // in the place of 0
    EXPECT_TRUE(isCached(1));
    EXPECT_FALSE(isCached(0));  // in the place of 1

    const auto held = blocks->GetBlock(2);
    EXPECT_FALSE(isCached(1));  // in the place of 0: 2 is older, but held
    EXPECT_TRUE(isCached(2));

    const auto alsoHeld = blocks->GetBlock(1);
    EXPECT_FALSE(isCached(3));  // no place is free
    EXPECT_TRUE(isCached(1));
    EXPECT_TRUE(isCached(2));

    blocks->ClearCache();
    EXPECT_FALSE(isCached(1));
    EXPECT_EQ(ShowRecord(*alsoHeld, 1), "4; text 4; 4,0 4,5");
}

}  // namespace
