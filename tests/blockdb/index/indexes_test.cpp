/*
 * Writes small tables and index files into a temporary folder, loads the indexes through a
 * descriptor and checks which records they find. One test asks a loaded index directly. The other
 * runs the same conditions under several descriptors and demands the same records from each, so an
 * index may change how an answer is found but not the answer. Select links the two halves: it runs
 * a condition and turns the places within blocks into record numbers of the whole table.
 */
#include "blockdb/index/indexes.h"

#include <gtest/gtest.h>

#include "blockdb/index/query_processor.h"
#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/first_index_writer.h"
#include "blockdb/storage/writer/index_writer.h"
#include "blockdb/storage/writer/table_writer.h"
#include "support/temporary_folder.h"

namespace {

TEST(Indexes, AreThoseOfTheDescriptorThatCanBeRead) {
    writer::Table table;
    table.SetBlocks(3, 3);
    table.AddIntegers("A", {5, 7, 5});
    table.AddIntegers("B", {1, 1, 2});
    const std::vector<std::byte> file = writer::WriteTable(table);

    const TemporaryFolder folder;
    folder.Write("indexes/a.idx", writer::WriteAttributeIndex(writer::IndexNumbers(0, {5, 7, 5})));
    folder.Write("broken.idx", "no index");
    // Only the last path leads to a readable index. Load has to pass over a file that does not
    // exist and one that holds other text, without giving up the rest.
    const std::string paths[] = {"missing.idx", "broken.idx", "indexes/a.idx"};
    const std::u16string descriptor = folder.Write("streets.idi", writer::WriteIndexDescriptor(paths));

    const auto database = OpenTable(file);
    const CKTIndexesI indexes = CKTIndexesI::Load(*database, descriptor);
    CKTIndexI* index = indexes.FindFieldIndex(0);
    ASSERT_TRUE(index);
    const auto hits = index->Evaluate(ClauseKind::equal, std::vector<CRDataType>{int32_t{7}});
    ASSERT_TRUE(hits);
    // The three records share one block, and 7 is the second of {5, 7, 5}, so the hit is place 1
    // of block 0.
    EXPECT_EQ(hits->blocks[0].records.front(), 1u);
    // Column B has values but no index file, so the lookup gives null.
    EXPECT_FALSE(indexes.FindFieldIndex(1));
}

/// The numbers of the records that meet a condition.
std::string Select(CKTLLDatabaseXI& database, const CKTIndexesI& indexes, std::u16string_view condition) {
    std::string records;
    auto browser = CKTQueryProcessorI(database, indexes).Query(condition, database.GetBlockSet(1));
    // Adds the first record number of the block to each place: with blocks of two, place 0 of
    // block 2 is record 4.
    while (const std::optional<CKTBrowsedBlock> block = browser.Next())
        for (const uint32_t index : block->records)
            records += std::to_string(database.GetRecords().GetFirstRecord(block->blockId) + index) + " ";
    return records;
}

TEST(Indexes, OfTheFirstGenerationFindTheSameRecords) {
    writer::Table table{.generation = writer::Generation::first};
    table.SetBlocks(5, 2);
    table.AddIntegers("N", {5, 7, 5, -1, 8});
    table.AddTexts("NAME", {"Main St", "Low Rd", "St Ann", "Ann", "Main Rd"});
    const std::vector<std::byte> file = writer::WriteTable(table);
    const TemporaryFolder folder;
    // The lists name blocks, not records: 5 stands in records 0 and 2, hence in blocks 0 and 1.
    // The value -1 has no list, yet N = -1 must still find record 3.
    folder.Write("numbers.kti", writer::WriteFirstIndex({.lists = {{5, {0, 1}}, {7, {0}}, {8, {2}}}}));
    // By the characters of each word.
    folder.Write("words.kti", writer::WriteFirstIndex({.kind = writer::FirstIndexKind::bitmap,
                                                       .lists = {{0x4D61696E, {0, 2}},
                                                                 {0x5374, {0, 1}},
                                                                 {0x4C6F77, {0}},
                                                                 {0x5264, {0, 2}},
                                                                 {0x416E6E, {1}}}}));
    const auto database = OpenTable(file);
    const auto check = [&](const char* descriptor, const std::string& listed) {
        CKTIndexesI indexes = CKTIndexesI::Load(*database, folder.Write(descriptor, "[Index]\r\n" + listed));
        EXPECT_EQ(Select(*database, indexes, u"N = 5"), "0 2 ");
        EXPECT_EQ(Select(*database, indexes, u"N = 6"), "");
        EXPECT_EQ(Select(*database, indexes, u"N = -1"), "3 ");
        EXPECT_EQ(Select(*database, indexes, u"N IN (7, 8)"), "1 4 ");
        EXPECT_EQ(Select(*database, indexes, u"N <> 5"), "1 3 4 ");
        EXPECT_EQ(Select(*database, indexes, u"NAME = 'Main St'"), "0 ");
        // Records 2 and 3, 'St Ann' and 'Ann', share block 1 and the word. A list of blocks cannot
        // tell them apart, so the stored texts must decide.
        EXPECT_EQ(Select(*database, indexes, u"NAME = 'Ann'"), "3 ");
        return indexes;
    };
    check("none.idi", "");
    const CKTIndexesI indexes = check("both.idi",
                                      "Field0Path=numbers.kti\r\nField0Encoder=0\r\n"
                                      "Field1Path=words.kti\r\nField1Encoder=2\r\nField1Separated=1\r\n");
    // Ann is listed for block 1 and Low for block 0. Both blocks are hits, so several words widen
    // the result instead of narrowing it.
    const auto found = indexes.FindFieldIndex(1)->Evaluate(ClauseKind::equal,
                                                           std::vector<CRDataType>{CMyString(u"Ann, Low")});
    ASSERT_TRUE(found);
    EXPECT_EQ(found->blocks.GetCount(), 2u);
    // A path without its encoder gives no index for the field, while the conditions in check still
    // get their answers.
    EXPECT_FALSE(check("broken.idi", "Field0Path=numbers.kti\r\n").FindFieldIndex(0));
}

}  // namespace
