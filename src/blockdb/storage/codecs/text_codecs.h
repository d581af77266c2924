#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "blockdb/storage/codecs/data_table.h"
#include "blockdb/storage/codecs/decode_tree.h"

// A codec reads its head with Start, then value after value with Read; GetBytes answers the value read last.

/// What the heads of the text codecs have in common.
struct STextRule {
    bool canRepeat = false;  ///< a bit before each value says whether it is the one before
    uint32_t charWidth = 1;
    uint32_t maxChars = 0;

    /// The second generation's form. Its optional number says nothing to a reader.
    void Read2(CCompStream& stream);
    uint64_t GetMaxBytes() const { return uint64_t{charWidth} * maxChars; }
};

/// Free text, spelled unit by unit up to a zero unit.
template <Generation kGeneration>
class SymbolCodec {
public:
    void Start(CCompStream& stream);
    void Read(CCompStream& stream);
    std::span<const std::byte> GetBytes() const { return text_; }

private:
    bool canRepeat_ = false;
    bool isLiteral_ = false;  ///< the tree's symbols are the bytes of the text
    uint32_t maxBytes_ = 0;
    CSimpleDecodeTree tree_;
    CSimpleDataTable units_;
    std::vector<std::byte> text_;  ///< the last value
};

/// Whole values out of a dictionary.
template <Generation kGeneration>
class WordCodec {
public:
    void Start(CCompStream& stream);
    void Read(CCompStream& stream) {
        if (!canRepeat_ || stream.ReadBit() == 0) word_ = words_.GetValue(tree_.ReadSymbol(stream));
    }
    std::span<const std::byte> GetBytes() const { return word_; }

private:
    bool canRepeat_ = false;
    CSimpleDecodeTree tree_;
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
    CSimpleDecodeTree tree_;
    CSimpleDataTable entries_;
    std::vector<std::byte> text_;  ///< the last value
};
