#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/writer/number_writer.h"

// What the writers write, compared with bytes worked out by hand.

namespace {

using namespace writer;

BitWriter Bits(const char* text) {
    BitWriter bits;
    for (; *text; ++text)
        if (*text != ' ') bits.WriteBit(*text == '1');
    return bits;
}

TEST(Writer, WritesVarInts) {
    BitWriter bits;
    bits.WriteVarUInt(300, 7);
    EXPECT_EQ(bits.GetBytes(), (std::vector{std::byte{0xAC}, std::byte{0x02}}));
    BitWriter wide;
    wide.WriteVarUInt(3, 3, 3);
    EXPECT_EQ(wide.GetBytes(), Bits("110 1 000 1 000 0").GetBytes());
}

TEST(Writer, WritesTrees) {
    TreeWriter tree;
    for (const uint32_t symbol : {5, 9, 5, 12})
        tree.Count(symbol);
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
    NumberWriter numbers({100, 107, 105}, {.base = 100});
    BitWriter bits;
    WriteColumn(bits, numbers, 3);
    EXPECT_EQ(bits.GetBytes(), Bits("0 0  1 00100 1 11000 0  0 1"  // from base 100, literal
                                    "01000 0  00100 0  10 01"      // 2 leaves of 4 bits
                                    "0000 1001  0  11  10")
                                   .GetBytes());  // codes 0 and 9; 0, 7 and 5
}

}  // namespace
