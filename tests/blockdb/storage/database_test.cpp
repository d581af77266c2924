/*
 * Writes small tables in memory, opens them and compares the records, shown as text, with what was
 * put in. The tests go from the exact bytes of an empty file to streets spread over blocks, fields
 * that share a column, numbers that stand for null, and the numbering of records across blocks.
 */
#include "blockdb/storage/database/database.h"

#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/codecs/decompressor.h"
#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/network.h"
#include "blockdb/storage/writer/small_writers.h"
#include "blockdb/storage/writer/table_writer.h"

namespace {

using writer::CodeColumn;

TEST(Database, OpensWithoutFieldsAndBlocks) {
    std::vector<std::byte> expected;
    for (const int byte : {0x32, 0x58, 0x47, 0x54, 0x00, 0x02, 0x00, 0x00})  // "TGX2", 512
        expected.push_back(static_cast<std::byte>(byte));
    expected.insert(expected.end(), 16, std::byte{0xFF});           // no id
    // The 8 bytes at the start, the 16 of the id and the first 6 of these make 30, so the last
    // byte is the one at position 30, where the tags begin.
    for (const int byte : {0xFF, 0x01, 0x00, 0x00, 0x1E, 0x00, 0})  // UTF-8, tags at 30, none
        expected.push_back(static_cast<std::byte>(byte));
    EXPECT_EQ(writer::WriteContainer({}, {}), expected);

    const auto database = OpenTable(expected);
    EXPECT_TRUE(database->GetFields().empty());
    EXPECT_EQ(database->GetRecords().GetBlockCount(), 0u);
    EXPECT_EQ(database->GetDataId(), kNoGuid);
    EXPECT_THROW(database->GetBlockSet(1)->GetBlock(0), CNotSupportedException);
}

TEST(Database, ReadsStreets) {
    // Coordinates are stored in steps of 1/1'048'576, so 10.5 becomes 11010048. The fractions here
    // are sums of powers of two and lose nothing to rounding.
    const writer::Network network{.junctions = {{10, 50}, {10.5, 50}, {10.5, 50.25}},
                                  .streets = {{.from = 0, .to = 1, .name = "Low Street"},
                                              {.from = 1, .to = 2, .via = {{11, 50.125}}, .kmh = 30},
                                              {.from = 2, .to = 0, .name = "Back Lane"}}};
    // A block takes two streets, so the third is alone in block 1 and record 1 there does not
    // exist.
    const std::vector<std::byte> file = writer::WriteTable(writer::MakeStreetTable(network, 2));
    const auto database = OpenTable(file);
    const auto blocks = database->GetBlockSet(1);
    EXPECT_EQ(ShowRecord(*blocks->GetBlock(0), 0), "10485760,52428800 11010048,52428800; Low Street; 3; 50");
    EXPECT_EQ(ShowRecord(*blocks->GetBlock(0), 1),
              "11010048,52428800 11534336,52559872 11010048,52690944; ; 3; 30");
    EXPECT_EQ(ShowRecord(*blocks->GetBlock(1), 0), "11010048,52690944 10485760,52428800; Back Lane; 3; 50");
    EXPECT_EQ(ShowRecord(*blocks->GetBlock(1), 1), "no record");

    EXPECT_EQ(database->GetShapeInfo(0)->grid.scale, writer::kStreetScale);
    constexpr uint32_t kNoField = 0xFFFFFFFF;
    // Field 1 holds the names and has no shapes; 4 is one past the last of the four fields.
    for (const uint32_t field : {1u, 4u, kNoField})
        EXPECT_FALSE(database->GetShapeInfo(field)) << field;
}

// Two fields may share a column: each begins at its own byte of the values.
TEST(Database, ReadsSharedAndWideColumns) {
    writer::Table table;
    table.SetBlocks(2, 2);
    // The 8 bytes of a value hold two numbers, at bytes 0 and 4. A field at byte 6 finds 2 of the
    // 4 bytes it needs and one at byte 100 finds none; both read as null and do not disturb the
    // other fields.
    table.codings.push_back(CodeColumn<writer::NumberPairWriter>(
        rules::kNumberPairs, 8, std::vector<std::pair<uint32_t, uint32_t>>{{1, 2}, {3, 4}},
        writer::Generation::second));
    table.codings.push_back(CodeColumn<writer::NumberWriter>(rules::kNumbers64, 8,
                                                             std::vector<uint64_t>{1ull << 40, 0ull - 5},
                                                             writer::NumberRule{.is64Bit = true}));
    constexpr uint32_t kHasOffset = 1;
    constexpr uint32_t kLength = 10;
    const auto addField = [&](const char* name, uint32_t coding, uint32_t offset) {
        writer::Field field{name, field_types::kInteger, coding, kHasOffset};
        field.parameters.WriteVarUInt(offset, 7);
        field.parameters.WriteVarUInt(kLength, 7);
        table.fields.push_back(field);
    };
    addField("first", 0, 0);
    addField("second", 0, 4);
    addField("cut off", 0, 6);
    addField("outside", 0, 100);
    addField("wide", 1, 0);

    const std::vector<std::byte> file = writer::WriteTable(table);
    // The pointers to the table and its block set last only for this statement, so the block has
    // to stay usable without them.
    const auto block = OpenTable(file)->GetBlockSet(1)->GetBlock(0);
    EXPECT_EQ(ShowRecord(*block, 0), "1; 2; null; null; 1099511627776");
    EXPECT_EQ(ShowRecord(*block, 1), "3; 4; null; null; -5");
}

TEST(Database, ReadsIntegersThatStandForNull) {
    writer::Table table;
    table.SetBlocks(2, 2);
    table.AddIntegers("N", {0, -1}, -1);
    const std::vector<std::byte> file = writer::WriteTable(table);
    const auto block = OpenTable(file)->GetBlockSet(1)->GetBlock(0);
    EXPECT_EQ(ShowRecord(*block, 0) + " " + ShowRecord(*block, 1), "0 null");
}

TEST(Database, ShowsObjectIds) {
    writer::Table table;
    table.recordCounts = {2, 0, 3};
    table.AddIntegers("N", {10, 11, 12, 13, 14});
    const std::vector<std::byte> file = writer::WriteTable(table);
    const auto database = OpenTable(file, {.objectIdName = u"Id"});
    EXPECT_EQ(database->GetHeader().GetObjectIdField(), 1u);
    EXPECT_EQ(ShowRecord(*database->GetBlockSet(1)->GetBlock(2), 1), "13; 3");

    // Ids run on from block to block and pass over the empty one: block 0 has 0 and 1, block 2 has
    // 2 to 4. They are asked for out of order, so no answer can lean on the one before.
    const CKTDirectAccessXI& ids = database->GetRecords();
    for (const uint32_t id : {4u, 0u, 2u, 3u, 1u})
        EXPECT_EQ(ids.MakeId(*ids.Crack(id)), id);
    EXPECT_EQ(ids.Crack(2), (SRecordPlace{2, 0}));
    EXPECT_FALSE(ids.Crack(5));
    EXPECT_FALSE(ids.MakeId({3, 0}));

    // The name of a stored field is taken, whatever its case.
    EXPECT_FALSE(OpenTable(file, {.objectIdName = u"n"})->GetHeader().GetObjectIdField());
}

}  // namespace
