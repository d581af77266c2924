/*
 * Checks how a table on disk is found and opened. The factory makes an access object, which can
 * tell whether a file has shapes and which data set it is before Open turns it into a database.
 * The tests write small tables and their companions to a temporary folder and take them through
 * both steps: files of either generation that open, files that are refused at one step or the
 * other, and spatial indexes under several names.
 */
#include "blockdb/storage/database/database_factory.h"

#include <string>
#include <string_view>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/table_writer.h"
#include "framework/object/error.h"
#include "platform/debug_output.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

// The view borrows the vector's bytes, so with a temporary vector it must not be kept beyond the
// statement.
std::string_view AsText(const std::vector<std::byte>& file) {
    return {reinterpret_cast<const char*>(file.data()), file.size()};
}

std::vector<std::byte> WriteStreets(bool hasShapes,
                                    writer::Generation generation = writer::Generation::second) {
    writer::Table table{.generation = generation};
    table.header.id = "00112233-4455-6677-8899-AABBCCDDEEFF"_guid;
    table.SetBlocks(1, 1);
    table.AddIntegers("N", {5});
    if (hasShapes) table.AddLines("SHAPE", {{{{1, 2}, {3, 4}}}}, 1.0);
    return writer::WriteTable(table);
}

TEST(DatabaseFactory, TellsWhatAFileHoldsBeforeItIsOpened) {
    const TemporaryFolder folder;
    const auto access = CKTFactoryI().CreateDatabaseAccess(folder.Write("a.tgx", AsText(WriteStreets(true))));
    EXPECT_TRUE(access.HasShapeField());
    EXPECT_EQ(access.GetDatasetId(), "00112233-4455-6677-8899-AABBCCDDEEFF"_guid);
    EXPECT_EQ(ShowRecord(*access.Open()->GetBlockSet(1)->GetBlock(0), 0), "5; 1,2 3,4");

    const std::u16string plain = folder.Write("b.tgx", AsText(WriteStreets(false)));
    EXPECT_FALSE(CKTFactoryI().CreateDatabaseAccess(plain).HasShapeField());
}

TEST(DatabaseFactory, OpensFilesOfTheFirstGeneration) {
    const std::vector<std::byte> streets = WriteStreets(true, writer::Generation::first);
    const TemporaryFolder folder;
    CKTFactoryI factory;
    factory.SetUnit(4.0);
    auto access = factory.CreateDatabaseAccess(folder.Write("a.tgx", AsText(streets)));
    EXPECT_FALSE(access.GetDatasetId());
    EXPECT_FALSE(access.HasShapeField()) << "does not open without its extents";
    // The access looks for the companion anew when asked: the same object says no before this file
    // exists and yes afterwards. The order of these lines is therefore part of the test.
    folder.Write("a.tgi", std::string(16, '\0'));
    EXPECT_TRUE(access.HasShapeField());
    // The scale is one over the unit: 1 / 4.0 = 0.25 with the factory's unit, then 1 / 2.0 = 0.5
    // once the access has been given its own.
    EXPECT_EQ(access.Open()->GetShapeInfo(1)->scale, 0.25);
    access.SetUnit(2.0);
    EXPECT_EQ(access.Open()->GetShapeInfo(1)->scale, 0.5);
}

TEST(DatabaseFactory, RefusesOtherFiles) {
    constexpr std::string_view kTgx = "2XGT";
    constexpr std::string_view kTgi = "2IGT";
    // The length is given because the bytes begin with a zero, at which a view of the plain
    // literal would end. Read as little-endian they are 512, and kOtherVersion is 513.
    constexpr std::string_view kVersion{"\0\x02\0\0", 4};
    constexpr std::string_view kOtherVersion{"\x01\x02\0\0", 4};
    const std::string rest(23, '\0');
    const TemporaryFolder folder;
    struct Case {
        const char* what;
        std::u16string path;
        bool looksRight;  // until it is opened
        int32_t code;
    };
    const Case cases[]{
        {"missing", folder.Path("missing.tgx"), false, kXJFileNotFound},
        {"path too long", std::u16string(260, u'a'), false, kXJNotSupported},
        {"empty", folder.Write("empty", ""), false, kXJFileError},
        {"one word", folder.Write("word", "abc"), false, kXJFileError},
        {"header only", folder.Write("cut", std::string(kTgx).append(kVersion)), false, kXJFileError},
        {"a spatial index", folder.Write("tgi", std::string(kTgi).append(kVersion) + rest), false,
         kXJNotSupported},
        {"another version", folder.Write("513", std::string(kTgx).append(kOtherVersion) + rest), true,
         kXJNotSupported},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(TryRun([&] { CKTFactoryI().CreateDatabaseAccess(test.path); }), test.looksRight)
            << test.what;
        const CXJExceptionI error = GetFailure([&] { CKTFactoryI().OpenDatabase(test.path); });
        EXPECT_EQ(error.code, test.code) << test.what;
    }
}

// Developers hear of a file that is no spatial index, so that it was looked at.
TEST(DatabaseFactory, FindsTheFilesBesideTheDatabase) {
    // The sink captures nothing, so the flag has to be static for it to reach.
    static bool isTold;
    platform::SetDebugSink([](std::u16string_view) { isTold = true; });
    struct Case {
        const char* companion;
        const char* dataPath;
        bool hasShapes;
        bool isRead;
    };
    // The companion goes by the name up to the first dot, in upper or lower case: net.lvl1.tgx
    // looks for net.tgi, not net.lvl1.tgi. A data path takes its place, and a table without shapes
    // looks for none.
    for (const Case& test :
         {Case{"net.tgi", "", true, true}, Case{"NET.TGI", "", true, true},
          Case{"net.lvl1.tgi", "", true, false}, Case{"other.bin", "other.bin", true, true},
          Case{"net.tgi", "other.bin", true, false}, Case{"net.tgi", "", false, false}}) {
        const TemporaryFolder folder;
        folder.Write(test.companion, "no spatial index");
        auto access = CKTFactoryI().CreateDatabaseAccess(
            folder.Write("net.lvl1.tgx", AsText(WriteStreets(test.hasShapes))));
        if (*test.dataPath) access.SetDataPath(folder.Path(test.dataPath));
        const auto database = access.Open();
        ASSERT_TRUE(database);
        EXPECT_EQ(database->GetIndexPath(), folder.Path("net.idi"));

        // Cleared only after the opening, because the spatial index is read with the first block:
        // the message has to come from the next statement.
        isTold = false;
        EXPECT_TRUE(database->GetBlockSet(1)->GetBlock(0));
        EXPECT_EQ(isTold, test.isRead) << test.companion << ", " << test.dataPath;
    }
    // The sink is shared by the whole process, so later tests must not find this one still set.
    platform::SetDebugSink(nullptr);
}

}  // namespace
