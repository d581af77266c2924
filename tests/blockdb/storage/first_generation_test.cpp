/*
 * Checks table files of the first generation in three ways: against bytes laid out by hand,
 * against the same town written in the second generation, and with small tables that each hold an
 * edge case. The writers turn a table into bytes, OpenTable makes a database that reads from them,
 * and ShowRecord gives a record as text to compare. The byte vectors have to outlive the database
 * that was opened on them, which is why tests keep them in named variables or members.
 */
#include <random>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/first_generation_writer.h"
#include "blockdb/storage/writer/network.h"
#include "blockdb/storage/writer/small_writers.h"

// Databases of the first file generation, and what they have in common with those of the second.

namespace {

using writer::Generation;

std::unique_ptr<CCompStream> StreamOf(const std::vector<std::byte>& file) {
    return std::make_unique<CCompStream>(MakeMemorySource(file));
}

/// A table of the first generation with one integer in each record.
writer::Table MakeIntegers(std::vector<uint32_t> recordCounts, const std::vector<int32_t>& values) {
    // Counts are per block and may be zero, while the values run on through the blocks: {2, 0, 3}
    // with 10 to 14 puts 12 at the start of block 2.
    writer::Table table{.recordCounts = std::move(recordCounts), .generation = Generation::first};
    table.AddIntegers("N", values);
    return table;
}

TEST(FirstGeneration, IsReadByItsLayout) {
    // Both positions are counted by hand: five words of 4 bytes end at byte 20, where the column
    // begins, and the column padded to whole bytes takes 10 more. The words written first already
    // name these positions, so a change to the column must change kHeaderStart too.
    constexpr uint32_t kHeaderStart = 30;
    constexpr uint32_t kColumnStart = 20;
    writer::BitWriter bits;
    for (const uint32_t word : {1234u, 0u, kHeaderStart, 1u, kColumnStart})  // one record
        bits.WriteU32(word);

    // The flags are read from the lowest bit up, so only the third one, the base, is set.
    bits.WriteBits(0b100, 3);  // no repeats, no null value, a base
    bits.WriteVarUInt(7, 5);
    bits.WriteBits(0b10, 2);  // no scale, no table
    bits.WriteU32(1);         // a tree of one leaf of no bits: each value is the base
    bits.WriteU32(0);
    bits.PadToByte();
    // Stops here if the column has grown or shrunk, since the third word would then point into the
    // wrong place and later failures would be misleading.
    ASSERT_EQ(bits.GetByteCount(), kHeaderStart);

    for (const uint32_t count : {1u, 1u})  // blocks, columns
        bits.WriteU32(count);
    bits.WriteVarUInt(1, 5);  // numbers of 4 bytes
    bits.WriteVarUInt(4, 5);
    bits.WriteBit(false);
    bits.WriteU32(1);           // fields
    bits.WriteVarUInt(200, 5);  // of the name, only 128 characters count
    bits.WriteBytes("N\xB0" + std::string(198, 'x'));
    for (const uint32_t number : {1, 0, 0})  // an integer at the start of column 0
        bits.WriteVarUInt(number, 5);
    bits.WriteBits(0, 7);  // version, no null value
    bits.WriteVarUInt(10, 5);

    const auto database = OpenTable(bits.GetBytes());
    EXPECT_EQ(ShowRecord(*database->GetBlockSet(1)->GetBlock(0), 0), "7");
    // Two characters and 126 of the 198 x make up the 128 that count. The byte B0 becomes the
    // degree sign, so each byte of the name is one character.
    EXPECT_EQ(database->GetFields()[0].name, u"N°" + std::u16string(126, u'x'));
    EXPECT_EQ(database->GetDataId(), kNoGuid);
}

/// The same town in a file of either generation.
class Town {
public:
    Town(const writer::Network& town, Generation generation) {
        constexpr uint32_t kRecordsPerBlock = 16;
        const writer::Table table = writer::MakeStreetTable(town, kRecordsPerBlock, generation);
        // The extents follow the table's own record counts, so that entry n of the spatial file
        // covers exactly the streets of block n.
        const auto extents = writer::BlockExtents(writer::StreetShapes(town), table.recordCounts);
        streets_ = writer::WriteTable(table);
        // A file of the second generation names the field that its index belongs to, here field 0,
        // while the writer for the first takes the extents alone.
        extents_ = generation == Generation::first
                       ? writer::WriteFirstSpatialFile(extents)
                       : writer::WriteSpatialFile({.indexes = {{writer::FieldId(0), extents}}});
        database_ = OpenTable(streets_, {.spatialStream = StreamOf(extents_), .objectIdName = u"ID"});
    }

    CKTLLDatabaseXI& operator*() const { return *database_; }
    CKTLLDatabaseXI* operator->() const { return database_.Get(); }

    std::vector<uint32_t> FindBlocks(const CKTSpIndexI::Rectangle& rectangle) const {
        const auto found = database_->GetShapeInfo(0)->index->Search(rectangle);
        std::vector<uint32_t> blocks;
        for (size_t i = 0; i < found.GetCount(); ++i)
            blocks.push_back(found[i].blockId);
        return blocks;
    }

private:
    // The database reads from both vectors. It is declared after them, and members are destroyed
    // in reverse order, so it goes before its bytes do.
    std::vector<std::byte> streets_;
    std::vector<std::byte> extents_;
    CMyUnkPtr<CKTLLDatabaseXI> database_;
};

TEST(FirstGeneration, ReadsLikeTheSecond) {
    const writer::Network town = writer::MakeGrid(12, 12, 1);
    const Town first(town, Generation::first);
    const Town second(town, Generation::second);

    const std::vector<CAttField> firstFields = first->GetFields();
    const std::vector<CAttField> secondFields = second->GetFields();
    ASSERT_EQ(firstFields.size(), secondFields.size());
    for (size_t field = 0; field < firstFields.size(); ++field) {
        EXPECT_EQ(firstFields[field].name, secondFields[field].name);
        EXPECT_EQ(firstFields[field].type, secondFields[field].type) << field;
    }
    // The spatial file is of a different layout in each generation, yet the shape column must
    // report one and the same extent.
    EXPECT_EQ(first->GetShapeInfo(0)->extent, second->GetShapeInfo(0)->extent);

    // Only the object id, which comes last, tells the records apart.
    const auto showWithoutId = [](CKTBlockI& block, uint32_t index) {
        // Cuts at the last separator: "5; 1,2 3,4; 131073" becomes "5; 1,2 3,4". This relies on
        // Town asking for an object id field, without which a stored value would be cut off.
        const std::string text = ShowRecord(block, index);
        return text.substr(0, text.rfind(';'));
    };
    const uint32_t blockCount = second->GetRecords().GetBlockCount();
    // Has to hold before the loop, which uses the block numbers of the second database to reach
    // into the first.
    ASSERT_EQ(first->GetRecords().GetBlockCount(), blockCount);
    const auto firstBlocks = first->GetBlockSet(1);
    const auto secondBlocks = second->GetBlockSet(1);
    for (uint32_t number = 0; number < blockCount; ++number) {
        const auto a = firstBlocks->GetBlock(number);
        const auto b = secondBlocks->GetBlock(number);
        ASSERT_EQ(a->GetRecordCount(), b->GetRecordCount());
        EXPECT_EQ(first->GetShapeInfo(0)->index->GetBlockExtent(number)->extent,
                  second->GetShapeInfo(0)->index->GetBlockExtent(number)->extent);
        for (uint32_t index = 0; index < a->GetRecordCount(); ++index) {
            ASSERT_EQ(showWithoutId(*a, index), showWithoutId(*b, index));
            // Ids differ between the generations: the second uses the running record number, the
            // first puts the block into the upper 16 bits. With 16 records in each block before
            // it, record 3 of block 2 is 35 in the second and 2 * 65536 + 3 = 131075 in the first.
            // The id of the second can therefore serve as the expected record number of the first.
            const auto idOf = [&](const Town& side) { return *side->GetRecords().MakeId({number, index}); };
            ASSERT_EQ(first->GetRecords().Crack(idOf(first)), (SRecordPlace{number, index}));
            ASSERT_EQ(first->GetRecords().IdToRecordNumber(idOf(first)), idOf(second));
            ASSERT_EQ(first->GetRecords().RecordNumberToId(idOf(second)), idOf(first));
        }
    }

    // The seed is fixed, so that a failure comes back on the next run.
    std::mt19937 random(1);
    const auto between = [&](int64_t start, int64_t end) {
        // The distribution includes its upper bound, but the ends of an extent lie one past the
        // last coordinate, hence the minus one.
        return std::uniform_int_distribution(start, end - 1)(random);
    };
    const SExtent32 extent = second->GetShapeInfo(0)->extent;
    for (int i = 0; i < 100; ++i) {
        const int64_t x = between(extent.minX, extent.endX);
        const int64_t y = between(extent.minY, extent.endY);
        // The far corner is drawn from x and y onwards, so the rectangle is never inverted, though
        // it may be a single point. Braces evaluate from left to right, which keeps the order of
        // the draws fixed.
        const CKTSpIndexI::Rectangle rectangle{x, y, between(x, extent.endX), between(y, extent.endY)};
        ASSERT_EQ(first.FindBlocks(rectangle), second.FindBlocks(rectangle)) << x << ", " << y;
    }
}

TEST(FirstGeneration, MakesObjectIdsOfBlockAndPlace) {
    const std::vector<std::byte> file = writer::WriteTable(MakeIntegers({2, 0, 3}, {10, 11, 12, 13, 14}));
    const auto database = OpenTable(file, {.objectIdName = u"Id"});
    // Record 1 of block 2 is the fourth value, 13, and its id is 2 * 65536 + 1 = 131073.
    EXPECT_EQ(ShowRecord(*database->GetBlockSet(1)->GetBlock(2), 1), "13; 131073");

    const CKTDirectAccessXI& records = database->GetRecords();
    // The empty block 1 takes up no record numbers but does leave a gap in the ids: record 1 is
    // 0x1 and record 2 is 0x20000.
    const uint32_t ids[]{0x0, 0x1, 0x20000, 0x20001, 0x20002};
    for (uint32_t record = 0; record < std::size(ids); ++record) {
        EXPECT_EQ(records.RecordNumberToId(record), ids[record]);
        EXPECT_EQ(records.IdToRecordNumber(ids[record]), record);
    }
    EXPECT_FALSE(records.RecordNumberToId(5));
    // In turn: a place past the two records of block 0, a place in the empty block 1, one past the
    // three records of block 2, and a block that does not exist.
    for (const uint32_t stranger : {0x2u, 0x10000u, 0x20003u, 0x30000u})
        EXPECT_FALSE(database->GetRecords().Crack(stranger)) << std::hex << stranger;
    EXPECT_FALSE(database->GetRecords().MakeId({3, 0}));

    // The name of a stored field is taken. Without any other field the ids are enough for a table.
    EXPECT_FALSE(OpenTable(file, {.objectIdName = u"n"})->GetHeader().GetObjectIdField());
    const std::vector<std::byte> noFields = writer::WriteTable({.generation = Generation::first});
    EXPECT_EQ(OpenTable(noFields, {.objectIdName = u"Id"})->GetFields().size(), 1u);
    EXPECT_THROW(OpenTable(noFields), CNotSupportedException);
}

// Several fields may lie in one column. Texts end where the next field begins, numbers do not.
TEST(FirstGeneration, ReadsFieldsThatShareColumns) {
    writer::Table table{.recordCounts = {2}, .generation = Generation::first};
    table.AddTexts("road", {"A1 Low", "B27 Hi"});
    // With a fixed width the texts are cut by field offsets: "A1 Low" gives "A1 L" to the fields
    // at 0 and "ow" to the one at 4. The second field at 0 does not shorten the first.
    table.codings[0].isVariable = false;
    table.fields.push_back(table.fields[0]);
    table.fields[1].name = "again";
    table.fields.push_back(table.fields[0]);
    table.fields[2].name = "name";
    table.fields[2].offset = 4;

    table.AddIntegers("first", {});
    // Replaces the coding of the empty integer column by pairs of 8 bytes, of which each field
    // reads 4 from its offset.
    table.codings[1] = writer::CodeColumn<writer::NumberPairWriter>(
        GUID{.data1 = 22}, 8, std::vector<std::pair<uint32_t, uint32_t>>{{1, 1 << 16 | 2}, {3, 4}},
        Generation::first);
    // The second number of record 0 is 65538, bytes 02 00 01 00. Offset 4 reads it whole, offset 6
    // finds 01 00 and takes zeros for what lies past the width, which makes 1, and offset 100 gets
    // nothing but zeros.
    for (const uint32_t offset : {4, 6, 100}) {
        table.fields.push_back(table.fields[3]);
        table.fields.back().offset = offset;
    }
    // A column that does not exist, under the number that object ids go by.
    table.fields.push_back(table.fields[3]);
    table.fields.back().coding = 0xFFFFFFFF;

    table.AddTexts("empty", {"", ""});
    table.codings[2].isVariable = false;
    table.codings[2].width = 0;

    const std::vector<std::byte> file = writer::WriteTable(table);
    const auto database = OpenTable(file);
    const auto block = database->GetBlockSet(1)->GetBlock(0);
    EXPECT_EQ(ShowRecord(*block, 0), "A1 L; A1 L; ow; 1; 65538; 1; 0; unreadable; ");
    EXPECT_EQ(ShowRecord(*block, 1), "B27 ; B27 ; Hi; 3; 4; 0; 0; unreadable; ");
    // Three fields use column 0, so none has it to itself.
    EXPECT_FALSE(database->GetHeader().IsCodingExclusive(0));
}

TEST(FirstGeneration, NeedsASpatialFileForShapesOnly) {
    writer::Table table = MakeIntegers({1}, {5});
    const std::vector<std::byte> plain = writer::WriteTable(table);
    EXPECT_EQ(ShowRecord(*OpenTable(plain)->GetBlockSet(1)->GetBlock(0), 0), "5");
    table.AddLines("SHAPE", {{{{-3, 2}, {3, 4}}}}, 0.5);
    const std::vector<std::byte> shapes = writer::WriteTable(table);
    EXPECT_THROW(OpenTable(shapes), CNotSupportedException);

    // With an empty file, shapes may lie anywhere.
    const auto database = OpenTable(shapes, {.spatialStream = StreamOf({}), .unit = 2.0});
    // The line is shown as stored, but the search far away from it still finds its block, because
    // an empty spatial file gives no extent to rule the block out.
    EXPECT_EQ(ShowRecord(*database->GetBlockSet(1)->GetBlock(0), 0), "5; -3,2 3,4");
    EXPECT_EQ(database->GetShapeInfo(1)->index->Search({90, 90, 91, 91}).GetCount(), 1u);
    // The column's scale of 0.5 divided by the unit of 2.0.
    EXPECT_EQ(database->GetShapeInfo(1)->grid.scale, 0.25);
    EXPECT_EQ(database->GetShapeInfo(1)->extent, (SExtent32{-3, 2, 4, 5}));
}

TEST(FirstGeneration, RefusesADirectoryThatIsCut) {
    std::vector<std::byte> file = writer::WriteTable(MakeIntegers({1}, {5}));
    // The third word of the file holds the start of the header. Reading only its lowest byte is
    // enough as long as the header starts before byte 256, as it does in so small a table.
    const auto headerStart = std::to_integer<size_t>(file[8]);
    // The header begins with the number of blocks in 4 bytes, lowest first. Setting the third byte
    // adds 65,536 to the one block, far more than the file has directory entries for.
    file[headerStart + 2] = std::byte{1};  // 65,537 blocks
    EXPECT_THROW(OpenTable(file), CXJExceptionEx);
}

}  // namespace
