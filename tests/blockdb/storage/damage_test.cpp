/*
 * Builds tables with the writer, spoils them, and checks that reading ends in a value or in the
 * expected exception. Some tests change one count, width or id by hand and let ReadFirstValues
 * turn the outcome into a Failure to compare. Others give a sound file to Sweep, with a function
 * that opens the file it is handed and reads it or searches its index. The rest write files whose
 * records take few bits or none, so that a short file promises a great deal of work, which the
 * reader has to keep within bounds.
 */
#include "support/damage.h"

#include <cstdlib>
#include <functional>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/codecs/decompressor.h"
#include "blockdb/storage/database/column_decoder.h"
#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/first_generation_writer.h"
#include "blockdb/storage/writer/network.h"
#include "blockdb/storage/writer/spatial_writer.h"
#include "blockdb/storage/writer/tree_writer.h"

// Damaged files end in a value or in an exception, never in a crash or a request for memory that their size
// does not explain.

namespace {

constexpr uint32_t kBlocksSection = 0x14;
constexpr uint32_t kCodingsSection = 0x15;
constexpr uint32_t kFieldsSection = 0x16;

// PrintTo uses these values as indexes into its names, so a new outcome needs a name at the same
// position there.
enum class Failure { none, endOfFile, overrun, notSupported, memory, other };

void PrintTo(Failure failure, std::ostream* out) {
    constexpr const char* kNames[]{"none", "end of file", "over-run", "not supported", "memory", "other"};
    *out << kNames[static_cast<int>(failure)];
}

/// Opens a table and reads the first value of its first field in each block.
Failure ReadFirstValues(const std::vector<std::byte>& file) {
    // Failures arrive both as exception classes and as CXJExceptionEx with a code. Both are
    // brought to the same outcomes here, so a case need not know which way a failure came. An
    // exception of another type leaves the function and fails the test.
    try {
        const auto database = OpenTable(file);
        for (uint32_t block = 0; block < database->GetRecords().GetBlockCount(); ++block)
            database->ReadBlock(block)->GetValue(database->GetHeader().GetFields().at(0), 0);
        return Failure::none;
    } catch (const CArchiveException& error) {
        return error.cause == CArchiveException::badIndex ? Failure::overrun : Failure::other;
    } catch (const CNotSupportedException&) {
        return Failure::notSupported;
    } catch (const CMemoryException&) {
        return Failure::memory;
    } catch (const CXJExceptionEx& error) {
        return error.code == kXJFileError      ? Failure::endOfFile
               : error.code == kXJNotSupported ? Failure::notSupported
               : error.code == kXJOutOfMemory  ? Failure::memory
                                               : Failure::other;
    }
}

/// A table of one constant column, which takes no bits however many records there are.
writer::Table ConstantTable() {
    writer::Table table;
    table.SetBlocks(3, 3);
    table.AddIntegers("N", {1, 1, 1});
    // The capture copies the column's own writer before the assignment replaces it. The new one
    // ignores the range it is asked for and writes the three ones, so a test can claim 5'000'000
    // records without the writer looking past its three values.
    table.codings[0].write = [write = table.codings[0].write](size_t, size_t) { return write(0, 3); };
    return table;
}

/// A table with the same word in all records, which takes no bits either.
writer::Table RepeatOneWord(uint32_t records, uint32_t length) {
    writer::Table table;
    table.SetBlocks(1, 1);
    table.AddTexts("T", {"x"});
    table.recordCounts = {records};
    table.codings[0].width = length;
    table.codings[0].write = [length](size_t, size_t) {
        writer::BitWriter bits;
        bits.WriteBit(false);
        for (const uint32_t size : {1u, length})  // bytes of a character, most characters
            bits.WriteVarUInt(size, 5);
        bits.WriteBit(false);
        // Only the symbol 0 is counted, so the tree has a single leaf and a record needs no bits
        // to choose it. With a length of 250 the block stores 250 characters once, for one record
        // as for a million.
        writer::TreeWriter tree;
        tree.Count(0);
        tree.Build(writer::TreeShape::comb);
        tree.WriteHead(bits, writer::Generation::second);
        for (const uint32_t size : {1u, 1u, length})  // words, bytes of a character, characters
            bits.WriteVarUInt(size, 5);
        bits.WriteBit(false);
        bits.WriteVarUInt(length, 5);
        bits.WriteBytes(std::string(length, 'x'));
        return bits;
    };
    return table;
}

// Writes a file whose only section claims a million entries and ends right after that number. The
// reader has to compare the number with the bytes that are left before it sets aside room for the
// entries.
std::vector<std::byte> WithCount(uint32_t section) {
    writer::BitWriter count;
    count.WriteVarUInt(1'000'000, 7);
    return writer::WriteContainer({}, std::vector<writer::Section>{{section, count}});
}

TEST(Damage, CountsAreHeldAgainstTheFile) {
    constexpr uint32_t kMax = 0xFFFFFFFF;
    const auto changed = [](const std::function<void(writer::Table&)>& change) {
        writer::Table table = ConstantTable();
        change(table);
        return writer::WriteTable(table);
    };
    // A container without sections ends with its number of tags, a single zero byte. Written over
    // with 100, it claims tags where the file is already at its end.
    std::vector<std::byte> manyTags = writer::WriteContainer({}, {});
    manyTags.back() = std::byte{100};
    struct Case {
        const char* what;
        std::vector<std::byte> file;
        Failure expected;
    };
    // Size alone is no reason to refuse: one block of 70'000 records among small ones is read. But
    // 5'000'000 in one block, or 100 blocks of 65'536, together 6'553'600, end like a file that is
    // too short. The column needs no bits for its values, so the counts themselves have to cause
    // the refusal.
    const Case cases[]{
        {"sound", changed([](writer::Table&) {}), Failure::none},
        {"a large block among small ones", changed([](writer::Table& table) {
             table.recordCounts.assign(100, 1);
             table.recordCounts[50] = 70'000;
         }),
         Failure::none},
        {"tags", manyTags, Failure::endOfFile},
        {"codings", WithCount(kCodingsSection), Failure::endOfFile},
        {"fields", WithCount(kFieldsSection), Failure::endOfFile},
        {"blocks", WithCount(kBlocksSection), Failure::endOfFile},
        {"records of all blocks", changed([](writer::Table& table) {
             // The sum is 0xFFFFFFFF + 1, or 2^32, which would wrap to 0 in 32 bits and pass for
             // an empty table.
             table.recordCounts = {kMax, 1};
         }),
         Failure::notSupported},
        {"records of many blocks",
         changed([](writer::Table& table) { table.recordCounts.assign(100, 1u << 16); }), Failure::endOfFile},
        {"records of a block", changed([](writer::Table& table) { table.recordCounts = {5'000'000}; }),
         Failure::endOfFile},
        {"bytes of a value", changed([](writer::Table& table) { table.codings[0].width = kMax; }),
         Failure::memory},
        {"too few bytes for a value", changed([](writer::Table& table) { table.codings[0].width = 3; }),
         Failure::overrun},
        {"no bytes for a value", changed([](writer::Table& table) { table.codings[0].width = 0; }),
         Failure::overrun},
        {"an unknown rule", changed([](writer::Table& table) { table.codings[0].rule = kNoGuid; }),
         Failure::notSupported},
        {"an unknown type", changed([](writer::Table& table) { table.fields[0].type = kNoGuid; }),
         Failure::overrun},
        {"a field without a column", changed([](writer::Table& table) { table.fields[0].coding = 1; }),
         Failure::notSupported},
        {"parameters cut short", changed([](writer::Table& table) { table.fields[0].parameters = {}; }),
         Failure::overrun},
    };
    for (const Case& test : cases)
        EXPECT_EQ(ReadFirstValues(test.file), test.expected) << test.what;

    // A field definition need not come from the table it is used on. This one names coding 1 where
    // the table has only coding 0, so the read itself has to check the number, not just the
    // opening of the table.
    const std::vector<std::byte> sound = writer::WriteTable(ConstantTable());
    const auto database = OpenTable(sound);
    SFieldDefRec elsewhere;
    elsewhere.coding = 1;
    EXPECT_THROW(database->ReadBlock(0)->GetValue(elsewhere, 0), CNotSupportedException);
}

TEST(Damage, MillionsOfEqualTextsTakeLittleMemory) {
#ifdef KT_SANITIZE
    GTEST_SKIP() << "sanitizers keep what was freed";
#endif
    constexpr uint32_t kRecords = 1'000'000;
    constexpr uint32_t kLength = 250;
    const std::vector<std::byte> file = writer::WriteTable(RepeatOneWord(kRecords, kLength));
    size_t bytes = 0;
    const auto readAll = [&] {
        const auto database = OpenTable(file);
        const auto block = database->ReadBlock(0);
        for (uint32_t record = 0; record < kRecords; ++record)
            bytes += block->GetValue(database->GetHeader().GetFields().at(0), record)->size();
    };
    // The statement runs in a process of its own and reports through its exit code; in this
    // process bytes stays 0. TakesLittleMemory has to stand before the &&, since it runs readAll,
    // which fills bytes.
    EXPECT_EXIT(std::exit(TakesLittleMemory(readAll) && bytes == size_t{kRecords} * kLength ? 0 : 1),
                testing::ExitedWithCode(0), "");
}

TEST(Damage, NoWalkOverTextsWithoutBitsIsEndless) {
    const std::vector<std::byte> file = writer::WriteTable(RepeatOneWord(1'000'000, 10'000));
    const auto database = OpenTable(file);
    const auto block = database->ReadBlock(0);
    const SFieldDefRec& field = database->GetHeader().GetFields().at(0);
    // The order counts. Record 0 is read without trouble. Before record 999'999 lie as many texts
    // of 10'000 characters, nearly 10^10 in all, so the walk to it has to be given up. After that
    // the block has no value even for record 0, which it gave before.
    EXPECT_TRUE(block->GetValue(field, 0));
    EXPECT_THROW(block->GetValue(field, 999'999), CXJExceptionEx);
    EXPECT_FALSE(block->GetValue(field, 0)) << "damaged";
}

/// Reads whatever a table still offers. Tables here are small; a damaged count may promise more.
void ReadAll(CKTLLDatabaseXI& database) {
    constexpr uint32_t kMaxBlocks = 20;
    constexpr uint32_t kMaxRecords = 40;
    const auto blocks = database.GetBlockSet(1);
    for (uint32_t number = 0; number < kMaxBlocks; ++number) {
        // Each block gets its own TryRun, so one that throws does not keep the next from being
        // read. The numbers run up to 20 whatever count the table claims.
        TryRun([&] {
            const auto block = blocks->GetBlock(number);
            for (uint32_t record = 0; record < std::min(block->GetRecordCount(), kMaxRecords); ++record)
                ShowRecord(*block, record);
        });
    }
}

TEST(Damage, NoByteOfATableCanDoHarm) {
    const writer::Network town = writer::MakeGrid(4, 4, 1);
    for (const writer::Table& table : {ConstantTable(), writer::MakeStreetTable(town, 7)})
        Sweep(writer::WriteTable(table),
              [](const std::vector<std::byte>& file) { ReadAll(*OpenTable(file, {.objectIdName = u"ID"})); });
}

TEST(Damage, NoByteOfTheFirstGenerationCanDoHarm) {
    const writer::Network town = writer::MakeGrid(4, 4, 1);
    const writer::Table table = writer::MakeStreetTable(town, 12, writer::Generation::first);
    const std::vector<std::byte> streets = writer::WriteTable(table);
    const std::vector<std::byte> extents =
        writer::WriteFirstSpatialFile(writer::BlockExtents(writer::StreetShapes(town), table.recordCounts));
    Sweep(streets, [&](const std::vector<std::byte>& file) {
        ReadAll(*OpenTable(file, {.spatialStream = std::make_unique<CCompStream>(MakeMemorySource(extents)),
                                  .objectIdName = u"ID"}));
    });
}

TEST(Damage, LongLinesThatShareTheirBitsAreNotEndless) {
    constexpr uint32_t kRecords = 100;
    const std::vector<writer::Shape> line{{std::vector<writer::Point>(50'000)}};
    writer::Table table;
    table.SetBlocks(1, 1);
    table.AddLines("SHAPE", line, 1.0);
    table.recordCounts = {kRecords};
    table.codings[0].rule = rules::kSeparatedPolygons;
    // Writes one record into a buffer of its own, then copies its bits once behind a head in which
    // all 100 records begin at the same place.
    table.codings[0].write = [&](size_t, size_t) {
        constexpr size_t kHead = 8;  // the count, and where the only record begins
        writer::BitWriter one;
        writer::ShapeWriter column(line);
        WriteSeparated(one, column, 1, writer::Generation::second);
        const std::vector<std::byte> bytes = one.GetBytes();
        writer::BitWriter all;
        all.WriteU32(kRecords);
        // The start was right for a head with one entry. The 99 further entries take 4 bytes each,
        // so it moves by 396. Its lowest byte is enough, since the record begins right after a
        // short head.
        for (uint32_t record = 0; record < kRecords; ++record)
            all.WriteU32(std::to_integer<uint32_t>(bytes[4]) + 4 * (kRecords - 1));
        for (const std::byte byte : std::span(bytes).subspan(kHead))
            all.WriteBits(std::to_integer<uint32_t>(byte), 8);
        return all;
    };
    const std::vector<std::byte> file = writer::WriteTable(table);
    const auto database = OpenTable(file);
    const auto block = database->ReadBlock(0);
    CBlockShape32I* const shapes = block->GetShapes(database->GetHeader().GetFields().at(0));
    CBlockShape32I::Decoded decoded;
    uint32_t readable = 0;
    for (uint32_t record = 0; record < kRecords; ++record)
        readable += TryRun([&] { shapes->GetGeometry(record, decoded); });
    // All records together would make 5'000'000 points out of the bits of 50'000. The block has to
    // stop after 26 to 49 lines, that is 1'300'000 to 2'450'000 points, and still give a line it
    // decoded before the stop.
    EXPECT_GT(readable, kRecords / 4);
    EXPECT_LT(readable, kRecords / 2);
    EXPECT_TRUE(TryRun([&] { shapes->GetGeometry(0, decoded); })) << "known already";
}

// Who looks for a street near a point asks for the shapes of a whole block.
TEST(Damage, ABlockHasNoMoreStreetsThanShapes) {
    const writer::Network town = writer::MakeGrid(4, 4, 1);
    const writer::Table table = writer::MakeStreetTable(town, 12, writer::Generation::first);
    const std::vector<std::byte> extents =
        writer::WriteFirstSpatialFile(writer::BlockExtents(writer::StreetShapes(town), table.recordCounts));
    std::vector<std::byte> streets = writer::WriteTable(table);
    constexpr size_t kFirstCount = 12;
    // In a little-endian count, 16 in the third byte adds 16 * 65'536 = 1'048'576. The extents
    // were made from the old counts, so the two files disagree about block 0 alone, and block 1
    // has to go on giving its shapes.
    streets[kFirstCount + 2] = std::byte{16};  // a million more
    const auto database =
        OpenTable(streets, {.spatialStream = std::make_unique<CCompStream>(MakeMemorySource(extents))});
    const SFieldDefRec& field = database->GetHeader().GetFields().at(0);
    EXPECT_THROW(database->ReadBlock(0)->GetShapes(field), CException);
    EXPECT_TRUE(database->ReadBlock(1)->GetShapes(field));
}

TEST(Damage, NoByteOfASpatialIndexCanDoHarm) {
    const writer::Network town = writer::MakeGrid(4, 4, 1);
    const writer::Table table = writer::MakeStreetTable(town, 7);
    const std::vector<std::byte> streets = writer::WriteTable(table);
    writer::SpatialFile indexes{
        .indexes = {
            {writer::FieldId(0), writer::BlockExtents(writer::StreetShapes(town), table.recordCounts)}}};
    for (size_t block = 0; block < table.recordCounts.size(); ++block)
        indexes.blockIds.push_back(writer::BlockId(block));
    Sweep(writer::WriteSpatialFile(indexes), [&](const std::vector<std::byte>& file) {
        const auto database =
            OpenTable(streets, {.spatialStream = std::make_unique<CCompStream>(MakeMemorySource(file))});
        const auto shapes = database->GetShapeInfo(0);
        if (!shapes->index) return;
        // The rectangle spans the whole range of coordinates, so no entry is passed over for its
        // place. A block number found here must exist in the streets, whatever the index says.
        const auto found = shapes->index->Search({INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX});
        for (size_t i = 0; i < found.GetCount(); ++i)
            EXPECT_LT(found[i].blockId, table.recordCounts.size());
    });
}

}  // namespace
