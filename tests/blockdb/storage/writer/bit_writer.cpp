/*
 * Turns numbers, GUIDs and byte strings into one continuous stream of bits. All of them end up in
 * WriteBits, where bitCount_ is the write position, so a value may begin in the middle of a byte.
 * Nothing aligns the stream unless a padding method is called.
 */
#include "blockdb/storage/writer/bit_writer.h"

#include <bit>

namespace writer {

// Bits past the 64th come out as zeros, because shifting by 64 or more is undefined. Padding and
// long gaps rely on this.
void BitWriter::WriteBits(uint64_t value, uint32_t count) {
    for (uint32_t bit = 0; bit < count; ++bit, ++bitCount_) {
        if (bitCount_ % 8 == 0) bytes_.push_back(std::byte{0});
        if (bit < 64 && value >> bit & 1) bytes_.back() |= std::byte{1} << bitCount_ % 8;
    }
}

void BitWriter::WriteDouble(double value) {
    WriteBits(std::bit_cast<uint64_t>(value), 64);
}

// A bit after each group tells whether another follows. With groups of 7 bits, 300 becomes 44 and
// a set bit, then 2 and a clear one: two whole bytes.
void BitWriter::WriteVarUInt(uint64_t value, uint32_t groupBits, uint32_t leastGroups) {
    for (uint32_t group = 1;; ++group) {
        const uint64_t rest = value >> groupBits;
        const bool goesOn = rest != 0 || group < leastGroups;
        WriteBits(value, groupBits);
        WriteBit(goesOn);
        if (!goesOn) return;
        value = rest;
    }
}

void BitWriter::WriteGuid(const GUID& id) {
    WriteU32(id.data1);
    WriteU16(id.data2);
    WriteU16(id.data3);
    for (const uint8_t byte : id.data4)
        WriteBits(byte, 8);
}

void BitWriter::WriteBytes(std::string_view bytes) {
    for (const char byte : bytes)
        WriteBits(static_cast<unsigned char>(byte), 8);
}

void BitWriter::WriteText(std::string_view bytes) {
    WriteVarUInt(bytes.size(), 7);
    WriteBytes(bytes);
}

// Copies just the used bits of a last, partial byte, so that the next value joins without a gap:
// 20 bits go over as 8, 8 and 4.
void BitWriter::Append(const BitWriter& other) {
    uint32_t left = other.bitCount_;
    for (const std::byte byte : other.bytes_) {
        WriteBits(std::to_integer<uint64_t>(byte), left < 8 ? left : 8);
        left -= left < 8 ? left : 8;
    }
}

void WriteColumn(BitWriter& bits, ColumnWriter& column, size_t values) {
    column.WriteHead(bits);
    for (size_t i = 0; i < values; ++i)
        column.WriteNext(bits);
}

}  // namespace writer
