#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"

/// The entries that the symbols of a decode tree stand for: byte strings, or numbers as their four bytes.
class CSimpleDataTable {
public:
    /// Reads a table of the first generation, which says whether it holds numbers or byte strings.
    void Read(CCompStream& stream);
    /// Reads a table of numbers.
    void ReadNumbers(CCompStream& stream);
    /// Reads a table of the second generation's text codecs.
    void ReadCharacters(CCompStream& stream);

    void Clear();
    /// Answers the room for an entry's bytes, to be filled before the next call.
    std::span<std::byte> Append(uint64_t bytes);

    uint32_t GetCount() const { return static_cast<uint32_t>(ends_.size()); }
    /// Bytes of a character, where the table holds characters.
    uint32_t GetCharWidth() const { return charWidth_; }

    /// CNotSupportedException for a symbol that stands for no entry.
    std::span<const std::byte> GetValue(uint32_t symbol) const {
        if (symbol >= ends_.size()) [[unlikely]]
            ThrowNoEntry();
        const uint32_t start = symbol == 0 ? 0 : ends_[symbol - 1];
        return {bytes_.data() + start, ends_[symbol] - start};
    }
    /// An entry's bytes as a number, at most the first four.
    uint32_t GetNumber(uint32_t symbol) const;

private:
    void ReadNumbers(CCompStream& stream, uint32_t count);
    [[noreturn]] static void ThrowNoEntry();

    std::vector<std::byte> bytes_;
    std::vector<uint32_t> ends_;
    uint32_t charWidth_ = 1;
};
