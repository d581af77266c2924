/*
 * Checks how CStStdioFile turns the bytes of a file into lines of UTF-16 and back. The encoding
 * comes from a byte order mark or, without one, from the bytes: UTF-8 if they all fit it, else
 * code page 1252. Reading into a string drops the line ends, reading into a buffer keeps them as
 * \n, and writing turns \n into \r\n. The tests put known bytes into a temporary folder and
 * compare lines or bytes exactly.
 */
#include "framework/files/text_file.h"

#include <vector>

#include <gtest/gtest.h>

#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

using namespace std::string_literals;

using Lines = std::vector<std::u16string>;

const std::string kMark = "\xEF\xBB\xBF";

TEST(TextFile, Lines) {
    const std::u16string line64(64, u'x');
    const std::string bytes64(64, 'x');
    const struct {
        std::string bytes;
        Lines lines;
    } cases[] = {
        {"", {}},
        {kMark, {}},
        {kMark + "A\r\nB", {u"A", u"B"}},
        {"A\r\n\r\nB\r\n", {u"A", u"", u"B"}},
        {"\xE9\r\n", {u"é"}},  // in code page 1252
        {"\x80", {u"€"}},
        {"Gro\xC3\x9Fmarkt\r\n\xE2\x82\xAC", {u"Großmarkt", u"€"}},
        {"Gro\xC3\x9Fmarkt\r\n\xE9", {u"GroÃŸmarkt", u"é"}},  // not all of it is UTF-8
        {"\xFF\xFE" + "A\0\r\0\n\0\xAC\x20\x3D\xD8\0\xDE"s, {u"A", u"€😀"}},
        {"\xFE\xFF\0A\0\r\0\n\x20\xAC"s, {u"A", u"€"}},
        {"a\nb\n\nc", {u"a", u"b", u"", u"c"}},
        {"a\rb\r\r\nc\r", {u"a", u"b", u"", u"c"}},
        {bytes64, {line64}},
        {bytes64 + "\nb\r\n", {line64, u"b"}},
        {bytes64 + bytes64 + "\r\n", {line64 + line64}},
        {kMark + "\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80", {u"é€😀"}},
        {kMark + "\xC3" + "A", {u"?A"}},  // what breaks a sequence starts the next one
        {kMark + "\x80" + "A\xC0\x80" + "B\xED\xA0\x80" + "C\xF5\x80\x80\x80", {u"?A?B?C?"}},
        {kMark + "A\xE2\x82", {u"A"}},
    };
    const TemporaryFolder disk;
    for (const auto& [bytes, expected] : cases) {
        CStStdioFile file(disk.Write("x.txt", bytes));
        Lines lines;
        // ReadString answers false once nothing is left, so a line end at the very end of a file
        // adds no empty line.
        for (CMyString line; file.ReadString(line);)
            lines.emplace_back(line.View());
        EXPECT_EQ(lines, expected) << testing::PrintToString(bytes);
    }
}

TEST(TextFile, LongLinesComeInPieces) {
    const TemporaryFolder disk;
    CStStdioFile file(disk.Write("x.txt", "abcd\r\nef\rghij"));
    // Room for three units and the null: "abcd\r\n" comes as "abc" and "d\n". Only a piece that
    // ends with \n ends its line.
    char16_t buffer[4];
    Lines pieces;
    while (const char16_t* piece = file.ReadLine(buffer))
        pieces.emplace_back(piece);
    EXPECT_EQ(pieces, (Lines{u"abc", u"d\n", u"ef\n", u"ghi", u"j"}));
    file.SeekToBegin();
    // A buffer of one unit holds just the null. The call still answers the buffer rather than
    // null, and consumes nothing, as the next one starts with "abc".
    EXPECT_EQ(file.ReadLine({buffer, 1}), buffer);
    EXPECT_EQ(file.ReadLine(buffer), u"abc"s);
}

TEST(TextFile, WritesTheMarkAndFullLineEnds) {
    const TemporaryFolder disk;
    CStStdioFile file;
    file.Open(disk.Path("x.txt"), CFile::writeOnly | CFile::create);
    file.WriteString(u"a\nb€");
    file.Close();
    EXPECT_EQ(disk.Read("x.txt"), kMark + "a\r\nb\xE2\x82\xAC");
}

TEST(TextFile, AppendsInTheFilesOwnEncoding) {
    const TemporaryFolder disk;
    // The bytes before decide: é becomes E9 in code page 1252, C3 A9 in UTF-8 and E9 00 in UTF-16.
    // U+4E00 does not exist in code page 1252 and becomes a question mark.
    for (const auto& [before, added] : {std::pair("\xE9"s, "\r\n\xE9?"s),
                                        {"\xC3\xA9", "\r\n\xC3\xA9\xE4\xB8\x80"},
                                        {"\xFF\xFE", "\r\0\n\0\xE9\0\0\x4E"s}}) {
        CStStdioFile file;
        file.Open(disk.Write("x.txt", before), CFile::readWrite);
        file.SeekToEnd();
        file.WriteString(u"\né\u4E00");
        file.Close();
        EXPECT_EQ(disk.Read("x.txt"), before + added);
    }
}

TEST(TextFile, AMissingFileIsNamed) {
    const TemporaryFolder disk;
    const std::u16string path = disk.Path("none.txt");
    const CXJExceptionI record = GetFailure([&] { CStStdioFile file(path); });
    EXPECT_EQ(record.code, kXJFileNotFound);
    EXPECT_EQ(record.source, path);
}

}  // namespace
