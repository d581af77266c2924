/*
 * Writes small tables in memory and reads them back by the path from database to block set, block,
 * record set and record, mostly comparing values as text. Much of it is about lifetime: released
 * records are filled again, shapes outlive the records and blocks they came from, and the block
 * cache drops only what nobody holds. The rest covers texts, null values, separated shapes, wrong
 * indexes and a damaged column. Where caching matters, a source that counts its reads shows
 * whether data was fetched again.
 */
#include "blockdb/storage/database/block.h"

#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/codecs/decompressor.h"
#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/table_writer.h"

namespace {

/// Blocks of three records: a number, a text and a line, which every third record lacks.
std::vector<std::byte> WriteBlocks(uint32_t blocks) {
    std::vector<int32_t> numbers;
    std::vector<std::string> texts;
    std::vector<writer::Shape> lines;
    // The values follow from the record number, so a test can tell which record it got: record 4
    // shows as "4; text 4; 4,0 4,5", and record 5 has no line.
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
    // Values are numbered by their place in this list, not by field: value 0 is the text and value
    // 1 the line.
    const auto records = OpenTable(file)->GetBlockSet(1)->GetBlock(0)->CreateRecordSet(std::vector{1u, 2u});
    auto first = records->GetRecord(0);
    const auto second = records->GetRecord(1);
    EXPECT_EQ(Show(first->GetValue(0)), "text 0");
    EXPECT_EQ(Show(second->GetValue(0)), "text 1");

    // This copy of the counted pointer has to keep the line of record 0 intact while its record
    // object is filled with record 2.
    const CMyUnkPtr<CShape32I> line = *first->GetValue(1)->Get<CMyUnkPtr<CShape32I>>();
    // The address is kept for comparison only; nothing is read through it after the release.
    const auto* const released = first.Get();
    first.Release();
    const auto third = records->GetRecord(2);
    EXPECT_EQ(third.Get(), released);
    EXPECT_EQ(Show(third->GetValue(0)), "text 2");
    // Record 2 has no line, so the one left from record 0 must not show through.
    EXPECT_EQ(Show(third->GetValue(1)), "null");
    EXPECT_EQ(line->GetPart(0)[1], (SPoint32{0, 5}));
}

TEST(Block, HasWholeTexts) {
    const std::string text(255, 'x');
    writer::Table table;
    table.SetBlocks(1, 1);
    table.AddTexts("text", {text});
    const std::vector<std::byte> file = writer::WriteTable(table);
    EXPECT_EQ(ShowRecord(*OpenTable(file)->GetBlockSet(1)->GetBlock(0), 0), text);
}

// Whatever a record lacks has the type of its field.
TEST(Block, GivesNullValuesTheirType) {
    writer::Table table;
    table.SetBlocks(1, 1);
    table.AddIntegers("number", {-1});
    // Replaces the parameters that AddIntegers has set. The null value 0xFFFFFFFF has the bits of
    // -1, so the only number in the column counts as missing.
    table.fields[0].flags = 1 << 2;
    table.fields[0].parameters = {};
    table.fields[0].parameters.WriteU32(0xFFFFFFFF);  // the null value
    table.fields[0].parameters.WriteVarUInt(10, 7);
    table.AddLines("line", {{}}, 1.0);
    const std::vector<std::byte> file = writer::WriteTable(table);
    const auto record =
        OpenTable(file)->GetBlockSet(1)->GetBlock(0)->CreateRecordSet(std::vector{0u, 1u})->GetRecord(0);
    EXPECT_EQ(Show(record->GetValue(0)), "null");
    EXPECT_EQ(record->GetValue(0)->GetType(), CRDataType::INT32);
    EXPECT_EQ(Show(record->GetValue(1)), "null");
    EXPECT_EQ(record->GetValue(1)->GetType(), CRDataType::Shape32);
}

/// A column with an index of its records, as `WriteSeparated` writes it.
writer::Coding CodeSeparated(const GUID& rule, const std::vector<writer::Shape>& shapes) {
    // The table writer calls this function after CodeSeparated has returned, so it captures copies
    // of the rule and the shapes. Each call encodes only the records from first on, count of them.
    // Extents are passed just for the rule that stores them; the other gets an empty span.
    return {rule, 36, [=](size_t first, size_t count) {
                const auto begin = shapes.begin() + static_cast<std::ptrdiff_t>(first);
                const std::vector<writer::Shape> part(begin, begin + static_cast<std::ptrdiff_t>(count));
                writer::BitWriter bits;
                writer::ShapeWriter column(part);
                WriteSeparated(bits, column, count, writer::Generation::second,
                               rule == rules::kSeparatedPolygonsWithExtents
                                   ? std::span(part)
                                   : std::span<const writer::Shape>());
                return bits;
            }};
}

TEST(Block, ReadsSeparatedShapes) {
    const std::vector<writer::Shape> lines{
        {{{1, 1}, {5, 5}}}, {}, {{{2, 2}, {3, 9}}, {{0, 0}, {6, 6}}, {{6, 6}, {7, 7}}}, {{{4, 4}}}};
    for (const GUID& rule : {rules::kSeparatedPolygons, rules::kSeparatedPolygonsWithExtents}) {
        writer::Table table;
        table.SetBlocks(lines.size(), 4);
        table.AddLines("line", lines, 1.0);
        table.codings[0] = CodeSeparated(rule, lines);
        // The same column as shapes of any kind, which have no shape block to read them.
        writer::Field untyped = table.fields[0];
        untyped.flags = 0;
        untyped.parameters = {};
        untyped.parameters.WriteVarUInt(1, 7);
        untyped.parameters.WriteVarUInt(2, 7);
        for (int i = 0; i < 4; ++i)
            untyped.parameters.WriteDouble(1.0);
        for (int i = 0; i < 4; ++i)
            untyped.parameters.WriteU32(0);
        table.fields.push_back(untyped);

        const std::vector<std::byte> file = writer::WriteTable(table);
        const auto block = OpenTable(file)->GetBlockSet(1)->GetBlock(0);
        // The third part begins at 6,6, where the second ends, so the two come back as one: 0,0
        // 6,6 7,7. The untyped field gives null for the same data.
        EXPECT_EQ(ShowRecord(*block, 2), "2,2 3,9 | 0,0 6,6 7,7; null");
        EXPECT_EQ(ShowRecord(*block, 1), "null; null");
        EXPECT_EQ(ShowRecord(*block, 0), "1,1 5,5; null");

        const auto records = block->CreateRecordSet(std::vector{0u});
        const auto cut = records->GetRecord(3);
        const CMyUnkPtr<CShape32I> point = *cut->GetValue(0)->Get<CMyUnkPtr<CShape32I>>();
        EXPECT_EQ(point->GetPartCount(), 0u) << "a line of one point";
        SExtent32 extent;
        // Without parts there is nothing to derive an extent from, so it is known only if the rule
        // stores it. The value is still a shape and not null.
        EXPECT_EQ(point->GetExtent(extent), rule == rules::kSeparatedPolygonsWithExtents);
    }
}

TEST(Block, AnswersOnlyWhatThereIs) {
    const std::vector<std::byte> file = WriteBlocks(1);
    const auto block = OpenTable(file)->GetBlockSet(1)->GetBlock(0);
    // The fields are 0 to 2. One wrong number spoils the whole request, even beside a valid one.
    EXPECT_FALSE(block->CreateRecordSet(std::vector{0u, 3u}));
    const auto records = block->CreateRecordSet(std::vector{0u});
    EXPECT_FALSE(records->GetRecord(3));
    // The set was made for one field, so there is no value 1, though the table has more columns.
    EXPECT_EQ(records->GetRecord(0)->GetValue(1), nullptr);
}

TEST(Block, LivesAsLongAsItsShapes) {
    const std::vector<std::byte> file = WriteBlocks(1);
    CMyUnkPtr<CShape32I> line;
    {
        // The database, block set and block are temporaries that end with this statement, and the
        // records end with the scope. Only the line is left to keep the memory behind its points.
        const auto records = OpenTable(file)->GetBlockSet(1)->GetBlock(0)->CreateRecordSet(std::vector{2u});
        line = *records->GetRecord(1)->GetValue(0)->Get<CMyUnkPtr<CShape32I>>();
    }
    EXPECT_EQ(line->GetPart(0)[1], (SPoint32{1, 5}));
}

TEST(Block, TriesADamagedColumnOnce) {
    std::vector<std::byte> file = WriteBlocks(1);
    // The cut hits the line column alone; numbers and texts stay readable.
    file.resize(file.size() - 4);
    int reads = 0;
    const auto database = MakeCounted<CKTLLDatabaseXI>(
        std::make_unique<CCompStream>(std::make_unique<CountingSource>(file, reads), 1),
        CKTLLDatabaseXI::Options());
    const auto block = database->GetBlockSet(1)->GetBlock(0);
    EXPECT_EQ(ShowRecord(*block, 0), "0; text 0; unreadable");
    // The count is taken after the failure. Another record must not raise it, so the failed column
    // is remembered and not decoded again.
    const int readsOnce = reads;
    EXPECT_EQ(ShowRecord(*block, 1), "1; text 1; unreadable");
    EXPECT_EQ(reads, readsOnce);
}

// Which blocks are read again shows what the cache has dropped.
TEST(BlockSet, DropsTheOldestBlockThatNobodyHolds) {
    int reads = 0;
    const auto database = MakeCounted<CKTLLDatabaseXI>(
        std::make_unique<CCompStream>(std::make_unique<CountingSource>(WriteBlocks(4), reads), 1),
        CKTLLDatabaseXI::Options());
    // The cache has room for two blocks.
    const auto blocks = database->GetBlockSet(2);
    // Shows the first record of a block and reports whether that took no new read. Asking also
    // loads the block into the cache, so the order of the calls below is part of the test.
    const auto isCached = [&](uint32_t number) {
        const auto block = blocks->GetBlock(number);
        const int before = reads;
        EXPECT_EQ(ShowRecord(*block, 0).substr(0, 2), std::to_string(3 * number) + ";");
        return reads == before;
    };

    EXPECT_FALSE(isCached(0));
    EXPECT_FALSE(isCached(1));
    // Using block 0 again does not make it younger: block 2 still takes its place next, because
    // age counts from loading.
    EXPECT_TRUE(isCached(0));
    EXPECT_FALSE(isCached(2));  // in the place of 0
    EXPECT_TRUE(isCached(1));
    EXPECT_FALSE(isCached(0));  // in the place of 1

    const auto held = blocks->GetBlock(2);
    EXPECT_FALSE(isCached(1));  // in the place of 0: 2 is older, but held
    EXPECT_TRUE(isCached(2));

    const auto alsoHeld = blocks->GetBlock(1);
    // Both places are held, so block 3 is read and served without being kept.
    EXPECT_FALSE(isCached(3));  // no place is free
    EXPECT_TRUE(isCached(1));
    EXPECT_TRUE(isCached(2));

    // Clearing forgets held blocks, too. Block 1 is then read anew, while the holder of the old
    // one can go on using it.
    blocks->ClearCache();
    EXPECT_FALSE(isCached(1));
    EXPECT_EQ(ShowRecord(*alsoHeld, 1), "4; text 4; 4,0 4,5");
}

}  // namespace
