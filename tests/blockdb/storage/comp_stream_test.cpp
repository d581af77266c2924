/*
 * Tests the bit stream under the decoders and the conversion of code page texts. The streams read
 * from memory, from a source that counts its reads, or from files in a temporary folder. Expected
 * values follow from taking bits from the lowest upwards, across bytes and words.
 */
#include "blockdb/storage/streams/comp_stream.h"

#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/streams/code_page_text.h"
#include "framework/object/error.h"
#include "support/temporary_folder.h"

namespace {

std::vector<std::byte> Bytes(std::initializer_list<int> values) {
    std::vector<std::byte> bytes;
    for (const int value : values)
        bytes.push_back(static_cast<std::byte>(value));
    return bytes;
}

TEST(CompStream, ReadsValuesAcrossWords) {
    // The low bits of 0x2D are 101, or 5, and the next bit is 1. The following eight bits are
    // 0x12, or 18, whose top bit is clear and ends the number. Sixteen bits from bit 12 give 8,
    // and the last read takes four zeros and 28 ones.
    const auto bytes = Bytes({0x2D, 0x81, 0, 0, 0xFF, 0xFF, 0xFF, 0xFF});
    CCompStream stream(MakeMemorySource(bytes));
    EXPECT_EQ(stream.ReadBits(3), 5u);
    EXPECT_EQ(stream.ReadBit(), 1u);
    EXPECT_EQ(stream.ReadVarUInt(7), 18u);
    EXPECT_EQ(stream.ReadU16(), 8u);
    EXPECT_EQ(stream.ReadU32(), 0xFFFFFFF0u);

    // Seven bits per byte, lowest group first: 0x2C + 2 * 128 = 300.
    const auto number = Bytes({0xAC, 0x02});
    EXPECT_EQ(CCompStream(MakeMemorySource(number)).ReadVarUInt(7), 300u);
}

TEST(CompStream, PadsTheFileToAWordAndThenNamesIt) {
    int reads = 0;
    CCompStream stream(std::make_unique<CountingSource>(Bytes({1, 2, 3, 4, 5, 6}), reads));
    stream.Seek(4);
    // Only bytes 5 and 6 are left, and the padding to eight bytes supplies the two zeros above
    // them.
    EXPECT_EQ(stream.ReadU32(), 0x0605u);
    // Tried twice, because a failed read must not move the stream into a state where the next one
    // succeeds.
    for (int attempt = 0; attempt < 2; ++attempt) {
        try {
            stream.ReadBit();
            FAIL() << "read beyond the end";
        } catch (const CXJExceptionEx& error) {
            EXPECT_EQ(error.code, -11);
            EXPECT_EQ(error.source, u"C:\\streets.tgx");
        }
    }
    stream.Seek(5);
    EXPECT_EQ(stream.ReadBits(8), 6u);
    // After byte 5, the padded file has 16 bits left, so 17 are one too many.
    EXPECT_THROW(stream.SkipBits(17), CXJExceptionEx);
    stream.Seek(9);
    EXPECT_THROW(stream.ReadBit(), CXJExceptionEx);
}

TEST(CompStream, SeeksInsideTheBufferWithoutReading) {
    std::vector<std::byte> bytes(100'000);
    // The second term shifts the pattern every 256 bytes, so offsets 0 and 256 hold 0 and 1 and a
    // wrong block is noticed.
    for (size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = static_cast<std::byte>(i * 7 + i / 256);
    int reads = 0;
    CCompStream stream(std::make_unique<CountingSource>(bytes, reads));
    for (const uint32_t offset : {5000u, 5003u, 8000u, 5001u, 99'999u, 0u}) {
        stream.Seek(offset);
        EXPECT_EQ(static_cast<std::byte>(stream.ReadBits(8)), bytes[offset]) << offset;
    }
    // Three reads fit one each for 5000, 99'999 and 0, with the offsets near 5000 served from the
    // buffer.
    EXPECT_EQ(reads, 3);

    stream.Seek(0);
    std::vector<std::byte> all(bytes.size());
    stream.ReadBytes(all);
    EXPECT_EQ(all, bytes);
}

TEST(CompStream, ReadsAnewWhatMayHaveBeenDamaged) {
    const TemporaryFolder folder;
    CCompStream stream(folder.Write("streets.tgx", "damaged!"));
    // Brings the old content into the stream first; without this, the later read couldn't show
    // that SeekAnew discards it.
    stream.ReadU32();
    folder.Write("streets.tgx", "whole...");
    stream.SeekAnew(0);
    EXPECT_EQ(stream.ReadBits(8), 'w');
}

TEST(CompStream, OpensFiles) {
    const TemporaryFolder folder;
    CCompStream stream(folder.Write("streets.tgx", "abcdefgh"));
    stream.Seek(6);
    EXPECT_EQ(stream.ReadBits(8), 'g');

    const std::u16string missing = folder.Path("missing.tgx");
    try {
        CCompStream opened(missing);
        FAIL() << "opened a missing file";
    } catch (const CFileException& error) {
        EXPECT_EQ(error.cause, CFileException::fileNotFound);
        EXPECT_EQ(error.fileName, missing);
    }
    EXPECT_THROW(CCompStream(MakeMemorySource({}), 0), CMemoryException);
}

TEST(CompStream, RefusesCountsThatTheFileCannotHold) {
    const auto bytes = Bytes({0, 0, 0, 0, 0, 0});
    CCompStream stream(MakeMemorySource(bytes));
    stream.ReadU16();
    // Two of the eight padded bytes are used, leaving 48 bits: room for 6 items of 8 bits, but not
    // for 7.
    EXPECT_NO_THROW(stream.ExpectItems(6, 8));
    EXPECT_THROW(stream.ExpectItems(7, 8), CXJExceptionEx);
    EXPECT_THROW(CheckedCount(1u << 29, 4), CMemoryException);
}

TEST(CodePageText, DecodesEveryForm) {
    struct Case {
        uint32_t codePage;
        std::vector<std::byte> bytes;
        std::u16string text;
    };
    // Includes malformed input: a broken UTF-8 sequence becomes question marks, an odd last byte
    // of UTF-16 is dropped, a lone surrogate is kept and a zero character ends the text.
    const Case cases[] = {
        {CCodePageConv::Windows(1252), Bytes({0xE9, 'A'}), u"éA"},
        {CCodePageConv::kUtf8, Bytes({0xC3, 0xA9, 0xF0, 0x9D, 0x84, 0x9E}), u"é𝄞"},
        {CCodePageConv::kUtf8, Bytes({0xC3, 'A'}), u"??"},
        {CCodePageConv::kUtf16, Bytes({0xE9, 0, 'A', 0, 'x'}), u"éA"},
        {CCodePageConv::Windows(1200), Bytes({0xE9, 0, 0, 0xD8}), u"é\xD800"},
        {CCodePageConv::kUtf16BigEndian, Bytes({0, 0xE9, 0, 0, 0, 'A'}), u"é"},
        {CCodePageConv::kUtf32BigEndian, Bytes({0, 1, 0xD1, 0x1E}), u"𝄞"},
    };
    for (const Case& c : cases) {
        CCodePageConv converter;
        ASSERT_TRUE(converter.SetCodePage(c.codePage)) << c.codePage;
        EXPECT_EQ(converter.ToUtf16(c.bytes), c.text) << c.codePage;
    }
    CCodePageConv converter;
    for (const uint32_t unknown : {0x6FFu, CCodePageConv::Windows(1259)})
        EXPECT_FALSE(converter.SetCodePage(unknown)) << unknown;
}

TEST(CodePageText, ReadsTextsAfterTheirLength) {
    const auto bytes = Bytes({2, 'a', 'b', 0, 200, 1, 'c'});
    CCompStream stream(MakeMemorySource(bytes));
    EXPECT_EQ(ReadCodePageString(CCodePageConv::kUtf8, stream), u"ab");
    EXPECT_EQ(ReadCodePageString(CCodePageConv::kUtf8, stream), u"");
    // The last length claims far more than the single letter that follows, so reading must throw.
    EXPECT_THROW(ReadCodePageString(CCodePageConv::kUtf8, stream), CXJExceptionEx);
}

}  // namespace
