/*
 * Checks how the stored bytes of a value become a number, a date or a text. Each case writes a
 * field's parameters as a file would hold them, has ReadFieldFormat make a format from them, and
 * compares the text of the converted value. There is a table of cases for numbers and dates, one
 * for texts and one for the first generation, which lays out its parameters differently. The last
 * test takes parameters through writing, reading and writing again.
 */
#include "blockdb/storage/database/field_format.h"

#include <limits>
#include <string>
#include <variant>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/reading.h"
#include "blockdb/storage/writer/container_writer.h"

namespace {

using namespace std::string_literals;

/// What follows the coding's id: var-ints, 32-bit numbers and doubles.
using Parameters = std::vector<std::variant<uint32_t, int32_t, double>>;

template <class Number>
std::string Stored(Number number) {
    return {reinterpret_cast<const char*>(&number), sizeof number};
}
// The day takes the lowest 5 bits, the month the next 4 and the year the rest: 2024-02-29 is
// 1'036'288 + 64 + 29 = 1'036'381. Four bits leave room for a month 13, so dates that do not exist
// can be stored and have to be caught.
std::string Packed(int32_t year, int32_t month, int32_t day) {
    return Stored(year << 9 | month << 5 | day);
}

std::string Convert(const GUID& type, uint32_t flags, const Parameters& parameters,
                    const std::string& bytes) {
    writer::BitWriter bits;
    bits.WriteVarUInt(flags, 7);
    bits.WriteGuid(kNoGuid);
    // The C++ type of a literal decides how it is written: 10u becomes a var-int, -1 four bytes
    // and -9.5 a double. A missing u would change the layout that the reader meets.
    for (const auto& parameter : parameters)
        std::visit(Overloaded{[&](uint32_t number) { bits.WriteVarUInt(number, 7); },
                              [&](int32_t number) { bits.WriteU32(static_cast<uint32_t>(number)); },
                              [&](double number) { bits.WriteDouble(number); }},
                   parameter);
    CCompStream stream(MakeMemorySource(bits.GetBytes()));
    const SFieldFormatDesc field = ReadFieldFormat(stream, type, writer::kUtf8);
    // The reader must stop exactly where the writer did, or it has left out or misread a
    // parameter.
    EXPECT_EQ(stream.GetBytePosition(), bits.GetByteCount());
    CRDataType value;
    // The two words are different ends: "null" is a value that Convert gave, "refused" means that
    // it returned false.
    return field.format->Convert(std::as_bytes(std::span(bytes)), value) ? Show(&value) : "refused";
}

TEST(FieldFormat, ConvertsNumbersAndDates) {
    using namespace field_types;
    // With this flag the null value comes before the other parameters. For a date it is packed
    // like the date itself; for numbers kept as text it is a number, so the text -9.50 matches
    // -9.5.
    constexpr uint32_t kHasNull = 1 << 2;
    struct Case {
        GUID type;
        uint32_t flags;
        Parameters parameters;  // the null value, then the length and the decimals
        std::string bytes;
        const char* expected;
    };
    // Bytes that make no value give null: two bytes for an integer, a 4-byte float where a double
    // is due, April 31. Text integers are cut to their length, 12345 to 123 with a length of 3,
    // and too large ones stop at 2147483647. Decimals round half away from zero, -2.5 to -3, but
    // 1.005 gives 1, because the nearest double lies just below it. Too many decimals, 19, are
    // refused.
    const Case cases[]{
        {kInteger, 0, {10u}, Stored(-42), "-42"},
        {kInteger, 0, {10u}, "ab", "null"},
        {kInteger, kHasNull, {-1, 10u}, Stored(-1), "null"},
        {kInteger, kHasNull, {-1, 10u}, Stored(0), "0"},

        {kDate, 0, {10u}, Packed(2024, 2, 29), "2/29/24"},
        {kDate, 0, {10u}, Packed(2024, 4, 31), "null"},
        {kDate, 0, {10u}, Packed(2024, 0, 1), "null"},
        {kDate, 0, {10u}, Packed(2024, 1, 0), "null"},
        {kDate, 0, {10u}, Packed(2024, 13, 1), "null"},
        {kDate, 0, {10u}, Packed(1899, 12, 31), "null"},
        {kDate, 0, {10u}, "", "null"},
        {kDate, kHasNull, {2024 << 9 | 1 << 5 | 1, 10u}, Packed(2024, 1, 1), "null"},

        {kTextInteger, 0, {10u}, "  42 ", "42"},
        {kTextInteger, 0, {10u}, "42x", "null"},
        {kTextInteger, 0, {10u}, "  ", "null"},
        {kTextInteger, 0, {3u}, "12345", "123"},
        {kTextInteger, 0, {20u}, "99999999999", "2147483647"},
        {kTextInteger, kHasNull, {7, 10u}, "7", "null"},

        {kFloat, 0, {10u, 2u}, Stored(1.005), "1"},
        {kFloat, 0, {10u, 2u}, Stored(1.25), "1.25"},
        {kFloat, 0, {10u, 0u}, Stored(-2.5), "-3"},
        {kFloat, 0, {10u, 2u}, Stored(1e17), "null"},
        {kFloat, 0, {10u, 2u}, Stored(std::numeric_limits<double>::quiet_NaN()), "null"},
        {kFloat, 0, {10u, 19u}, Stored(1.0), "refused"},
        {kFloat, 0, {10u, 2u}, Stored(1.0f), "null"},
        {kFloat, kHasNull, {-9.5, 10u, 2u}, Stored(-9.5), "null"},

        {kTextFloat, 0, {10u, 2u}, "3,5", "3.5"},
        {kTextFloat, 0, {10u, 2u}, "1.239", "1.24"},
        {kTextFloat, 0, {10u, 2u}, "1.2.3", "null"},
        {kTextFloat, 0, {10u, 2u}, "\x01", "null"},
        {kTextFloat, kHasNull, {-9.5, 10u, 2u}, "-9.50", "null"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Convert(test.type, test.flags, test.parameters, test.bytes), test.expected)
            << "type " << std::hex << test.type.data1 << ", stored as " << testing::PrintToString(test.bytes);
}

TEST(FieldFormat, ShapesTexts) {
    constexpr uint32_t kNumberCoded = 1 << 1;
    constexpr uint32_t kHasNull = 1 << 2;
    constexpr uint32_t kHasCodePage = 1 << 3;
    constexpr uint32_t kHasUnitWidth = 1 << 5;
    // These are numbers in a group of bits, not single flags: kSentence has the bits of both
    // kUpper and kLower, so the group has to be compared as a whole.
    constexpr uint32_t kUpper = 0x100, kLower = 0x200, kSentence = 0x300, kTitle = 0x400;
    constexpr uint32_t kPadRight = 0x1000, kPadLeft = 0x2000, kPadNowhere = 0xF000;
    // The code page stands in the upper 16 bits of its parameter.
    constexpr uint32_t kLatin1 = 1252 << 16;
    constexpr uint32_t kShiftJis = 932 << 16;
    constexpr uint32_t kUtf16 = 0x3FF;
    struct Case {
        uint32_t flags;
        Parameters parameters;  // code page, unit width, null marker, left and right pad, length
        std::string bytes;
        const char* expected;
    };
    // The length counts characters, not bytes: ß takes two bytes in UTF-8 and is still the tenth
    // letter kept. A pad character is stored in the text's own byte order, so the euro sign 0x20AC
    // is 0xAC20 in code page 1201, which is big-endian UTF-16. A length of 0x10000 is refused only
    // where there is something to pad with. A null marker has to match the whole value: "--" is
    // not "-", and 65543 is not 7, though its low 16 bits are.
    const Case cases[]{
        {0, {10u}, "Hauptstraße", "Hauptstraß"},
        {0, {10u}, "AB\0\0"s, "AB"},
        {0, {10u}, "\xFFz", "??"},
        {0, {10u}, "", ""},
        {kHasCodePage, {kLatin1, 10u}, "Caf\xE9", "Café"},
        {kHasCodePage, {kShiftJis, 10u}, "\x82\xA0 \xFF!", "あ ?!"},
        {kHasCodePage, {kUtf16, 10u}, "a\0b\0c"s, "ab"},
        {kHasCodePage, {7u, 10u}, "a", "refused"},

        {kUpper, {20u}, "Low street", "LOW STREET"},
        {kLower, {20u}, "LOW STREET", "low street"},
        {kSentence, {20u}, "low STREET", "Low street"},
        {kTitle, {20u}, "low STREET", "Low Street"},

        {kPadLeft, {uint32_t{'0'}, uint32_t{'x'}, 3u}, "7", "007"},
        {kPadRight, {uint32_t{'0'}, uint32_t{'x'}, 3u}, "7", "7xx"},
        {kPadLeft, {uint32_t{'0'}, uint32_t{'x'}, 3u}, "4321", "432"},
        {kPadLeft, {uint32_t{'0'}, uint32_t{'x'}, 0x10000u}, "7", "refused"},
        {kPadLeft, {0u, uint32_t{'x'}, 0x10000u}, "7", "7"},
        {kPadNowhere, {uint32_t{'0'}, uint32_t{'x'}, 0x10000u}, "7", "7"},
        {kPadLeft | kHasCodePage, {kUtf16, 0x20ACu, 0u, 3u}, "7\0"s, "€€7"},
        {kPadLeft | kHasCodePage, {1201u << 16, 0xAC20u, 0u, 3u}, "\0007"s, "€€7"},
        {kPadLeft | kHasCodePage, {12000u << 16, 0x20ACu, 0u, 3u}, "7\0\0\0"s, "€€7"},
        {kPadLeft | kHasCodePage, {12001u << 16, 0xAC200000u, 0u, 3u}, "\0\0\0007"s, "€€7"},

        {kHasNull, {uint32_t{'-'}, 10u}, "-", "null"},
        {kHasNull, {uint32_t{'-'}, 10u}, "--", "--"},
        {kHasNull, {0u, 10u}, "", "null"},
        {kHasNull | kHasUnitWidth, {2u, uint32_t{'n' | 'a' << 8}, 10u}, "na", "null"},

        {kNumberCoded, {10u}, Stored(-1234), "-1234"},
        {kNumberCoded, {10u}, "\x07", "7"},
        {kNumberCoded | kHasNull, {0u, 10u}, Stored(0), "null"},
        {kNumberCoded | kHasNull, {0u, 10u}, Stored(256), "256"},
        {kNumberCoded | kHasNull, {7u, 10u}, Stored(7 | 1 << 16), "65543"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(Convert(field_types::kText, test.flags, test.parameters, test.bytes), test.expected)
            << "flags " << std::hex << test.flags << ", stored as " << testing::PrintToString(test.bytes);
}

// In files of the first generation parameters are var-ints of 5 bits, single bits, bytes and doubles.
TEST(FieldFormat, ConvertsAsTheFirstGenerationDoes) {
    enum Type : uint32_t { kText = 0, kInteger = 1, kFloat = 2, kTextInteger = 3, kTextFloat = 4 };
    // The letter case sits in the lowest bits here, with the numbers 1 and 4 that the other layout
    // keeps from bit 8 on; padding follows from bit 4.
    constexpr uint32_t kUpper = 1, kTitle = 4, kPadRight = 0x10, kPadLeft = 0x20;
    struct Case {
        uint32_t type;
        std::vector<std::variant<uint32_t, bool, char, double>> parameters;
        std::string bytes;
        const char* expected;
    };
    // Several outcomes differ from the tables above. Text without any code page reads the byte E9
    // as é, an integer may be one byte long, and a number without bytes is 0, not null. Padding
    // still fills up to the length: "low rd" has 6 letters, so a length of 8 adds two.
    const Case cases[]{
        // flags, length, left and right pad, number coded, null value
        {kText, {0u, 10u, false}, "Caf\xE9\0\0"s, "Café"},
        {kText, {0u, 3u, false}, "abcd", "abc"},
        {kText, {kUpper | kPadLeft, 4u, '0', 'x', false}, "ab", "00AB"},
        {kText, {kTitle | kPadRight, 8u, '0', 'x', false}, "low rd", "Low Rdxx"},
        {kText, {0u, 10u, true, false}, Stored(-7), "-7"},
        {kText, {0u, 10u, true, true, 7u}, Stored(7), "null"},
        {kText, {0u, 10u, true, true, 7u}, Stored(7 | 1 << 16), "65543"},

        // null value, length
        {kInteger, {false, 10u}, Stored(-42), "-42"},
        {kInteger, {false, 10u}, "\x07", "7"},
        {kInteger, {false, 10u}, "", "0"},
        {kInteger, {true, 5u, 10u}, Stored(5), "null"},
        {kTextInteger, {false, 10u}, " 42 ", "42"},
        {kTextInteger, {true, 42u, 10u}, "42", "null"},

        // null value, decimals, length
        {kFloat, {false, 2u, 10u}, Stored(1.25), "1.25"},
        {kFloat, {false, 2u, 10u}, "", "0"},
        {kFloat, {true, -9.5, 2u, 10u}, Stored(-9.5), "null"},
        {kFloat, {false, 20u, 10u}, Stored(1.0), "refused"},
        {kFloat, {false, 0xFFFFFFFFu, 10u}, Stored(1.0), "refused"},
        {kTextFloat, {false, 2u, 10u}, "3,5", "3.5"},
        {kTextFloat, {false, 2u, 10u}, "\x01", "null"},
    };
    for (const Case& test : cases) {
        writer::BitWriter bits;
        bits.WriteVarUInt(0, 5);  // version
        for (const auto& parameter : test.parameters)
            std::visit(Overloaded{[&](uint32_t number) { bits.WriteVarUInt(number, 5); },
                                  [&](bool flag) { bits.WriteBit(flag); },
                                  [&](char byte) {
                                      bits.WriteBytes({&byte, 1});
                                  },
                                  [&](double number) { bits.WriteDouble(number); }},
                       parameter);
        CCompStream stream(MakeMemorySource(bits.GetBytes()));
        const SFieldFormatDesc field = ReadFieldFormat(stream, test.type);
        CRDataType value;
        EXPECT_EQ(
            field.format->Convert(std::as_bytes(std::span(test.bytes)), value) ? Show(&value) : "refused",
            test.expected)
            << "type " << test.type << ", stored as " << testing::PrintToString(test.bytes);
    }
    // The stream is empty, so the number of the type has to be enough for the refusal.
    for (const uint32_t unknown : {5, 6, 8, 9}) {
        CCompStream stream(MakeMemorySource({}));
        EXPECT_THROW(ReadFieldFormat(stream, unknown), CArchiveException) << unknown;
    }
}

TEST(FieldParameters, AreWrittenAsTheyAreRead) {
    // Compares bytes, not members, and returns the size so that the layout can be checked as well.
    // A member that both writing and reading left out would go unnoticed here.
    const auto passOn = []<class Parameters>(const Parameters& parameters) {
        const std::vector<std::byte> bytes = WriteParameters(parameters);
        CCompStream stream(MakeMemorySource(bytes));
        EXPECT_EQ(WriteParameters(ReadParameters<Parameters>(stream)), bytes);
        return bytes.size();
    };
    constexpr size_t kIdBytes = 16;
    EXPECT_EQ(passOn(SIntegerParameters{{.length = 10}}), kIdBytes + 2);
    // One byte of flags, two for the offset 300, which needs more than 7 bits, eight for the null
    // value and one each for length and decimals make 13.
    EXPECT_EQ(passOn(SFloatParameters{{{.offset = 300, .length = 10}, -1.5}, 2}), kIdBytes + 13);
    EXPECT_EQ(passOn(SShapeParameters{{}, 50}), kIdBytes + 52);

    STextParameters text{{.length = 3}};
    EXPECT_EQ(passOn(text), kIdBytes + 2);
    text.letterCase = STextParameters::Case::title;
    text.padding = STextParameters::Padding::left;
    text.leftPad = '0';
    const std::vector<std::byte> bytes = WriteParameters(text);
    CCompStream stream(MakeMemorySource(bytes));
    // Looks at the members one by one, which equal bytes alone would not prove.
    const auto read = ReadParameters<STextParameters>(stream);
    EXPECT_EQ(read.letterCase, text.letterCase);
    EXPECT_EQ(read.padding, text.padding);
    EXPECT_EQ(read.leftPad, text.leftPad);
}

}  // namespace
