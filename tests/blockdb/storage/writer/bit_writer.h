#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "platform/guid.h"

// The engine only reads its files. These writers follow the written-down layout and use none of the engine's
// readers, so that a mistake cannot hide in both.
namespace writer {

/// The first generation of files is also that of the network's own.
enum class Generation { first, second };

/// Collects a file bit by bit, the least significant first.
class BitWriter {
public:
    void WriteBits(uint64_t value, uint32_t count);
    void WriteBit(bool value) { WriteBits(value, 1); }
    void WriteU16(uint16_t value) { WriteBits(value, 16); }
    void WriteU32(uint32_t value) { WriteBits(value, 32); }
    void WriteDouble(double value);
    /// In groups of `groupBits`. More groups than needed make a number that can be written again in place.
    void WriteVarUInt(uint64_t value, uint32_t groupBits, uint32_t leastGroups = 1);
    void WriteGuid(const GUID& id);
    void WriteBytes(std::string_view bytes);
    /// A text after its length in bytes.
    void WriteText(std::string_view bytes);
    void Append(const BitWriter& other);

    void PadToByte() { WriteBits(0, (8 - bitCount_ % 8) % 8); }
    /// Sections, columns and files begin and end at multiples of 4 bytes.
    void PadToWord() { WriteBits(0, (32 - bitCount_ % 32) % 32); }

    uint32_t GetBitCount() const { return bitCount_; }
    uint32_t GetByteCount() const { return static_cast<uint32_t>(bytes_.size()); }
    const std::vector<std::byte>& GetBytes() const { return bytes_; }

private:
    std::vector<std::byte> bytes_;
    uint32_t bitCount_ = 0;
};

/// Writes a column: its head, then one value after another. Other things may stand between the values.
class ColumnWriter {
public:
    virtual ~ColumnWriter() = default;

    virtual void WriteHead(BitWriter& bits) = 0;
    virtual void WriteNext(BitWriter& bits) = 0;
};

/// A whole column in one piece.
void WriteColumn(BitWriter& bits, ColumnWriter& column, size_t values);

}  // namespace writer
