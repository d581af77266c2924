/*
 * Checks that the index of block extents finds the blocks whose extents touch a rectangle, and
 * that an index that does not fit its table is left out while the table stays readable. The
 * fixture holds a table and a spatial file that tests alter before they call Open, which writes
 * both and opens a database on the bytes. Searches then go through the shape field, and the block
 * numbers found are compared.
 */
#include "blockdb/storage/database/spatial_index.h"

#include <algorithm>
#include <functional>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/network.h"
#include "blockdb/storage/writer/spatial_writer.h"

namespace {

using writer::BlockExtent;
using Kind = BlockExtent::Kind;

const CKTSpIndexI::Rectangle kEverywhere{INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX};

/// A table of four blocks with a line in each, and the file of indexes that fits it.
class SpatialIndex : public testing::Test {
protected:
    SpatialIndex() {
        table_.SetBlocks(4, 1);
        table_.AddIntegers("N", {0, 1, 2, 3});
        // All four lines are the same, unlike the extents below, so what a search finds can only
        // come from the spatial file.
        table_.AddLines("SHAPE", std::vector<writer::Shape>(4, {{{0, 0}, {1, 1}}}), 1.0);
        // Block 0 covers 0 to 10 both ways, block 1 has no shapes, block 2 may have them anywhere,
        // and block 3 lies to the left and above. The index belongs to field 1, SHAPE.
        file_.indexes = {{writer::FieldId(1),
                          {{.extent = {{0, 0}, {10, 10}}},
                           {Kind::none},
                           {Kind::anywhere},
                           {.extent = {{-20, 10}, {-5, 30}}}}}};
    }

    // Each call overwrites the bytes that an earlier database reads from, so that database must be
    // gone by then.
    CMyUnkPtr<CKTLLDatabaseXI> Open() {
        tableBytes_ = writer::WriteTable(table_);
        fileBytes_ = writer::WriteSpatialFile(file_);
        return OpenTable(tableBytes_,
                         {.spatialStream = std::make_unique<CCompStream>(MakeMemorySource(fileBytes_))});
    }

    static std::vector<uint32_t> Ids(const CKTBrowsedBlocks& found) {
        std::vector<uint32_t> blocks;
        for (size_t i = 0; i < found.GetCount(); ++i)
            blocks.push_back(found[i].blockId);
        return blocks;
    }
    static std::vector<uint32_t> Search(CKTLLDatabaseXI& database, const CKTSpIndexI::Rectangle& rectangle) {
        return Ids(database.GetShapeInfo(1)->index->Search(rectangle));
    }

    writer::Table table_;
    writer::SpatialFile file_;

private:
    std::vector<std::byte> tableBytes_;
    std::vector<std::byte> fileBytes_;
};

using Blocks = std::vector<uint32_t>;

TEST_F(SpatialIndex, FindsBlocksThatTouchTheRectangle) {
    const auto database = Open();
    EXPECT_EQ(Search(*database, kEverywhere), (Blocks{0, 2, 3}));
    // Edges count as touching: block 0 ends at 10,10, where this rectangle begins. The next one
    // meets block 3 in the single point -5,10 but stays left of block 0.
    EXPECT_EQ(Search(*database, {10, 10, 50, 50}), (Blocks{0, 2}));
    EXPECT_EQ(Search(*database, {-5, 0, -1, 10}), (Blocks{2, 3}));
    // Beside block 0 in x only, and the next one below it in y only. Block 2 is found each time,
    // having no extent to miss.
    EXPECT_EQ(Search(*database, {12, 0, 20, 10}), (Blocks{2}));
    EXPECT_EQ(Search(*database, {0, -9, 10, -1}), (Blocks{2}));

    const CMyUnkPtr<CKTSpIndexI> index = database->GetShapeInfo(1)->index;
    // The file gives 10 as the last coordinate, while the extent in memory ends one past it.
    EXPECT_EQ(index->GetBlockExtent(0)->extent.endX, 11);
    EXPECT_EQ(index->GetBlockExtent(1)->state, CKTSpIndexI::State::empty);
    EXPECT_EQ(index->GetBlockExtent(2)->state, CKTSpIndexI::State::full);
    EXPECT_FALSE(index->GetBlockExtent(4));
}

TEST_F(SpatialIndex, LivesOnWithWhatItFound) {
    auto database = Open();
    const auto index = database->GetShapeInfo(1)->index;
    // Drops the test's hold on the database. The index must keep what it needs by itself, and the
    // bytes remain in the fixture.
    database = {};
    const auto all = index->Search(kEverywhere);
    // Searching again while the first result is still held must not change that result.
    const auto few = index->Search({0, 0, 1, 1});
    EXPECT_EQ(Ids(all), (Blocks{0, 2, 3}));
    EXPECT_EQ(Ids(few), (Blocks{0, 2}));
}

TEST_F(SpatialIndex, MayListBlocksInAnyOrder) {
    // The entries describe blocks 3, 1, a stranger, 0 and 2.
    auto& entries = file_.indexes[0].entries;
    // The list in braces is copied in full before the old entries are replaced, so it may be built
    // from them.
    entries = {entries[3], entries[1], {Kind::anywhere}, entries[0], entries[2]};
    file_.blockIds = {writer::BlockId(3), writer::BlockId(1), writer::BlockId(99), writer::BlockId(0),
                      writer::BlockId(2)};
    const auto database = Open();
    // Results are as in the plain order, and the stranger, block 99, is not among them although it
    // could lie anywhere.
    EXPECT_EQ(Search(*database, {10, 10, 50, 50}), (Blocks{0, 2}));
    EXPECT_EQ(Search(*database, {-5, 0, -1, 10}), (Blocks{2, 3}));
    EXPECT_EQ(database->GetShapeInfo(1)->index->GetBlockExtent(3)->extent.minX, -20);
}

TEST_F(SpatialIndex, OfUnknownFieldsCountsForNothing) {
    // This index calls every block empty and comes first, so if it were taken by its position
    // instead of its field, nothing would be found.
    file_.indexes.insert(file_.indexes.begin(),
                         {writer::FieldId(7), std::vector<BlockExtent>(4, {Kind::none})});
    EXPECT_EQ(Search(*Open(), {10, 10, 50, 50}), (Blocks{0, 2}));
    // Removes the index of field 1. The one left, for field 7, must not stand in for it.
    file_.indexes.pop_back();
    EXPECT_FALSE(Open()->GetShapeInfo(1)->index);
}

TEST_F(SpatialIndex, RefusesTheFileOfAnotherTable) {
    struct Case {
        const char* what;
        std::function<void(writer::SpatialFile&)> change;
        bool isRead = false;
    };
    const GUID id = "00112233-4455-6677-8899-AABBCCDDEEFF"_guid;
    table_.header.id = id;
    const writer::SpatialFile sound = file_;
    for (const Case& test :
         {Case{"its own id", [&](auto& file) { file.tableId = id; }, true},
          Case{"another id", [](auto& file) { file.tableId = writer::BlockId(0); }},
          Case{"another kind of file", [](auto& file) { file.header.magic = writer::kTableFile; }},
          Case{"another version", [](auto& file) { file.header.version = 513; }},
          Case{"too few entries", [](auto& file) { file.indexes[0].entries.pop_back(); }},
          Case{"a block twice", [](auto& file) {
                   file.blockIds = {writer::BlockId(0), writer::BlockId(1), writer::BlockId(2),
                                    writer::BlockId(2)};
               }}}) {
        // Starts again from the sound file, so that a case changes one thing only.
        file_ = sound;
        test.change(file_);
        const auto database = Open();
        // The table has to stay readable in every case, whatever became of its index.
        EXPECT_TRUE(database->GetBlockSet(1)->GetBlock(0));
        // The last two cases fail by their entries: three for four blocks, and block 2 listed
        // twice, which leaves block 3 without one.
        EXPECT_EQ(!!database->GetShapeInfo(1)->index, test.isRead) << test.what;
    }
}

TEST(SpatialIndexOfStreets, FindsEveryStreet) {
    constexpr uint32_t kPerBlock = 16;
    const writer::Network town = writer::MakeGrid(20, 20, 1);
    const std::vector<writer::Shape> streets = writer::StreetShapes(town);
    const writer::Table table = writer::MakeStreetTable(town, kPerBlock);
    const std::vector<std::byte> file = writer::WriteTable(table);
    const std::vector<std::byte> indexes = writer::WriteSpatialFile(
        {.indexes = {{writer::FieldId(0), writer::BlockExtents(streets, table.recordCounts)}}});
    const auto database =
        OpenTable(file, {.spatialStream = std::make_unique<CCompStream>(MakeMemorySource(indexes))});
    const auto index = database->GetShapeInfo(0)->index;
    for (size_t street = 0; street < streets.size(); ++street)
        for (const writer::Point point : streets[street][0]) {
            // A rectangle of a single point, which must find the block even where the point lies
            // on the edge of its extent.
            const auto found = index->Search({point.x, point.y, point.x, point.y});
            // Blocks are filled in the order of the streets, so street 35 lies in block 35 / 16 =
            // 2. The position is checked against the count before it is used, and the number found
            // there is compared as well.
            const size_t position = found.Find(static_cast<uint32_t>(street / kPerBlock));
            ASSERT_LT(position, found.GetCount()) << street;
            ASSERT_EQ(found[position].blockId, street / kPerBlock) << street;
        }
}

}  // namespace
