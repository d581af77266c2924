#include "blockdb/storage/codecs/data_table.h"

#include <algorithm>
#include <cstring>

#include "framework/object/error.h"

namespace {

constexpr uint64_t kLeastEntryBits = 6;  ///< a var-int of one group

}  // namespace

void CSimpleDataTable::ThrowNoEntry() {
    ThrowNotSupportedException();
}

int64_t ReadLengthChange(CCompStream& stream) {
    const bool shorter = stream.ReadBit() == 1;
    const int64_t change = stream.ReadVarUInt(5);
    return shorter ? -change : change;
}

void CSimpleDataTable::Clear() {
    bytes_.clear();
    ends_.clear();
    charWidth_ = 1;
    maxEntryBytes_ = 0;
}

void CSimpleDataTable::Append(std::span<const std::byte> entry) {
    AllocationSize(uint64_t{bytes_.size()} + entry.size());
    bytes_.insert(bytes_.end(), entry.begin(), entry.end());
    ends_.push_back(static_cast<uint32_t>(bytes_.size()));
    maxEntryBytes_ = std::max(maxEntryBytes_, static_cast<uint32_t>(entry.size()));
}

void CSimpleDataTable::Read(CCompStream& stream) {
    const uint32_t count = stream.ReadVarUInt(5);
    const bool holdsNumbers = stream.ReadBit() == 1;
    Clear();
    stream.ExpectItems(count, kLeastEntryBits);
    if (holdsNumbers) {
        for (uint32_t i = 0; i < count; ++i) {
            const uint32_t number = stream.ReadVarUInt(5);
            Append(std::as_bytes(std::span(&number, 1)));
        }
        return;
    }

    const uint32_t totalBytes = stream.ReadVarUInt(5);
    std::vector<std::byte> entry;
    int64_t bits = 0;
    for (uint32_t i = 0; i < count; ++i) {
        bits += ReadLengthChange(stream);
        if (bits < 0 || bytes_.size() + static_cast<uint64_t>(bits + 7) / 8 > totalBytes)
            ThrowNotSupportedException();
        stream.ExpectItems(static_cast<uint64_t>(bits), 1);
        entry.resize(static_cast<size_t>(bits + 7) / 8);
        stream.ReadBytes(entry, static_cast<uint64_t>(bits));
        Append(entry);
    }
}

void CSimpleDataTable::ReadNumbers(CCompStream& stream) {
    const uint32_t count = stream.ReadVarUInt(5);
    Clear();
    stream.ExpectItems(count, kLeastEntryBits);
    for (uint32_t i = 0; i < count; ++i) {
        const uint32_t number = stream.ReadVarUInt(5);
        Append(std::as_bytes(std::span(&number, 1)));
    }
}

void CSimpleDataTable::ReadCharacters(CCompStream& stream) {
    const uint32_t count = stream.ReadVarUInt(5);
    const uint32_t charWidth = stream.ReadVarUInt(5);
    const uint32_t totalChars = stream.ReadVarUInt(5);
    Clear();
    charWidth_ = charWidth;
    stream.ExpectItems(count, kLeastEntryBits);
    std::vector<std::byte> entry;
    int64_t chars = 0;
    uint64_t charsRead = 0;
    for (uint32_t i = 0; i < count; ++i) {
        chars += ReadLengthChange(stream);
        if (chars < 0 || charsRead + static_cast<uint64_t>(chars) > totalChars) ThrowMemoryException();
        charsRead += static_cast<uint64_t>(chars);
        stream.ExpectItems(static_cast<uint64_t>(chars), uint64_t{8} * charWidth);
        entry.resize(AllocationSize(static_cast<uint64_t>(chars), std::max(charWidth, 1u)));
        if (charWidth == 0) entry.clear();
        stream.ReadBytes(entry);
        Append(entry);
    }
}

uint32_t CSimpleDataTable::GetNumber(uint32_t symbol) const {
    const std::span<const std::byte> entry = GetValue(symbol);
    uint32_t number = 0;
    std::memcpy(&number, entry.data(), std::min(entry.size(), sizeof number));
    return number;
}
