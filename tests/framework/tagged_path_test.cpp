/*
 * Checks the turning of tagged texts into paths and back, and the registry keys that some tags
 * look into. Context supplies the referring folder and the registry base, and Example creates and
 * opens the key at that base. FLDG texts start from the folder in the context, while RGDG and MPDG
 * texts lead through values stored below the base. The last tests take the keys alone: typed
 * values, sub-keys, and paths redirected for the current installation.
 */
#include <gtest/gtest.h>

#include "framework/paths/moniker.h"
#include "framework/paths/path_functions.h"
#include "framework/paths/registry_key.h"
#include "framework/text/compare.h"
#include "platform/installation.h"

namespace {

constexpr std::u16string_view kBase = u"HKEY_LOCAL_MACHINE\\SOFTWARE\\Example\\";

CFMoniCntxImpl Context() {
    CFMoniCntxImpl context;
    context.Set(CFMoniCntxImpl::referringFolder, u"C:\\data\\net\\");
    context.Set(CFMoniCntxImpl::registryBase, std::u16string(kBase));
    return context;
}

CNxRegKeyIm Example() {
    CNxRegKeyIm machine;
    platform::CreateRegistryKey(platform::GetRegistryRoot(platform::RegistryRoot::localMachine),
                                u"SOFTWARE\\Example");
    machine.OpenKeyPath(WithoutTrailingBackslash(kBase));
    return machine;
}

class Registry : public testing::Test {
protected:
    // The whole SOFTWARE tree goes under both roots and the installation is unset, so that no test
    // meets the keys or the redirection of an earlier one.
    void TearDown() override {
        for (const auto root : {platform::RegistryRoot::localMachine, platform::RegistryRoot::currentUser})
            platform::DeleteRegistryTree(platform::GetRegistryRoot(root), u"SOFTWARE");
        platform::SetCurrentInstallation(std::nullopt);
    }
};

TEST_F(Registry, TaggedPathsLeadToFiles) {
    CNxRegKeyIm example = Example();
    example.CreateSubKey(u"Paths")->SetString(u"Data", u"D:\\maps\\");
    CNxRegKeyIm maps = *example.CreateSubKey(u"Maps");
    // Europe has no Folder, so a lookup follows MapTo to World and gives E:\w. For x.tgi the entry
    // made for that file wins: it leads to Asia under the name y.tgi, giving E:\a\y.tgi. For z.tgi
    // there is no such entry, so it goes to World and keeps its name.
    maps.CreateSubKey(u"Europe")->SetString(u"MapTo", u"World");
    maps.CreateSubKey(u"Europe")->SetString(u"MapToFile:x.tgi", u"Asia:y.tgi");
    maps.CreateSubKey(u"World")->SetString(u"Folder", u"E:\\w");
    maps.CreateSubKey(u"Asia")->SetString(u"Folder", u"E:\\a");
    // Asia has a MapTo as well, but for y.tgi, named here, Asia's own Folder is used and not
    // World's.
    maps.CreateSubKey(u"Asia")->SetString(u"ExcludeFileMap:y.tgi", u"");
    maps.CreateSubKey(u"Asia")->SetString(u"MapTo", u"World");
    // The two rings name each other; the lookup has to end without a path instead of going round.
    maps.CreateSubKey(u"Ring1")->SetString(u"MapTo", u"Ring2");
    maps.CreateSubKey(u"Ring2")->SetString(u"MapTo", u"Ring1");

    const std::u16string application(WithoutTrailingBackslash(*GetApplicationFolder()));
    // A slash separates tagged pieces, so in KTDG:C:/x the x stands alone without a tag and the
    // text is refused. What follows FLDG: does not change its folder. Texts without a tag give
    // nullopt, not the text itself.
    const struct {
        std::u16string text;
        std::optional<std::u16string> path;
    } cases[] = {
        {u"FLDG:/KTDG:l1\\a.tgi", u"C:\\data\\net\\l1\\a.tgi"},
        {u"FLDG:/KTDG:..\\maps\\x.prj", u"C:\\data\\maps\\x.prj"},
        {u"FLDG:anything/KTDG:a", u"C:\\data\\net\\a"},
        {u"APDG:/KTDG:data\\d.xml", application + u"\\data\\d.xml"},
        {u"KTDG:a/KTDG:b\\c", u"a\\b\\c"},
        {u"KTDGX:a", u"a"},
        {u"KTDG:C:/x", std::nullopt},
        {u"KTDG:a/FLDG:", std::nullopt},
        {u"C:\\data\\x.rni", std::nullopt},
        {u"streets.tgi", std::nullopt},
        {u"RGDG:Paths\\Data/KTDG:net\\a.rni", u"D:\\maps\\net\\a.rni"},
        {u"RGDG:Paths\\None", std::nullopt},
        {u"MPDG:Maps:Europe:Folder", u"E:\\w"},
        {u"MPDG:Maps:Europe:Folder:x.tgi", u"E:\\a\\y.tgi"},
        {u"MPDG:Maps:Europe:Folder:z.tgi", u"E:\\w\\z.tgi"},
        {u"MPDG:Maps:Ring1:Folder", std::nullopt},
        {u"MPDG:Maps:Europe", std::nullopt},
    };
    for (const auto& [text, path] : cases)
        EXPECT_EQ(ResolveTaggedPath(Context(), text), path) << testing::PrintToString(text);
}

TEST(Moniker, MakesPathsThatLeadBack) {
    const CPath2MonkIm moniker(Context());
    const struct {
        std::u16string path, tagged;
    } cases[] = {
        {u"C:\\data\\net\\streets.rni", u"FLDG:/KTDG:streets.rni"},
        {u"C:\\DATA\\net\\l1\\a.tgi", u"FLDG:/KTDG:l1\\a.tgi"},
        {u"C:\\data\\other\\x\\b.dbf", u"FLDG:/KTDG:..\\other\\x\\b.dbf"},
        {u"C:\\data\\network\\b.dbf", u"FLDG:/KTDG:..\\network\\b.dbf"},
        {u"D:\\y\\c.dbf", u"KTDG:D:\\y\\c.dbf"},
    };
    // Folders are compared by whole names: C:\data\network is reached through ..\network, not
    // taken as lying in C:\data\net. No .. leads to another drive, so there the full path goes
    // behind KTDG.
    for (const auto& [path, tagged] : cases) {
        EXPECT_EQ(moniker.MakeTaggedPath(path), tagged);
        // Case is ignored because C:\DATA comes back as C:\data, the spelling of the context.
        EXPECT_TRUE(StrEqualNoCase(*moniker.Resolve(tagged), path)) << testing::PrintToString(tagged);
    }
    EXPECT_EQ(moniker.MakeTaggedPath(u"C:/data/net/a.tgi"), u"FLDG:/KTDG:a.tgi");
    EXPECT_EQ(moniker.MakeTaggedPath(u"net\\a.tgi"), std::nullopt) << "nobody could tell later where it lay";
    EXPECT_EQ(moniker.ResolveAny(u"l1/a.tgi"), u"C:\\data\\net\\l1\\a.tgi");
    EXPECT_EQ(moniker.ResolveAny(u"D:\\a.tgi"), u"D:\\a.tgi");
    // A leading slash takes the drive of the referring folder, while a leading backslash is left
    // as it is.
    EXPECT_EQ(moniker.ResolveAny(u"/maps/a.tgi"), u"C:\\maps\\a.tgi");
    EXPECT_EQ(moniker.ResolveAny(u"\\maps\\a.tgi"), u"\\maps\\a.tgi");
}

TEST(Moniker, TakesTheApplicationFolderOfItsContext) {
    CFMoniCntxImpl context;
    context.Set(CFMoniCntxImpl::applicationFolder, u"D:/maps");
    const CPath2MonkIm moniker(context);
    EXPECT_EQ(moniker.MakeTaggedPath(u"D:\\maps\\a\\x.prj"), u"APDG:/KTDG:a\\x.prj");
    // The context replaces the real application folder, so a file beside the program must not get
    // a tag that would lead to D:\maps.
    const std::u16string beside = *GetApplicationFolder() + u"x.prj";
    EXPECT_EQ(moniker.Resolve(*moniker.MakeTaggedPath(beside)), beside);
}

TEST(Moniker, FoldersMayEqualLongerOnesWhenCaseIsIgnored) {
    CFMoniCntxImpl context;
    context.Set(CFMoniCntxImpl::referringFolder, u"D:\\SS\\SS");
    // In upper case ß becomes SS, so D:\ß\ß can equal D:\SS\SS although it has 6 units and not 8.
    // Cutting the path by the folder's length would go wrong, as D:\ß\ß\a has just 8 itself. The
    // full path is kept.
    EXPECT_EQ(CPath2MonkIm(context).MakeTaggedPath(u"D:\\ß\\ß\\a"), u"KTDG:D:\\ß\\ß\\a");
}

TEST(Moniker, DecodesPlainNamesAsTheyAre) {
    const auto decoder =
        MakeCounted<CKeyDecoderMonkImpl>(CFMoniCntxImpl(std::make_shared<const CFMoniCntxImpl>(Context())));
    char16_t buffer[24];
    // The name has 11 characters and needs a twelfth for the terminating zero.
    EXPECT_TRUE(decoder->Decode(u"streets.tgi", std::span(buffer).first(12)));
    EXPECT_EQ(std::u16string_view(buffer), u"streets.tgi");
    EXPECT_FALSE(decoder->Decode(u"streets.tgi", std::span(buffer).first(11)));
    EXPECT_TRUE(decoder->Decode(u"FLDG:/KTDG:a", buffer)) << "the parent context knows the folder";
    EXPECT_EQ(std::u16string_view(buffer), u"C:\\data\\net\\a");
}

TEST_F(Registry, KeepsTypedValuesUnderNamesWithoutCase) {
    CNxRegKeyIm key = Example();
    EXPECT_TRUE(key.SetDword(u"Count", 5));
    EXPECT_TRUE(key.SetBinary(u"Blob", {std::byte{1}}));
    EXPECT_EQ(key.GetDword(u"COUNT"), 5u);
    EXPECT_EQ(key.GetString(u"Count"), std::nullopt) << "of another type";
    EXPECT_EQ(key.EnumValues(), (std::vector<std::u16string>{u"Blob", u"Count"}));
    EXPECT_TRUE(key.DeleteValue(u"count"));
    EXPECT_EQ(key.GetDword(u"Count"), std::nullopt);

    CNxRegKeyIm opened;
    EXPECT_TRUE(opened.OpenKeyPath(u"hkey_local_machine\\software\\example"));
    EXPECT_FALSE(opened.OpenKeyPath(u"HKLM\\SOFTWARE"));
    EXPECT_FALSE(opened.OpenKeyPath(u"HKEY_USERS"));
    // The failed opens leave no key behind, not even the one opened before them, so there is
    // nothing to write to.
    EXPECT_FALSE(opened.SetDword(u"Count", 1));

    // Makes a as well as b below it.
    key.CreateSubKey(u"a\\b");
    EXPECT_FALSE(key.DeleteSubKey(u"a")) << "it has a sub-key";
    // Windows allows key names of up to 255 characters; this has one more.
    EXPECT_FALSE(key.OpenSubKey(std::u16string(256, u'a')));
    EXPECT_TRUE(key.DeleteSubKeyTree(u"a"));
    EXPECT_TRUE(key.EnumSubKeys().empty());
}

TEST_F(Registry, EachInstallationHasSettingsOfItsOwn) {
    EXPECT_EQ(RedirectKeyPath(u"SOFTWARE\\KELU\\Data"), std::nullopt) << "no installation";
    platform::SetCurrentInstallation(platform::Installation{u"Maps", u"7", u"C:\\maps"});
    // Name and version are joined and put in after KELU. Whole names are compared without case, so
    // KELUMAPS is another key, and a path that already has Maps7 is not redirected again.
    const struct {
        std::u16string path;
        std::optional<std::u16string> redirected;
    } cases[] = {
        {u"software\\kelu\\x", u"software\\kelu\\Maps7\\x"},
        {u"\\SOFTWARE\\KELU", u"\\SOFTWARE\\KELU\\Maps7"},
        {u"SOFTWARE\\KELU\\Maps7\\x", std::nullopt},
        {u"SOFTWARE\\KELUMAPS\\x", std::nullopt},
        {u"SOFTWARE\\Other\\x", std::nullopt},
    };
    for (const auto& [path, redirected] : cases)
        EXPECT_EQ(RedirectKeyPath(path), redirected);

    platform::CreateRegistryKey(platform::GetRegistryRoot(platform::RegistryRoot::currentUser),
                                u"SOFTWARE\\KELU\\Maps7\\Data");
    CNxRegKeyIm key;
    // The machine root has no such key yet; the path is redirected to Maps7 and found under the
    // current user.
    EXPECT_TRUE(key.OpenKeyPath(u"HKEY_LOCAL_MACHINE\\SOFTWARE\\KELU\\Data")) << "the user's settings serve";

    const auto machine = platform::GetRegistryRoot(platform::RegistryRoot::localMachine);
    platform::CreateRegistryKey(machine, u"SOFTWARE\\KELU\\Data");
    platform::CreateRegistryKey(machine, u"SOFTWARE\\KELU\\Maps7\\Data");
    ASSERT_TRUE(key.OpenKeyPath(u"HKEY_LOCAL_MACHINE\\"));
    // Deleting is redirected too: the key under Maps7 goes, and the plain one stays.
    EXPECT_TRUE(key.DeleteSubKey(u"SOFTWARE\\KELU\\Data"));
    EXPECT_TRUE(platform::OpenRegistryKey(machine, u"SOFTWARE\\KELU\\Data")) << "of no installation";
    EXPECT_FALSE(platform::OpenRegistryKey(machine, u"SOFTWARE\\KELU\\Maps7\\Data"));
}

}  // namespace
