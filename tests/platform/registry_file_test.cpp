#include "platform/registry_file.h"

#include <gtest/gtest.h>

#include "platform/exceptions.h"
#include "platform/registry.h"
#include "support/temporary_folder.h"

namespace platform {
namespace {

TEST(RegistryFile, BringsBackWhatWasSaved) {
    const TemporaryFolder folder;
    const RegistryKey root = GetRegistryRoot(RegistryRoot::currentUser);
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

}  // namespace
}  // namespace platform
