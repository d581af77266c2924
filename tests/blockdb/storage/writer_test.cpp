/*
 * Checks the bit, tree, number and index writers against small expected outputs, and the network
 * reader against short texts. Expected bits are spelled as strings and passed through a BitWriter
 * of their own, so both sides are filled up to whole bytes alike. Numbers appear in them with the
 * lowest bit first.
 */
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/writer/index_writer.h"
#include "blockdb/storage/writer/network.h"
#include "blockdb/storage/writer/number_writer.h"

// What the writers write, compared with bytes worked out by hand.

namespace {

using namespace writer;

// Spaces only group the digits for the reader and write nothing.
BitWriter Bits(const char* text) {
    BitWriter bits;
    for (; *text; ++text)
        if (*text != ' ') bits.WriteBit(*text == '1');
    return bits;
}

TEST(Writer, WritesVarInts) {
    BitWriter bits;
    // Seven bits go into each group, followed by a bit that says whether more come: 300 is 44 + 2
    // * 128, so the first byte is 44 + 128 = 0xAC and the second is 2.
    bits.WriteVarUInt(300, 7);
    EXPECT_EQ(bits.GetBytes(), (std::vector{std::byte{0xAC}, std::byte{0x02}}));
    BitWriter wide;
    // The last argument asks for at least three groups, so 3 is followed by two groups of zeros.
    wide.WriteVarUInt(3, 3, 3);
    EXPECT_EQ(wide.GetBytes(), Bits("110 1 000 1 000 0").GetBytes());
}

TEST(Writer, WritesTrees) {
    TreeWriter tree;
    for (const uint32_t symbol : {5, 9, 5, 12})
        tree.Count(symbol);
    // The leaf of 5 has count 2, and so has the node that joins 9 and 12. The tie goes to the
    // leaf, which gives 5 the one-bit code expected below.
    tree.Build(TreeShape::shortest);
    BitWriter bits;
    tree.WriteHead(bits, Generation::second);
    EXPECT_EQ(bits.GetBytes(), Bits("11000 0  00100 0"  // 3 leaves of 4 bits
                                    "010 100  110 001"  // leaf 0 and node 1; leaves 1 and 2
                                    "1010 1001 0011")
                                   .GetBytes());  // 5, 9, 12
    BitWriter symbols;
    for (const uint32_t symbol : {5, 9, 12})
        tree.WriteSymbol(symbols, symbol);
    EXPECT_EQ(symbols.GetBytes(), Bits("0 10 11").GetBytes());
}

TEST(Writer, WritesNumbers) {
    // The base is taken off first, leaving 0, 7 and 5. Two leaves mean one-bit codes: 0 is written
    // as 0, while 7 and 5 share the leaf 9 and differ in the bit after its code.
    NumberWriter numbers({100, 107, 105}, {.base = 100});
    BitWriter bits;
    WriteColumn(bits, numbers, 3);
    EXPECT_EQ(bits.GetBytes(), Bits("0 0  1 00100 1 11000 0  0 1"  // from base 100, literal
                                    "01000 0  00100 0  10 01"      // 2 leaves of 4 bits
                                    "0000 1001  0  11  10")
                                   .GetBytes());  // codes 0 and 9; 0, 7 and 5
}

std::string Hex(std::span<const std::byte> bytes) {
    std::string text;
    for (const std::byte byte : bytes)
        for (const int digit : {std::to_integer<int>(byte) >> 4, std::to_integer<int>(byte) & 15})
            text += "0123456789ABCDEF"[digit];
    return text;
}

TEST(Writer, WritesAttributeIndexes) {
    // Key 0x123 is 18 * 16 + 3, so with blocks of 16 it lands in block 0x12 under sub-key 3.
    const std::vector<std::byte> file =
        WriteAttributeIndex({.blockSize = 16, .lists = {{0x123, {7}}}, .form = {.keyBits = 16}});
    // Offsets count from the byte after the block number: 7 bytes of head, 2 of sub-key, 4 of
    // count and 4 of record put the sections at 17, or 0x11.
    const std::string end =
        "1200"                  // number of the block
        "01118000800000"        // one key; the sections are listed at 17
        "03000100000007000000"  // sub-key, count and record, at 7, 9 and 13
        "03"                    // sections
        "47078000800000"
        "48098000800000"
        "460D8000800000"
        "A9000000";  // where the block begins
    // Only the tail is compared, two digits to a byte. The file must be at least that long for
    // last() to be valid.
    EXPECT_EQ(Hex(std::span(file).last(end.size() / 2)), end);
}

TEST(Writer, ReadsNetworks) {
    // Fields are parted by tabs, and points give the longitude first. The second street has an
    // empty name and no points between its ends.
    const Network network = ReadNetwork(
        "junction\t9.5\t47.25\n"
        "junction\t9.75\t47.5\n"
        "street\t0\t1\t1\t80\tmajor\tRhine Road\t9.6,47.3 9.7,47.4\n"
        "street\t1\t0\t0\t30\tstreet\t\t\n"
        "ban\t0\t1\n");
    ASSERT_EQ(network.junctions.size(), 2u);
    EXPECT_EQ(network.junctions[1].lat, 47.5);
    ASSERT_EQ(network.streets.size(), 2u);
    const Street& road = network.streets[0];
    EXPECT_TRUE(road.from == 0 && road.to == 1 && road.isOneWay);
    EXPECT_EQ(road.name, "Rhine Road");
    EXPECT_EQ(road.kmh, 80);
    EXPECT_EQ(road.roadClass, RoadClass::major);
    ASSERT_EQ(road.via.size(), 2u);
    EXPECT_EQ(road.via[1].lon, 9.7);
    EXPECT_TRUE(network.streets[1].via.empty() && !network.streets[1].isOneWay);
    ASSERT_EQ(network.bans.size(), 1u);
    EXPECT_EQ(network.bans[0].toStreet, 1);
}

// The text starts with a byte order mark, ends lines with a carriage return and has a blank line.
// The last street lacks the field for points altogether, so its name must come out without the
// carriage return.
TEST(Writer, ReadsNetworksOfOtherEditors) {
    const Network network = ReadNetwork(
        "\xEF\xBB\xBFjunction\t9.5\t47.25\r\n"
        "\r\n"
        "street\t0\t0\t0\t30\tstreet\tRing\t9.6,47.3 9.7,47.4\r\n"
        "street\t0\t0\t0\t30\tstreet\tRing\r\n");
    EXPECT_EQ(network.junctions.size(), 1u);
    ASSERT_EQ(network.streets.size(), 2u);
    EXPECT_EQ(network.streets[0].via.size(), 2u);
    EXPECT_EQ(network.streets[1].name, "Ring");
}

}  // namespace
