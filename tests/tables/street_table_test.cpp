/*
 * Writes small street databases, opens them and checks what CKTDB2CommonDBWrap and the tables
 * built on the same blocks show: records, indexes, lines, places, searches and computed fields.
 * Expected values are mostly worked out from the town or the rows that were written, so a change
 * to the writer and one to the reader both show up here. Towns come from MakeGrid and have their
 * streets in blocks of Town::kPerBlock; tables for special cases are put together in a
 * writer::Table.
 */
#include "tables/street_table.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

#include <gtest/gtest.h>

#include "blockdb/storage/database/open_streets.h"
#include "blockdb/storage/writer/first_index_writer.h"
#include "blockdb/storage/writer/index_writer.h"
#include "blockdb/storage/writer/network.h"
#include "blockdb/storage/writer/spatial_writer.h"
#include "framework/text/utf16.h"
#include "support/failure.h"
#include "support/temporary_folder.h"
#include "tables/field_description.h"
#include "tables/network_level.h"
#include "tables/record_search.h"
#include "tables/town.h"
#include "values/memory_table.h"
#include "values/shapes/stored_shape.h"
#include "values/types/value.h"

namespace {

constexpr uint32_t kShape = 0;
// The distance between neighbouring junctions: street 0 of the town runs from 10 to 10 + 1/128.
// This is exact in a double, so points can be compared for equality.
constexpr double kCell = 1.0 / 128;

// 0---1---2     streets 0 to 6: the rows from the left, each before the columns that end on its junctions
// |   |   |
// 3---4---5     two blocks, of 5 and 2 streets
writer::Network SmallTown() {
    writer::Network town = writer::MakeGrid(3, 2, 1);
    // Without bends a street has just its two end points, on which the expected "2 2" and the
    // count from ReadPoints rely.
    for (writer::Street& street : town.streets)
        street.via.clear();
    return town;
}

TEST(StreetTable, ShowsADatabaseRecordByRecord) {
    const Town town(SmallTown());
    const auto table = MakeCounted<CKTDB2CommonDBWrap>(town.OpenBlocks());
    ASSERT_EQ(table->GetFieldCount(), 4u);
    EXPECT_EQ(table->GetFieldInfo(kShape)->type.type, CDFieldType::ShapeF64);
    EXPECT_EQ(table->GetFieldInfo(1)->name, CMyString(u"NAME"));
    EXPECT_FALSE(table->GetFieldInfo(4));

    EXPECT_EQ(table->GetBlockCount(), 2u);
    EXPECT_TRUE(table->AreAllBlocksValid());
    EXPECT_FALSE(table->IsBlockValid(2));
    EXPECT_EQ(ShowColumn(*table, 1, 3), "50 50");
    // A list of fields may be in any order and name a field twice. Values are then counted by the
    // list and not by the table: value 1 is the shape, and value 3 lies behind the list and is
    // null.
    const uint32_t fields[] = {1, kShape, 1};
    const auto record = table->GetBlock(0, fields)->GetRecord(0);
    ASSERT_EQ(record->GetFieldCount(), 3u);
    EXPECT_EQ(record->GetValue(3), nullptr);
    const auto& shape = *record->GetValue(1)->Get<CMyUnkPtr<CShapeF64I>>();
    SGeoPoint points[2];
    ASSERT_EQ(shape->ReadPoints(0, points), 2u);
    EXPECT_EQ(points[0], (SGeoPoint{10, 50}));
    EXPECT_EQ(points[1], (SGeoPoint{10 + kCell, 50}));

    const uint32_t missing = 4;
    EXPECT_FALSE(table->GetBlock(0, {&missing, 1}));
    EXPECT_FALSE(table->GetBlock(2, fields));
    // An empty list is valid: the records are there, without values. Block 1 has streets 5 and 6
    // as its records 0 and 1, so there is no record 2.
    EXPECT_EQ(table->GetBlock(1, {})->GetRecord(1)->GetFieldCount(), 0u);
    EXPECT_FALSE(table->GetBlock(1, {})->GetRecord(2));
}

TEST(StreetTable, NumbersItsRecords) {
    const Town town(SmallTown());
    const auto table = MakeCounted<CKTDB2CommonDBWrap>(town.OpenBlocks());
    ASSERT_EQ(table->GetRecordCount(), 7u);
    // Leads a position to an id, from there to a place and back. With 5 streets in a block,
    // position 6 is record 1 of block 1.
    for (uint32_t position = 0; position < 7; ++position) {
        const uint32_t id = table->PositionToRecordID(position).value();
        const SRecordPlace place = table->CrackRecordID(id).value();
        EXPECT_EQ(place, (SRecordPlace{position / Town::kPerBlock, position % Town::kPerBlock}));
        EXPECT_EQ(table->MakeRecordID(place), id);
        EXPECT_EQ(table->RecordIDToPosition(id), position);
    }
    EXPECT_FALSE(table->MakeRecordID({2, 0}));
    EXPECT_FALSE(table->CrackRecordID(7));
}

TEST(StreetTable, KeepsRecordsApartThatAreHeldTogether) {
    const Town town(SmallTown());
    auto table = MakeCounted<CKTDB2CommonDBWrap>(town.OpenBlocks());
    const uint32_t speed = 3, shape = kShape;
    std::map<uint32_t, CMyUnkPtr<XJ::CSTRecordI>> held;
    std::vector<CRDataType> shapes;
    {
        // The block is let go at the end of this scope, while its records and copies of their
        // shapes stay held.
        const auto block = table->GetBlock(0, {&shape, 1});
        for (uint32_t i = 0; i < 5; ++i) {
            held[i] = block->GetRecord(i);
            shapes.push_back(*held[i]->GetValue(0));
        }
    }
    // Record 1 goes, but its shape is still checked below, so a shape must not depend on its
    // record.
    held.erase(1);
    const auto other = table->GetBlock(1, {&speed, 1})->GetRecord(0);
    table = {};  // records and shapes live on without it
    for (uint32_t i = 0; i < 5; ++i) {
        SGeoPoint point;
        ASSERT_EQ((*shapes[i].Get<CMyUnkPtr<CShapeF64I>>())->ReadPoints(0, {&point, 1}), 1u);
        const auto& start = town.network.junctions[static_cast<size_t>(town.network.streets[i].from)];
        EXPECT_EQ(point, (SGeoPoint{start.lon, start.lat})) << i;
    }
    EXPECT_EQ(*other->GetValue(0)->Get<SFixedPoint>(), (SFixedPoint{50, 0}));
}

constexpr uint32_t kRowsPerBlock = 4;

/// Lists of the blocks in which the listed records are.
void NameBlocks(writer::AttributeIndex& index) {
    // From here on the lists count as numbers of blocks, so this flag and the division below
    // belong together.
    index.form.namesRecords = false;
    for (auto& [key, list] : index.lists) {
        for (uint32_t& record : list)
            record /= kRowsPerBlock;
        // Removes repeated blocks, which stand side by side as long as the records ascend: rows 0,
        // 1, 5 and 7 become 0, 0, 1, 1 and then 0, 1.
        list.erase(std::unique(list.begin(), list.end()), list.end());
    }
}

TEST(StreetTable, FindsTheSameRecordsWhateverItsIndexNames) {
    constexpr int32_t kNull = -999;
    const std::vector<int32_t> numbers{7, 7, 0, 5, kNull, 7, -1, 7, 5, 5, 5, 5, kNull, 0, 300};
    std::vector<int32_t> filed = numbers;
    // Nulls are filed under 0, so the index lists rows 2, 4, 12 and 13 there. Only 2 and 13 hold a
    // 0, and the search has to drop the others even when the index is called exact.
    std::ranges::replace(filed, kNull, 0);
    const writer::AttributeIndex exact = writer::IndexNumbers(0, filed);
    // The inexact index has the same lists as the exact one and differs by its flag alone. The
    // other two name blocks, so a search has to look through the records of these blocks for the
    // number.
    writer::AttributeIndex inexact = exact, blocks = exact, wide = writer::IndexNumbers(0, filed, 64);
    inexact.form.isExact = false;
    NameBlocks(blocks);
    NameBlocks(wide);
    writer::FirstIndex first;
    for (const auto& [key, list] : blocks.lists)
        if (key < 1000) first.lists[key] = list;  // it has no negative ones
    const struct {
        const char* what;
        std::vector<std::byte> index;
        writer::Generation generation = writer::Generation::second;
        bool hasDecimals = false;
    } cases[]{
        {"exact", writer::WriteAttributeIndex(exact)},
        {.what = "exact, of decimals", .index = writer::WriteAttributeIndex(exact), .hasDecimals = true},
        {"inexact", writer::WriteAttributeIndex(inexact)},
        {"blocks", writer::WriteAttributeIndex(blocks)},
        {"blocks, keys of 64 bits", writer::WriteAttributeIndex(wide)},
        {"first generation", writer::WriteFirstIndex(first), writer::Generation::first}};
    for (const auto& [what, file, generation, hasDecimals] : cases) {
        writer::Table source{.generation = generation};
        source.SetBlocks(numbers.size(), kRowsPerBlock);
        if (hasDecimals)
            source.AddDecimals("ID", {numbers.begin(), numbers.end()}, 1);
        else
            source.AddIntegers("ID", numbers, kNull);
        const TemporaryFolder folder;
        // The index files lie beside the table under the same stem, as OpenStreets gets just the
        // path of x.tgx.
        folder.Write("x.idx", file);
        const std::string indexes[] = {"x.idx"};
        const bool isFirst = generation == writer::Generation::first;
        folder.Write("x.idi", isFirst ? "[Index]\r\nField0Path=x.idx\r\nField0Encoder=0\r\n"
                                      : writer::WriteIndexDescriptor(indexes));
        const auto table =
            MakeCounted<CKTDB2CommonDBWrap>(OpenStreets(folder.Write("x.tgx", writer::WriteTable(source))));
        const auto index = table->GetFieldIndex(0);
        ASSERT_TRUE(index) << what;
        for (const int32_t number : {0, 5, 6, 7, 300, -1}) {
            std::vector<SRecordPlace> expected;
            // The answer is worked out from the rows themselves: 7 is in rows 0, 1, 5 and 7, which
            // are the places {0, 0}, {0, 1}, {1, 1} and {1, 3}.
            for (uint32_t row = 0; row < numbers.size(); ++row)
                if (numbers[row] == number) expected.push_back({row / kRowsPerBlock, row % kRowsPerBlock});
            const auto found = index->FindRecords(number);
            // Row 6 holds -1, but the index of the first generation has no negative keys. It has
            // to give no answer, which differs from an empty one: 6 is in no row, and there the
            // result exists and is empty.
            if (isFirst && number < 0) {
                EXPECT_FALSE(found);
            } else {
                ASSERT_TRUE(found) << what << ", " << number;
                EXPECT_EQ(std::vector(found->begin(), found->end()), expected) << what << ", " << number;
            }
        }
    }
}

TEST(StreetTable, ListsNoRecordsThatItsFileCannotHold) {
    const std::vector<int32_t> numbers{7, 7, 7};
    writer::AttributeIndex index = writer::IndexNumbers(0, numbers);
    index.form.namesRecords = false;
    // The index says that 7 is somewhere in block 0, so how many records are found depends on what
    // the table says of this block: 3 records, or 8388608 where the file still holds three values.
    index.lists = {{7, {0}}};
    const TemporaryFolder folder;
    folder.Write("x.idx", writer::WriteAttributeIndex(index));
    const std::string indexes[] = {"x.idx"};
    folder.Write("x.idi", writer::WriteIndexDescriptor(indexes));
    for (const uint32_t claimed : {3, 1 << 23}) {
        writer::Table file;
        file.AddIntegers("ID", numbers);
        // Writes the three real values whatever range is asked for. The lambda holds a copy of the
        // former function, as it would otherwise call itself.
        file.codings[0].write = [write = file.codings[0].write](size_t, size_t) { return write(0, 3); };
        file.recordCounts = {claimed};
        const auto table =
            MakeCounted<CKTDB2CommonDBWrap>(OpenStreets(folder.Write("x.tgx", writer::WriteTable(file))));
        const auto found = table->GetFieldIndex(0)->FindRecords(7);
        EXPECT_EQ(found ? found->size() : 0, claimed == 3 ? 3 : 0);
    }
}

enum class KindCode : uint32_t { line = 50, area = 51, point = 52 };

/// A table of one block, with a column of shapes for each of the kinds.
CMyUnkPtr<CKTBlockSetI> OpenShapes(const std::vector<writer::Shape>& shapes,
                                   const std::vector<KindCode>& kinds, const TemporaryFolder& folder) {
    writer::Table file;
    file.SetBlocks(shapes.size(), static_cast<uint32_t>(shapes.size()));
    for (const KindCode kind : kinds) {
        // The last column is SHAPE, those before it GEOMETRY0, GEOMETRY1 and so on. The count is
        // taken before the column is added, hence the 1.
        const bool isLast = file.fields.size() + 1 == kinds.size();
        file.AddLines(isLast ? "SHAPE" : "GEOMETRY" + std::to_string(file.fields.size()), shapes, 1);
        // The first byte of the parameters tells the kind.
        writer::BitWriter parameters;
        // The codes 50 to 52 fit into one group of seven bits, so one byte takes the place of the
        // one that is skipped below. The other parameters are copied as they are.
        parameters.WriteVarUInt(static_cast<uint32_t>(kind), 7);
        for (const std::byte byte : std::span(file.fields.back().parameters.GetBytes()).subspan(1))
            parameters.WriteBits(std::to_integer<uint64_t>(byte), 8);
        file.fields.back().parameters = parameters;
    }
    return OpenStreets(folder.Write("shapes.tgx", writer::WriteTable(file)));
}

TEST(StreetTable, ReadsLinesWithTheirGaps) {
    const std::vector<writer::Shape> shapes{{{{0, 0}, {1, 0}}},
                                            {{{2, 0}, {3, 0}}, {{5, 0}, {6, 0}, {7, 0}}, {{9, 0}, {9, 1}}},
                                            {{{4, 4}}, {{4, 4}, {5, 5}}, {{5, 5}, {6, 4}}},
                                            {{{8, 8}, {9, 9}}}};
    // Read as a line, a part that begins where the last one ended is joined to it: {4, 4}, then
    // {4, 4} to {5, 5}, then {5, 5} to {6, 4} make one part of three points. The gaps of the
    // second shape, as from {3, 0} to {5, 0}, remain.
    std::vector<writer::Shape> lines = shapes;
    lines[2] = {{{4, 4}, {5, 5}, {6, 4}}};  // as they touch; parts of areas may
    const TemporaryFolder folder;
    const auto table =
        MakeCounted<CKTDB2CommonDBWrap>(OpenShapes(shapes, {KindCode::line, KindCode::area}, folder));
    for (const uint32_t field : {0, 1}) {
        const SBlockLines read = table->ReadLines(0, field);
        for (uint32_t street = 0; street < shapes.size(); ++street) {
            writer::Shape parts;
            for (const std::span<const SGeoPoint> part : read.GetParts(street)) {
                parts.emplace_back();
                for (const SGeoPoint point : part)
                    parts.back().push_back({static_cast<int32_t>(point.x), static_cast<int32_t>(point.y)});
            }
            EXPECT_EQ(parts, (field == 0 ? lines : shapes)[street]) << street;
        }
    }
    // GetBlock gives null for such a number, whereas ReadLines throws.
    EXPECT_THROW(table->ReadLines(1, kShape), std::exception) << "no such block";
}

TEST(StreetTable, FindsItsLinesAmongOtherShapes) {
    // Points are passed over, and areas count like lines. Between two lines the name SHAPE
    // decides, but the kind comes first: in the last case SHAPE is a column of points, so the area
    // in column 0 is taken.
    const std::pair<std::vector<KindCode>, uint32_t> cases[] = {
        {{KindCode::point, KindCode::line}, 1},
        {{KindCode::point, KindCode::line, KindCode::line}, 2},  // the one that is named SHAPE
        {{KindCode::area, KindCode::point}, 0},
    };
    for (const auto& [kinds, found] : cases) {
        const TemporaryFolder folder;
        const auto blocks = OpenShapes({{{{1, 2}}}}, kinds, folder);
        EXPECT_EQ(MakeCounted<CKTDB2CommonDBWrap>(blocks)->GetShapeField(), found);
        const auto level = MakeCounted<CNetLevelCommonDB>(blocks, CFormulaFieldFactory());
        EXPECT_TRUE(level->AddFormulaField({}, FormulaKind::geometry, {}));
    }
}

TEST(StreetTable, CountsPlacesFromItsOrigin) {
    const std::vector<writer::Shape> shapes{{{{0, 0}, {1, 1}}}, {{{8, 4}, {10, 6}}}};
    writer::Table file;
    file.SetBlocks(shapes.size(), 1);
    // A place is the origin plus half the number in the file: {8, 4} becomes {100 + 4, 300 + 2}
    // and {10, 6} becomes {105, 303}.
    file.AddLines("SHAPE", shapes, 0.5, 100, 300);
    const TemporaryFolder folder;
    // The extents are made from the unscaled shapes, so origin and scale have to count for the
    // search by place too, or the rectangle below would miss block 1.
    folder.Write("lines.tgi",
                 writer::WriteSpatialFile(
                     {.indexes = {{writer::FieldId(0), writer::BlockExtents(shapes, file.recordCounts)}}}));
    const auto table =
        MakeCounted<CKTDB2CommonDBWrap>(OpenStreets(folder.Write("lines.tgx", writer::WriteTable(file))));
    EXPECT_EQ(table->ReadLines(1, kShape).points, (std::vector<SGeoPoint>{{104, 302}, {105, 303}}));
    const SGeoExtent extent{104, 303, 105, 302};
    EXPECT_EQ(table->GetBlockExtent(1, kShape), extent);
    EXPECT_EQ(table->BrowseBlocksInRect(kShape, extent), std::vector<uint32_t>{1});
}

TEST(StreetTable, FindsBlocksByPlace) {
    const Town town(writer::MakeGrid(9, 9, 3));
    const auto table = MakeCounted<CKTDB2CommonDBWrap>(town.OpenBlocks());
    const SGeoExtent all = table->GetFieldExtent(kShape).value();
    EXPECT_EQ(all.left, 10);
    EXPECT_EQ(all.bottom, 50);
    EXPECT_EQ(all.right, 10 + (8 + 1.0 / 8) * kCell) << "a bent street at the edge";
    EXPECT_FALSE(table->GetFieldExtent(1));

    std::vector<uint32_t> everyBlock(table->GetBlockCount());
    std::iota(everyBlock.begin(), everyBlock.end(), 0u);
    const double infinity = std::numeric_limits<double>::infinity();
    EXPECT_EQ(table->BrowseBlocksInRect(kShape, {-infinity, infinity, infinity, -infinity}), everyBlock);
    EXPECT_EQ(table->BrowseBlocksInRect(kShape, {-1e300, 90, 1e300, -90}), everyBlock);
    // This rectangle is valid but far from the town, so the list is empty. No list at all, as in
    // the next two, means that the question has no answer: one side is no number, or the field has
    // no shapes.
    EXPECT_EQ(table->BrowseBlocksInRect(kShape, {20, 21, 21, 20}), std::vector<uint32_t>());
    EXPECT_FALSE(table->BrowseBlocksInRect(kShape, {std::nan(""), 90, 180, -90}));
    EXPECT_FALSE(table->BrowseBlocksInRect(1, all));

    for (uint32_t block = 0; block < table->GetBlockCount(); ++block) {
        const SGeoExtent extent = table->GetBlockExtent(block, kShape).value();
        for (size_t street = block * Town::kPerBlock;
             street < std::min<size_t>((block + 1) * Town::kPerBlock, town.shapes.size()); ++street)
            for (const writer::Point point : town.shapes[street][0]) {
                const double x = point.x * writer::kStreetScale, y = point.y * writer::kStreetScale;
                EXPECT_TRUE(extent.left <= x && x <= extent.right && extent.bottom <= y && y <= extent.top)
                    << street;
                // A rectangle without size, at a point of a street, still has to find the block;
                // others may be found beside it. An extent that was rounded inwards could fail
                // here.
                const auto found = table->BrowseBlocksInRect(kShape, {x, y, x, y});
                EXPECT_NE(std::ranges::find(*found, block), found->end()) << street;
            }
    }
    EXPECT_FALSE(table->GetBlockExtent(table->GetBlockCount(), kShape));
}

/// The streets that a search finds, by their number.
std::vector<uint32_t> Find(CCommonDatabaseI& table, const SRecordSearch& search) {
    const auto found = table.QueryRecords(search);
    // Does not stop the function, so the loop below has to cope with a search that was refused.
    EXPECT_TRUE(found);
    std::vector<uint32_t> streets;
    // Turning a place into a number works because blocks before the last are full: with 5 streets
    // in a block, {1, 1} is street 6.
    while (const auto place = found ? found->Next() : std::nullopt)
        streets.push_back(place->block * Town::kPerBlock + place->index);
    return streets;
}

TEST(StreetTable, FindsRecordsByPlaceAndCondition) {
    const Town town(writer::MakeGrid(9, 9, 3));
    const auto table = MakeCounted<CKTDB2CommonDBWrap>(town.OpenBlocks());
    const auto count = static_cast<uint32_t>(town.network.streets.size());
    // Works out the expected streets by trying them one after the other. The result ascends, and a
    // search has to keep this order too.
    const auto streets = [&](auto isWanted) {
        std::vector<uint32_t> wanted;
        for (uint32_t street = 0; street < count; ++street)
            if (isWanted(street)) wanted.push_back(street);
        return wanted;
    };
    const auto isFast = [&](uint32_t street) { return town.network.streets[street].kmh > 50; };
    // Only streets at junction 40, in the middle of the grid, come as close to it.
    const writer::LonLat middle = town.network.junctions[40];
    const double reach = kCell / 20;
    const SGeoExtent square{middle.lon - reach, middle.lat + reach, middle.lon + reach, middle.lat - reach};
    const auto isThere = [&](uint32_t street) {
        return town.network.streets[street].from == 40 || town.network.streets[street].to == 40;
    };
    EXPECT_EQ(Find(*table, {}).size(), count);
    EXPECT_EQ(Find(*table, {.filter = u"SPEED > 50"}), streets(isFast));
    EXPECT_EQ(Find(*table, {.rectangle = square}), streets(isThere));
    EXPECT_EQ(Find(*table, {.filter = u"SPEED <= 50", .rectangle = square}),
              streets([&](uint32_t street) { return isThere(street) && !isFast(street); }));

    const auto area = MakeCounted<CStShpF64Im>();
    area->SetKind(ShapeKind::area);
    // The four corners are enough; the first is not repeated to close the area.
    area->AddPart(std::array{SGeoPoint{square.left, square.top}, SGeoPoint{square.right, square.top},
                             SGeoPoint{square.right, square.bottom}, SGeoPoint{square.left, square.bottom}});
    EXPECT_EQ(Find(*table, {.shape = area.Get()}), streets(isThere));
    // The next three searches are refused with null: a point as the region, an unknown column in
    // the condition, and a rectangle on a field that has no shapes.
    area->SetKind(ShapeKind::point);
    EXPECT_FALSE(table->QueryRecords({.shape = area.Get()}));
    EXPECT_FALSE(table->QueryRecords({.filter = u"NOWHERE = 1"}));
    EXPECT_FALSE(table->QueryRecords({.rectangle = square, .shapeField = 1}));

    const auto found = table->QueryRecords({.filter = u"SPEED > 50"});
    const std::vector<uint32_t> fast = streets(isFast);
    const auto placeOf = [](uint32_t street) {
        return SRecordPlace{street / Town::kPerBlock, street % Town::kPerBlock};
    };
    // SkipTo gives the first hit at or behind a place and moves past it. After fast[2] a jump back
    // to fast[0] therefore gives fast[3], and one to the street behind fast[4] gives fast[5].
    // Reset is the way back to the start.
    EXPECT_EQ(found->SkipTo(placeOf(fast[2])), placeOf(fast[2]));
    EXPECT_EQ(found->SkipTo(placeOf(fast[0])), placeOf(fast[3])) << "never back";
    EXPECT_EQ(found->SkipTo(placeOf(fast[4] + 1)), placeOf(fast[5]));
    EXPECT_FALSE(found->SkipTo({table->GetBlockCount(), 0}));
    found->Reset();
    EXPECT_EQ(found->Next(), placeOf(fast[0]));
}

TEST(StreetTable, FindsStreetsBehindOneWithoutAShape) {
    const auto line = MakeCounted<CStShpF64Im>();
    line->SetKind(ShapeKind::line);
    line->AddPart(std::array{SGeoPoint{0, 0}, SGeoPoint{2, 2}});
    const CRDataType street{CMyUnkPtr<CShapeF64I>(line)}, nowhere(CRDataType::ShapeF64);
    const auto table =
        MakeCounted<MemoryTable>(std::vector<CAttField>{{u"SHAPE", 0, {.type = CDFieldType::ShapeF64}}},
                                 std::vector<MemoryTable::Rows>{{{street}, {nowhere}, {street}}});
    CKTBrowsedBlocks blocks;
    blocks.AddBlock(0);
    // The rectangle covers the first half of the line. Row 1, which has no shape, must be passed
    // over and not end the search, so that row 2 is found too.
    const auto found = MakeCounted<CStreetRecordBrowser>(
        table, CKTFltrBlockIDBrowser(blocks), MakeRegions({.rectangle = SGeoExtent{0, 1, 1, 0}}), 0);
    EXPECT_EQ(found->Next(), (SRecordPlace{0, 0}));
    EXPECT_EQ(found->Next(), (SRecordPlace{0, 2}));
    EXPECT_FALSE(found->Next());
}

TEST(NetworkLevel, ComputesItsFields) {
    const Town town(SmallTown());
    // The number of points stands in for the length of a line, so a street gives 2 and no real
    // distance has to be known.
    const auto level = MakeCounted<CNetLevelCommonDB>(
        town.OpenBlocks(),
        CFormulaFieldFactory{.tableName = u"streets",
                             .fields = {},
                             .attributes = {},
                             .otherTables = {},
                             .lineLength = [](auto line) -> std::optional<double> { return line.size(); }});
    EXPECT_EQ(level->GetFieldCount(), 0u);
    // These two are refused, for another table and for an unknown column, and leave no field
    // behind: seven calls make five fields.
    EXPECT_FALSE(level->AddFormulaField(u"Wrong", FormulaKind::geometry, u"other.SHAPE"));
    EXPECT_FALSE(level->AddFormulaField(u"Wrong", FormulaKind::number, u"streets.NOWHERE"));
    EXPECT_TRUE(level->AddFormulaField(u"Half", FormulaKind::number, u"Streets.SPEED / 2"));
    EXPECT_TRUE(level->AddFormulaField(u"Place", FormulaKind::geometry, u"streets.shape"));
    EXPECT_TRUE(level->AddFormulaField(u"Sum", FormulaKind::number, u"streets.SPEED + streets.CLASS"));
    EXPECT_TRUE(level->AddFormulaField(u"Points", FormulaKind::number, u"ShapeLen(streets.SHAPE)"));
    EXPECT_TRUE(level->AddFormulaField(u"Name", FormulaKind::text, u"streets.NAME"));
    ASSERT_EQ(level->GetFieldCount(), 5u);
    EXPECT_EQ(level->GetFieldInfo(1)->name, CMyString(u"Place"));
    EXPECT_EQ(level->GetFieldInfo(1)->number, 1u);

    EXPECT_EQ(ShowColumn(*level, 1, 0), "25 25");
    EXPECT_EQ(ShowColumn(*level, 1, 2), "53 53");
    EXPECT_EQ(ShowColumn(*level, 1, 3), "2 2");
    EXPECT_EQ(level->ReadNumbers(1, 2).numbers, (std::vector<double>{53, 53}));
    // A geometry read as numbers gives NaN, and a block that does not exist gives an empty list.
    // Neither throws.
    EXPECT_TRUE(std::isnan(level->ReadNumbers(1, 1).numbers.at(0)));
    EXPECT_TRUE(level->ReadNumbers(2, 1).numbers.empty());
    EXPECT_TRUE(level->GetFieldExtent(1));
    EXPECT_FALSE(level->GetFieldExtent(3)) << "a number has no place";
    // Values have to be the same after the release, so whatever was dropped must be read again on
    // demand.
    level->ReleaseCaches();
    EXPECT_EQ(ShowColumn(*level, 1, 0), "25 25");
}

/// The keys of a section.
class Keys : public CKeyDecoderI {
public:
    explicit Keys(std::map<std::u16string, std::u16string, std::less<>> values)
        : values_(std::move(values)) {}

    // A missing key gives false and leaves the output as it was, which the reader turns into its
    // complaint that there is no such key.
    bool Decode(std::u16string_view key, std::span<char16_t> output) override {
        const auto value = values_.find(key);
        if (value == values_.end()) return false;
        StrCopyBounded(output, value->second);
        return true;
    }

private:
    std::map<std::u16string, std::u16string, std::less<>> values_;
};

TEST(FieldDescription, DerivesFieldsFromThoseOfADatabase) {
    const Town town(SmallTown());
    // Counts points times a factor. With 1 and 10 the results show which of the two lengths was
    // used.
    const auto points = [](double factor) {
        return [=](std::span<const SGeoPoint> line) -> std::optional<double> { return line.size() * factor; };
    };
    const SFieldLengths lengths{.usual = points(1), .exact = points(10)};
    const auto blocks = town.OpenBlocks();
    // A field is described under its own name: a letter in either case, a column and maybe a
    // factor. The empty entry between Place and Name is passed over, which leaves seven fields. In
    // "0,5, miles" the first comma belongs to the number and the second ends it, while in
    // "2,classes" the comma ends it at once: class 3 times 2 gives 6.
    const std::map<std::u16string, std::u16string, std::less<>> description{
        {u"FieldsList", u"Place,, Name, Length,Exact,Twice, Negative, Group"},
        {u"Place", u"d shape"},
        {u"Name", u"D NAME"},
        {u"Length", u"L SHAPE"},
        {u"Exact", u"el, SHAPE 0,5, miles"},
        {u"Twice", u"L CLASS 2,classes"},
        {u"Negative", u"L CLASS -1"},
        {u"Group", u"G CLASS"},
        {u"GroupGroupsNum", u"2"},
        {u"GroupGroup1", u"0..1"},
        {u"GroupGroup2", u"*"},
    };
    const auto read = [&](auto keys) {
        return ReadFieldDescription(*MakeCounted<Keys>(keys), blocks->GetDatabase(), lengths);
    };
    const auto table = MakeCounted<CKTDB2CommonDBWrapExt>(blocks, read(description));
    ASSERT_EQ(table->GetFieldCount(), 7u);
    EXPECT_EQ(table->GetFieldInfo(0)->type.type, CDFieldType::ShapeF64);
    EXPECT_EQ(table->GetFieldInfo(2)->name, CMyString(u"Length"));
    EXPECT_EQ(ShowColumn(*table, 1, 2), "2 2");
    EXPECT_EQ(ShowColumn(*table, 1, 3), "10 10") << "2 points, 10 for each, half of it";
    EXPECT_EQ(ShowColumn(*table, 1, 4), "6 6");
    EXPECT_EQ(ShowColumn(*table, 1, 5), "-3 -3");
    // Class 3 is outside 0..1 and falls to "*". That is GroupGroup2, but its number is 1, as the
    // results count from 0.
    EXPECT_EQ(ShowColumn(*table, 1, 6), "1 1");

    const struct {
        const char16_t* key;
        const char16_t* value;  // null: the key is missing
        const char16_t* complaint;
    } kFaults[] = {
        {u"FieldsList", nullptr, u"There is no FieldsList"},
        {u"Name", nullptr, u"There is no Name"},
        {u"GroupGroupsNum", nullptr, u"There is no GroupGroupsNum"},
        {u"GroupGroup2", nullptr, u"There is no GroupGroup2"},
        {u"Name", u"D NOWHERE", u"Name: \"NOWHERE\" is no field of the streets"},
        {u"Name", u"X NAME", u"Name: \"X\" is none of D, G, L and EL"},
        {u"Name", u"D", u"Name: \"\" is no field of the streets"},
    };
    for (const auto& fault : kFaults) {
        // Changes a copy, so that a case has one fault alone and the next begins with the sound
        // description.
        auto keys = description;
        keys.erase(fault.key);
        if (fault.value) keys[fault.key] = fault.value;
        const CXJExceptionI error = GetFailure([&] { read(keys); });
        EXPECT_EQ(error.message, fault.complaint);
    }
}

}  // namespace
