/*
 * Checks how Windows paths become native ones, through mapped drives and names matched without
 * regard to case, and which last error a failure leaves.
 */
#include "platform/paths.h"

#include <gtest/gtest.h>

#include "platform/last_error.h"
#include "support/temporary_folder.h"

namespace {

TEST(Paths, NativeForm) {
    const TemporaryFolder disk;
    disk.Write("data/x.rni", "");
    platform::MapDrive('T', disk.Native());
    const std::string root = disk.Native().string();
    // Names that exist are found in any case, while a missing one keeps its spelling: DATA becomes
    // data, New.txt stays. Going up stops at the root of the drive.
    const struct {
        std::u16string_view path;
        std::string native;
    } cases[] = {
        {u"C:\\no\\such.rni", "/no/such.rni"},
        {u"c:/no/such.rni", "/no/such.rni"},
        {u"\\no\\such.rni", "/no/such.rni"},
        {u"//no/such.rni", "/no/such.rni"},
        {u"T:\\data\\x.rni", root + "/data/x.rni"},
        {u"t:\\data\\.\\sub\\..\\x.rni", root + "/data/x.rni"},
        {u"T:\\..\\..\\data\\x.rni", root + "/data/x.rni"},
        {u"T:\\Data\\X.RNI", root + "/data/x.rni"},
        {u"T:\\\\data\\\\x.rni", root + "/data/x.rni"},
        {u"T:\\DATA\\New.txt", root + "/data/New.txt"},
        {u"name.txt", (std::filesystem::current_path() / "name.txt").string()},
    };
    for (const auto& [path, native] : cases)
        EXPECT_EQ(platform::ToNative(path), native);
    // The mapping outlives the test unless it is removed, and its folder is temporary.
    platform::MapDrive('T', {});
}

TEST(Paths, TheNameAsWrittenComesBeforeItsLikes) {
    const TemporaryFolder disk;
    for (const char* name : {"net.ini", "Net.ini", "NET.ini"})
        disk.Write(name, "");
    const auto nameOf = [&](std::string_view name) {
        return std::filesystem::path(platform::ToNative(disk.Path(name)).value_or("")).filename().string();
    };
    EXPECT_EQ(nameOf("Net.ini"), "Net.ini");
    // No name matches exactly, so the one that comes first in byte order is expected.
    EXPECT_EQ(nameOf("nET.ini"), "NET.ini");
}

TEST(Paths, RefusesWhatHasNoPlaceHere) {
    using namespace std::string_view_literals;
    // The suffix keeps the length, so the path with a null character inside arrives whole.
    for (const auto path : {u"Q:\\x"sv, u"\\\\server\\share\\x"sv, u"C:x"sv, u"C:"sv, u""sv, u"C:\\x\0y"sv}) {
        // Cleared, so that an error from the round before cannot pass for this one.
        platform::SetLastError(0);
        EXPECT_FALSE(platform::ToNative(path));
        EXPECT_EQ(platform::GetLastError(), platform::kErrorPathNotFound);
    }
}

TEST(Paths, ExistenceAndDeletion) {
    const TemporaryFolder disk;
    const std::u16string file = disk.Write("x.txt", "");
    EXPECT_TRUE(platform::Exists(file));
    EXPECT_TRUE(platform::Exists(disk.Path("")));
    EXPECT_TRUE(platform::Delete(file));
    EXPECT_FALSE(platform::Exists(file));
    // The folder exists and just the file is missing, unlike the case below.
    EXPECT_EQ(platform::GetLastError(), platform::kErrorFileNotFound);
    EXPECT_FALSE(platform::Exists(disk.Path("none/x.txt")));
    EXPECT_EQ(platform::GetLastError(), platform::kErrorPathNotFound);
    EXPECT_TRUE(platform::Exists(platform::ExecutablePath()));
}

}  // namespace
