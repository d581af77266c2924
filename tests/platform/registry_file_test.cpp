/*
 * Saves the registry to a text file, deletes keys and loads them again, to show that the file
 * alone restores them. The registry is shared by the whole process, so tests that create keys
 * delete them between saving and loading and again at the end. The other tests limit what a save
 * may do to the file in place and how deep keys may nest.
 */
#include "platform/registry_file.h"

#include <csignal>

#include <gtest/gtest.h>
#include <sys/resource.h>

#include "platform/exceptions.h"
#include "platform/registry.h"
#include "support/temporary_folder.h"

namespace platform {
namespace {

TEST(RegistryFile, BringsBackWhatWasSaved) {
    const TemporaryFolder folder;
    const RegistryKey root = GetRegistryRoot(RegistryRoot::currentUser);
    // Chosen for what a text format must escape or tell apart: quotes, backslashes, line ends,
    // letters beyond ASCII, a nameless value, a number above INT32_MAX and bytes of length zero.
    const std::pair<std::u16string, RegistryValue> values[] = {
        {u"", std::u16string(u"C:\\\"n\" \\n\r\nKöln")},
        {u"count \\ \"\n", 4'000'000'000u},
        {u"mask", std::vector{std::byte{0}, std::byte{0xFF}, std::byte{0x0A}}},
        {u"none", std::vector<std::byte>()},
    };
    const RegistryKey key = CreateRegistryKey(root, u"Software\\Ex ample");
    CreateRegistryKey(key, u"Empty");
    for (const auto& [name, value] : values)
        SetRegistryValue(key, name, value);
    SaveRegistry(folder.Path("registry.txt"));
    EXPECT_TRUE(DeleteRegistryTree(root, u"Software"));

    // A damaged file changes nothing.
    folder.Write("cut.txt", folder.Read("registry.txt") + "text \"x");
    EXPECT_THROW(LoadRegistry(folder.Path("cut.txt")), CArchiveException);
    // The complete saved text stands before the damage, so keys created while reading would be
    // here by now.
    EXPECT_FALSE(OpenRegistryKey(root, u"Software"));

    LoadRegistry(folder.Path("registry.txt"));
    const RegistryKey loaded = OpenRegistryKey(root, u"Software\\Ex ample");
    ASSERT_TRUE(loaded);
    EXPECT_TRUE(OpenRegistryKey(loaded, u"Empty"));
    for (const auto& [name, value] : values)
        EXPECT_EQ(GetRegistryValue(loaded, name), value);
    EXPECT_THROW(LoadRegistry(folder.Path("missing.txt")), CFileException);
    DeleteRegistryTree(root, u"Software");
}

TEST(RegistryFile, StaysWhenTheDiskIsFull) {
    const TemporaryFolder folder;
    const std::u16string path = folder.Write("registry.txt", "old");
    rlimit room{};
    getrlimit(RLIMIT_FSIZE, &room);
    const rlimit little{4, room.rlim_max};
    // Writing past the limit of 4 bytes raises this signal, which would end the process; ignored,
    // it lets the write fail with an error instead.
    const auto before = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &little);
    EXPECT_THROW(SaveRegistry(path), CFileException);
    setrlimit(RLIMIT_FSIZE, &room);
    std::signal(SIGXFSZ, before);
    EXPECT_EQ(folder.Read("registry.txt"), "old");
    SaveRegistry(path);
    EXPECT_NE(folder.Read("registry.txt"), "old");
    // Neither the failed save nor the good one may leave a second file beside the registry.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Native()), {}), 1);
}

TEST(RegistryFile, KeepsItsLinkAndItsRights) {
    namespace fs = std::filesystem;
    const TemporaryFolder folder;
    folder.Write("private/registry.txt", "old");
    const fs::path file = folder.Native() / "private/registry.txt";
    fs::permissions(file, fs::perms::owner_read | fs::perms::owner_write);
    fs::create_symlink("private/registry.txt", folder.Native() / "link.txt");
    // Saving through the link must change the file behind it; a new file put in place of the old
    // would lose the link or the narrow rights.
    SaveRegistry(folder.Path("link.txt"));
    EXPECT_TRUE(fs::is_symlink(folder.Native() / "link.txt"));
    EXPECT_NE(folder.Read("private/registry.txt"), "old");
    EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST(RegistryFile, HasKeysWithinBounds) {
    const TemporaryFolder folder;
    const auto path = [](size_t levels) {
        std::u16string keys;
        for (size_t level = 0; level < levels; ++level)
            keys += u"\\k";
        return keys;
    };
    const RegistryKey root = GetRegistryRoot(RegistryRoot::currentUser);
    EXPECT_FALSE(CreateRegistryKey(root, path(1'000'000)));
    const RegistryKey deepest = CreateRegistryKey(root, path(kMaxRegistryLevels));
    ASSERT_TRUE(deepest);
    // The deepest key is at the limit, so a single level more is refused, even when asked for from
    // there.
    EXPECT_FALSE(CreateRegistryKey(deepest, u"k"));
    SaveRegistry(folder.Path("registry.txt"));
    DeleteRegistryTree(root, u"k");
    LoadRegistry(folder.Path("registry.txt"));
    EXPECT_TRUE(OpenRegistryKey(root, path(kMaxRegistryLevels)));
    DeleteRegistryTree(root, u"k");

    std::string tooDeep = "key \"HKEY_CURRENT_USER";
    // Runs once more than the limit allows. Each level adds two backslashes to the file, since
    // they are escaped there.
    for (size_t level = 0; level <= kMaxRegistryLevels; ++level)
        tooDeep += "\\\\k";
    EXPECT_THROW(LoadRegistry(folder.Write("deep.txt", tooDeep + "\"\n")), CArchiveException);
    // The refused file leaves not even its upper levels behind.
    EXPECT_FALSE(OpenRegistryKey(root, u"k"));
}

}  // namespace
}  // namespace platform
