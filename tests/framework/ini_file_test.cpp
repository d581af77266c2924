/*
 * Checks the reader for ini files, from its rules for single lines to what it does when files
 * change. Most tests write a file and ask for values by section, key and path, so the reader must
 * notice by itself when a file at a known path is new, changed or gone. The last one reads through
 * an object bound to one section, into a buffer of fixed size.
 */
#include "framework/paths/ini_file.h"

#include <gtest/gtest.h>

#include "platform/file_status.h"
#include "support/in_locale.h"
#include "support/temporary_folder.h"

namespace {

using Texts = std::vector<CMyString>;

TEST(IniFile, Format) {
    const TemporaryFolder disk;
    const std::u16string path = disk.Write("x.ini",
                                           "before = 1\r\n"
                                           "[General]\r\n"
                                           "  LevelsNum = 2 \r\n"
                                           "; LevelsNum=3\r\n"
                                           "List=a;b = c\r\n"
                                           "Quoted=\" x \"\r\n"
                                           "Empty=\r\n"
                                           "Twice=1\r\n"
                                           "twice=2\r\n"
                                           "no value\r\n"
                                           "= nameless\r\n"
                                           "[ Level1 ]x\r\n"
                                           "Name=\xE9\r\n"
                                           "[Level2\r\n"
                                           "Lost=1\r\n"
                                           "[A]\r\n"
                                           "k=1\r\n"
                                           "[B]\r\n"
                                           "[A]\r\n"
                                           "m=2\r\n");
    // Names ignore case, and the value is all that follows the first equals sign, without blanks
    // around it but with its quotes. Of equal keys the last one counts, and of equal sections too:
    // "k" is lost with the first [A]. A heading without its closing bracket opens no section, and
    // the keys below it belong to none, not even to Level1. A missing key gives an empty text.
    const struct {
        std::u16string_view section, key, value;
    } cases[] = {
        {u"general", u"LEVELSNUM", u"2"},
        {u"General", u"List", u"a;b = c"},
        {u"General", u"Quoted", u"\" x \""},
        {u"General", u"Empty", u""},
        {u"General", u"Twice", u"2"},
        {u"General", u"", u"nameless"},
        {u"General", u"before", u""},
        {u"Level1", u"Name", u"é"},
        {u"Level1", u"Lost", u""},
        {u"Level2", u"Lost", u""},
        {u"A", u"k", u""},
        {u"A", u"m", u"2"},
        {u"None", u"m", u""},
    };
    for (const auto& [section, key, value] : cases)
        EXPECT_EQ(GetProfileString(section, key, path), value)
            << testing::PrintToString(std::pair(section, key));
    // The list does hold both [A] headings, though lookups use just the second.
    EXPECT_EQ(GetProfileSectionNames(path), (Texts{u"General", u"Level1", u"A", u"B", u"A"}));
    EXPECT_EQ(GetProfileKeyNames(u"level1", path), (Texts{u"Name"}));
    // A repeated key keeps both its places and spellings, each with the last value. Comments and
    // lines without an equals sign are left out.
    EXPECT_EQ(GetProfileSection(u"General", path), (Texts{u"LevelsNum=2", u"List=a;b = c", u"Quoted=\" x \"",
                                                          u"Empty=", u"Twice=2", u"twice=2", u"=nameless"}));
}

TEST(IniFile, TakesLinesFromEverySystem) {
    const TemporaryFolder disk;
    int files = 0;
    for (const std::string end : {"\r\n", "\n", "\r"}) {
        // The blank line and the missing line end at the close must not disturb any of the three
        // forms.
        const std::string text = "[A]" + end + "k=1" + end + end + "[B]" + end + "k=2";
        const std::u16string path = disk.Write(std::to_string(files++) + ".ini", text);
        EXPECT_EQ(GetProfileSectionNames(path), (Texts{u"A", u"B"})) << text;
        EXPECT_EQ(GetProfileString(u"A", u"k", path), u"1") << text;
        EXPECT_EQ(GetProfileString(u"B", u"k", path), u"2") << text;
    }
}

TEST(IniFile, AChangedFileIsReadAgain) {
    const TemporaryFolder disk;
    const std::u16string path = disk.Path("x.ini");
    // As when it is asked for while it is copied.
    for (const std::string value : {"", "val", "value"}) {
        disk.Write("x.ini", "[A]\r\nk=" + value);
        // The time of writing is the same in each round, so it alone cannot reveal the change; the
        // size differs, as the value has 0, 3 and 5 letters.
        SetFileStatus(path, {.writeTime = 1000});
        EXPECT_EQ(GetProfileString(u"A", u"k", path).GetLength(), value.size());
    }
    std::filesystem::remove(disk.Native() / "x.ini");
    // Once the file is gone, the value read before must not come back.
    EXPECT_EQ(GetProfileString(u"A", u"k", path), u"");
}

TEST(IniFile, ManyFiles) {
    const TemporaryFolder disk;
    const auto name = [](int i) { return std::to_string(i) + ".ini"; };
    for (int i = 0; i < 150; ++i)
        disk.Write(name(i), "[A]\r\nk=" + std::to_string(i));
    // The second round returns to each file after 149 others were read. The length of the value, 1
    // to 3 digits, shows whether the answer comes from a file of the right size.
    for (int round = 0; round < 2; ++round)
        for (int i = 0; i < 150; ++i)
            EXPECT_EQ(GetProfileString(u"A", u"k", disk.Path(name(i))).GetLength(), std::to_string(i).size());
}

TEST(IniFile, NamesMatchInEveryLocale) {
    const TemporaryFolder disk;
    const std::u16string path = disk.Write("x.ini", "[FieldsDesc]\r\nId=1");
    EXPECT_EQ(GetProfileString(u"FIELDSDESC", u"ID", path), u"1");
    // Turkish pairs i with İ and ı with I, so a comparison by its rules would not find "Id" under
    // "ID".
    InLocale("tr_TR", [&] { EXPECT_EQ(GetProfileString(u"FIELDSDESC", u"ID", path), u"1"); });
}

TEST(IniFile, KeyReaderCutsToTheBuffer) {
    const TemporaryFolder disk;
    const auto reader = MakeCounted<CIniKeyReader>(disk.Write("x.ini", "[A]\r\nk=value"), u"A");
    // Room for three letters and the closing zero.
    char16_t text[4];
    EXPECT_TRUE(reader->Decode(u"K", text));
    EXPECT_EQ(text, std::u16string(u"val"));
    EXPECT_FALSE(reader->Decode(u"none", text));
    // A missing key empties the buffer; otherwise "val" would still stand there.
    EXPECT_EQ(text, std::u16string());
}

}  // namespace
