#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "blockdb/storage/codecs/data_table.h"
#include "blockdb/storage/codecs/decode_tree.h"

/// Free text, spelled unit by unit up to a zero unit.
template <Generation kGeneration>
class SymbolCodec {
public:
    void Start(CCompStream& stream);
    void Read(CCompStream& stream);
    std::span<const std::byte> GetBytes() const { return std::span(text_).first(size_); }

private:
    /// A character of up to 4 bytes, none at the end of a text.
    struct Unit {
        uint32_t bytes = 0;
        uint8_t size = 0;
        uint8_t rawBits = 0;
        uint8_t codeBits = 0;
        uint8_t allBits = 0;
    };
    static Unit UnitOf(std::span<const std::byte> entry);

    bool canRepeat_ = false;
    bool canEnd_ = true;  ///< a character ends the text
    uint32_t maxBytes_ = 0;
    CodeReader<Unit> units_;
    std::vector<std::byte> text_;  ///< the last value, with room behind it
    size_t size_ = 0;
};

/// Whole values out of a dictionary.
template <Generation kGeneration>
class WordCodec {
public:
    using Value = std::span<const std::byte>;

    void Start(CCompStream& stream);
    void Read(CCompStream& stream) {
        if (!canRepeat_ || stream.ReadBit() == 0) word_ = words_.GetValue(tree_.Read(stream));
    }
    /// Hands the next values to `take`.
    template <class Take>
    void ReadMany(CCompStream& stream, size_t count, Take take) {
        if (canRepeat_) {
            for (; count > 0; --count) {
                Read(stream);
                take(word_);
            }
            return;
        }
        tree_.ReadMany(stream, count, [&](uint32_t symbol) { take(word_ = words_.GetValue(symbol)); });
    }
    std::span<const std::byte> GetBytes() const { return word_; }

private:
    bool canRepeat_ = false;
    SymbolReader tree_;
    CSimpleDataTable words_;
    std::span<const std::byte> word_;  ///< the last value
};

/// Texts of recurring words. A dictionary entry is a character or several; a word is a run of entries up to
/// an empty one, and a value is one word or several with a separator between them.
template <Generation kGeneration>
class FrequentWordCodec {
public:
    void Start(CCompStream& stream);
    void Read(CCompStream& stream);
    std::span<const std::byte> GetBytes() const { return text_; }

private:
    void ReadRule(CCompStream& stream);
    void ReadDictionary(CCompStream& stream);
    /// Appends a run of entries to `text_`. Answers its end, an entry of zeros.
    std::span<const std::byte> ReadWord(CCompStream& stream);

    bool canRepeat_ = false;
    bool hasWords_ = true;
    uint32_t charWidth_ = 1;
    uint32_t maxBytes_ = 0;
    std::array<std::byte, 4> separator_{};
    SymbolReader tree_;
    CSimpleDataTable entries_;
    std::vector<std::byte> text_;  ///< the last value
};
