/*
 * Checks how OpenStreets gets from a path to readable blocks: which files it accepts, which error
 * code and source it reports for the others, and where it looks for the spatial file. Each test
 * writes small files into a temporary folder and opens them by path. Failures of the database file
 * are thrown, whereas a second generation database still opens beside a spatial file that cannot
 * be used.
 */
#include "blockdb/storage/database/open_streets.h"

#include <cmath>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/network.h"
#include "blockdb/storage/writer/table_writer.h"
#include "framework/object/error.h"
#include "support/developer_lines.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

// One block with one record, which reads "5" or, with shapes, "5; 1,2 3,4".
std::vector<std::byte> WriteStreets(bool hasShapes,
                                    writer::Generation generation = writer::Generation::second) {
    writer::Table table{.generation = generation};
    table.SetBlocks(1, 1);
    table.AddIntegers("N", {5});
    if (hasShapes) table.AddLines("SHAPE", {{{{1, 2}, {3, 4}}}}, 1.0);
    return writer::WriteTable(table);
}

TEST(OpenStreets, OpensBothGenerations) {
    const TemporaryFolder folder;
    const std::u16string second = folder.Write("second.tgx", WriteStreets(true));
    EXPECT_EQ(ShowRecord(*OpenStreets(second)->GetBlock(0), 0), "5; 1,2 3,4");

    const std::u16string first = folder.Write("first.tgx", WriteStreets(true, writer::Generation::first));
    // Must run before the spatial file is written next to the database, as the first generation
    // cannot place its shapes without one.
    EXPECT_EQ(GetFailure([&] { OpenStreets(first); }).code, kXJNotSupported) << "without extents";
    folder.Write("first.tgi", std::string(16, '\0'));
    const auto blocks = OpenStreets(first, 4.0);
    EXPECT_EQ(ShowRecord(*blocks->GetBlock(0), 0), "5; 1,2 3,4");
    // The scale of 1.0 given to the writer, divided by the unit of 4.0.
    EXPECT_EQ(blocks->GetDatabase().GetShapeInfo(1)->grid.scale, 0.25);
    // Only the first generation depends on the unit passed in. The second opens with the same
    // useless values, so they must not be refused before the generation is known.
    for (const double unit : {0.0, -4.0, HUGE_VAL, std::nan("")}) {
        EXPECT_TRUE(OpenStreets(second, unit));
        EXPECT_EQ(GetFailure([&] { OpenStreets(first, unit); }).code, kXJInvalidContent) << unit;
    }
}

TEST(OpenStreets, RefusesOtherFiles) {
    constexpr std::string_view kTgx = "2XGT";
    constexpr std::string_view kTgi = "2IGT";
    // The length is given because the text starts with a zero byte and would otherwise count as
    // empty. Lowest byte first, 00 02 is version 512 and 01 02 is 513.
    constexpr std::string_view kVersion{"\0\x02\0\0", 4};
    constexpr std::string_view kOtherVersion{"\x01\x02\0\0", 4};
    // Fills the file up behind the 8 bytes of magic and version. Without it these cases would end
    // as files that are cut, with kXJFileError, before their kind or version matters.
    const std::string rest(23, '\0');
    const TemporaryFolder folder;
    struct Case {
        const char* what;
        std::u16string path;
        int32_t code;
    };
    const Case cases[]{
        {"missing", folder.Path("missing.tgx"), kXJFileNotFound},
        {"path too long", std::u16string(260, u'a'), kXJFileNotFound},
        {"empty", folder.Write("empty", ""), kXJFileError},
        {"one word", folder.Write("word", "abc"), kXJFileError},
        {"header only", folder.Write("cut", std::string(kTgx).append(kVersion)), kXJFileError},
        {"a spatial index", folder.Write("tgi", std::string(kTgi).append(kVersion) + rest), kXJNotSupported},
        {"another version", folder.Write("513", std::string(kTgx).append(kOtherVersion) + rest),
         kXJNotSupported},
    };
    for (const Case& test : cases) {
        const CXJExceptionI error = GetFailure([&] { OpenStreets(test.path); });
        EXPECT_EQ(error.code, test.code) << test.what;
        // The source keeps at most 256 characters of the path, so the path of 260 letters comes
        // back four short.
        EXPECT_EQ(error.source, test.path.substr(0, 256)) << test.what;
    }
}

// Developers hear of a file that is no spatial index, so that it was looked at.
TEST(OpenStreets, FindsTheSpatialFileBesideTheDatabase) {
    DeveloperLines lines;
    struct Case {
        const char* companion;
        const char* spatialPath;
        bool hasShapes;
        bool isRead;
    };
    // The database is net.lvl1.tgx, and its companion is named by the part before the first dot,
    // in either case of letters: net.tgi, not net.lvl1.tgi. A path given by the caller replaces
    // that search, even if nothing is there, and a table without shapes looks for no file.
    for (const Case& test :
         {Case{"net.tgi", "", true, true}, Case{"NET.TGI", "", true, true},
          Case{"net.lvl1.tgi", "", true, false}, Case{"other.bin", "other.bin", true, true},
          Case{"net.tgi", "other.bin", true, false}, Case{"net.tgi", "", false, false}}) {
        const TemporaryFolder folder;
        folder.Write(test.companion, "no spatial index");
        const std::u16string path = folder.Write("net.lvl1.tgx", WriteStreets(test.hasShapes));
        const auto blocks =
            OpenStreets(path, 1.0, *test.spatialPath ? folder.Path(test.spatialPath) : std::u16string());
        EXPECT_TRUE(blocks->GetBlock(0));
        // Taking the lines also clears them, so that a message from one case does not count for
        // the next.
        EXPECT_EQ(!lines.Take().empty(), test.isRead) << test.companion << ", " << test.spatialPath;
    }
}

TEST(OpenStreets, SurvivesAFileThatIsCutWhileItIsOpen) {
    const TemporaryFolder folder;
    // The grid is large enough for many blocks, since the start of a small file could be served
    // from a buffer after the cut.
    const writer::Network town = writer::MakeGrid(60, 60, 1);
    const std::vector<std::byte> file = writer::WriteTable(writer::MakeStreetTable(town, 100));
    const auto blocks = OpenStreets(folder.Write("streets.tgx", file));
    std::filesystem::resize_file(folder.Native() / "streets.tgx", 0);
    // One that no buffer holds.
    const uint32_t block = blocks->GetDatabase().GetRecords().GetBlockCount() / 2;
    // The fields are known from opening, so the record still has its four values, each of them
    // unreadable, and nothing is thrown.
    EXPECT_EQ(ShowRecord(*blocks->GetBlock(block), 0), "unreadable; unreadable; unreadable; unreadable");
}

}  // namespace
