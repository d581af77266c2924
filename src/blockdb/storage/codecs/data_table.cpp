/*
 * Reads the entries of a symbol table into one byte buffer. Each entry is added through Append,
 * which also notes where it ends, so an entry's number is its position and its start is the end of
 * the one before. The readers differ in how they learn the lengths: numbers take four bytes, other
 * entries code each length as a change.
 */
#include "blockdb/storage/codecs/data_table.h"

#include <cstring>

#include "blockdb/storage/codecs/codec.h"
#include "framework/object/error.h"

namespace {

constexpr uint64_t kMinEntryBits = 6;  ///< a var-int of one group

/// The length of an entry, coded as the change from that of the entry before.
int64_t ReadLengthChange(CCompStream& stream) {
    const bool shorter = stream.ReadBit() == 1;
    // Widened to a signed type before the sign is applied, since negating an unsigned number would
    // wrap.
    const int64_t change = stream.ReadVarUInt(5);
    return shorter ? -change : change;
}

}  // namespace

void CSimpleDataTable::ThrowNoEntry() {
    ThrowNotSupportedException();
}

void CSimpleDataTable::Clear() {
    bytes_.clear();
    ends_.clear();
    charWidth_ = 1;
}

std::span<std::byte> CSimpleDataTable::Append(uint64_t bytes) {
    const size_t start = bytes_.size();
    bytes_.resize(CheckedCount(start + bytes));
    // Lengths of 3, 0 and 2 give the ends 3, 3 and 5, so an empty entry still counts.
    ends_.push_back(static_cast<uint32_t>(bytes_.size()));
    return std::span(bytes_).subspan(start);
}

void CSimpleDataTable::Read(CCompStream& stream) {
    const uint32_t count = stream.ReadVarUInt(5);
    const bool holdsNumbers = stream.ReadBit() == 1;
    if (holdsNumbers) return ReadNumbers(stream, count);

    Clear();
    stream.ExpectItems(count, kMinEntryBits);
    const uint32_t totalBytes = stream.ReadVarUInt(5);
    int64_t bits = 0;
    for (uint32_t i = 0; i < count; ++i) {
        bits += ReadLengthChange(stream);
        // Lengths count bits here and are rounded up to bytes: 12 bits take 2 bytes. After a
        // change of -4 the next entry has 8 bits and takes 1.
        const uint64_t bytes = (static_cast<uint64_t>(bits) + 7) / 8;
        // The announced total is a limit; a smaller sum passes.
        if (bits < 0 || bytes_.size() + bytes > totalBytes) ThrowNotSupportedException();
        stream.ExpectItems(static_cast<uint64_t>(bits), 1);
        stream.ReadBytes(Append(bytes), static_cast<uint64_t>(bits));
    }
}

void CSimpleDataTable::ReadNumbers(CCompStream& stream) {
    ReadNumbers(stream, stream.ReadVarUInt(5));
}

void CSimpleDataTable::ReadNumbers(CCompStream& stream, uint32_t count) {
    Clear();
    stream.ExpectItems(count, kMinEntryBits);
    for (uint32_t i = 0; i < count; ++i) {
        const uint32_t number = stream.ReadVarUInt(5);
        // Stored in the machine's own byte order, which LoadNumber relies on when GetNumber reads
        // it back.
        std::memcpy(Append(sizeof number).data(), &number, sizeof number);
    }
}

void CSimpleDataTable::ReadCharacters(CCompStream& stream) {
    const uint32_t count = stream.ReadVarUInt(5);
    const uint32_t charWidth = stream.ReadVarUInt(5);
    const uint32_t totalChars = stream.ReadVarUInt(5);
    stream.ExpectItems(count, kMinEntryBits);
    Clear();
    // Has to follow Clear, which resets the width to 1.
    charWidth_ = charWidth;
    ends_.reserve(count);
    int64_t chars = 0;
    uint64_t charsRead = 0;
    for (uint32_t i = 0; i < count; ++i) {
        chars += ReadLengthChange(stream);
        charsRead += static_cast<uint64_t>(chars);
        if (chars < 0 || charsRead > totalChars) ThrowMemoryException();  // fewer are allowed
        stream.ExpectItems(static_cast<uint64_t>(chars), uint64_t{8} * charWidth);
        stream.ReadBytes(Append(static_cast<uint64_t>(chars) * charWidth));
    }
}

uint32_t CSimpleDataTable::GetNumber(uint32_t symbol) const {
    return LoadNumber<uint32_t>(GetValue(symbol));
}
