/*
 * Checks the reading of stored texts: a length of four bytes, lowest first, then that many bytes
 * of text. Each case is written to a file and read back, either as text or as the code of the
 * error.
 */
#include "framework/files/file_archive.h"

#include <gtest/gtest.h>

#include "framework/files/std_file.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

using namespace std::string_literals;

TEST(StoredText, EncodingAndDamage) {
    const TemporaryFolder disk;
    const auto read = [&](const std::string& bytes) {
        return ReadTextToString(*OpenStdFile(disk.Write("x", bytes), CFile::readOnly));
    };
    EXPECT_EQ(read("\0\0\0\0"s), u"");
    EXPECT_EQ(read("\3\0\0\0\xEF\xBB\xBF"s), u"");
    // The length of 5 covers the UTF-8 mark and the two bytes of é; what follows is not read.
    EXPECT_EQ(read("\5\0\0\0\xEF\xBB\xBF\xC3\xA9 more"s), u"é");
    // Without the mark each byte is one character, so E9 alone is é.
    EXPECT_EQ(read("\2\0\0\0A\xE9"s), u"Aé");

    // A length beyond the end of the file is unspecified; one with the top bit set, negative as a
    // signed number, is malformed.
    const struct {
        std::string bytes;
        int32_t code;
    } damaged[] = {
        {"\2\0"s, kXJUnspecified},
        {"\3\0\0\0ab"s, kXJUnspecified},
        {"\xFF\xFF\xFF\x7F"
         "ab"s,
         kXJUnspecified},
        {"\0\0\0\x80"s, kXJMalformed},
    };
    for (const auto& text : damaged) {
        const CXJExceptionI error = GetFailure([&] { read(text.bytes); });
        EXPECT_EQ(error.code, text.code) << testing::PrintToString(text.bytes);
    }
}

}  // namespace
