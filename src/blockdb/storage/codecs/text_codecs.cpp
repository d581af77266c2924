/*
 * Decodes text columns in three ways: characters spelled out up to an ending one, whole values
 * looked up in a dictionary, and words spelled out of dictionary entries. Start reads the head in
 * stream order, the code tree before the table that gives its symbols their meaning, and Read then
 * follows the tree and looks the symbols up. The last value stays in the codec, because where
 * canRepeat_ is set a single bit can stand for it again.
 */
#include "blockdb/storage/codecs/text_codecs.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "blockdb/storage/codecs/codec.h"
#include "framework/object/error.h"

namespace {

constexpr size_t kUnitBytes = 4;

/// An entry whose first four bytes are zero ends a text, and so does an empty one.
bool EndsText(std::span<const std::byte> entry) {
    return std::ranges::all_of(entry.first(std::min(entry.size(), kUnitBytes)),
                               [](std::byte byte) { return byte == std::byte{0}; });
}

void Append(std::vector<std::byte>& text, std::span<const std::byte> bytes) {
    text.insert(text.end(), bytes.begin(), bytes.end());
}

/// A tree of one leaf takes no bits, so a text that has not ended yet never will.
bool NeverEnds(const SymbolReader& tree) {
    return tree.HasOneSymbol();
}

uint32_t MaxBytes(uint64_t chars, uint32_t charWidth = 1) {
    // The product is taken in 64 bits, where two 32-bit factors cannot overflow, before it is cut
    // to kMaxValueBytes.
    return static_cast<uint32_t>(std::min<uint64_t>(chars * charWidth, kMaxValueBytes));
}

// The zero behind the ones is consumed as well: 1110 takes four bits and gives 3.
uint32_t CountOnes(CCompStream& stream) {
    uint32_t ones = 0;
    while (stream.ReadBit() == 1)
        ++ones;
    return ones;
}

/// What the heads of the second generation's text codecs have in common.
struct STextRule {
    bool canRepeat;  ///< a bit before each value says whether it is the one before
    uint32_t charWidth;
    uint32_t maxChars;
};

STextRule ReadTextRule(CCompStream& stream) {
    STextRule rule{};
    rule.canRepeat = stream.ReadBit();
    rule.charWidth = stream.ReadVarUInt(5);
    rule.maxChars = stream.ReadVarUInt(5);
    if (stream.ReadBit() == 1) stream.ReadVarUInt(5);  // says nothing to a reader
    return rule;
}

}  // namespace

// Symbols

template <Generation kGeneration>
void SymbolCodec<kGeneration>::Start(CCompStream& stream) {
    bool isLiteral = false;  // the tree's symbols are the bytes of the text
    CSimpleDataTable table;
    if constexpr (kGeneration == Generation::first) {
        canRepeat_ = stream.ReadBit();
        isLiteral = stream.ReadBit();
        maxBytes_ = MaxBytes(stream.ReadVarUInt(5));
        units_.ReadTree(stream, kGeneration);
        if (!isLiteral) table.Read(stream);
    } else {
        const STextRule rule = ReadTextRule(stream);
        if (rule.charWidth == 0) ThrowNotSupportedException();
        canRepeat_ = rule.canRepeat;
        units_.ReadTree(stream, kGeneration);
        table.ReadCharacters(stream);
        maxBytes_ = MaxBytes(rule.maxChars, table.GetCharWidth());
    }
    canEnd_ = false;
    // The codes can be set only after the table has been read, as each symbol is looked up in it
    // here. A literal symbol 65 becomes the one byte 65, and a literal 0 the end of the text.
    // Symbols beyond the table are marked with kInvalidCode.
    units_.SetCodes([&](uint32_t symbol) {
        Unit unit{.rawBits = kInvalidCode};
        if (isLiteral)
            unit = {symbol & 0xFF, symbol != 0};
        else if (symbol < table.GetCount())
            unit = UnitOf(table.GetValue(symbol));
        canEnd_ |= unit.size == 0;
        return unit;
    });
    size_ = 0;
}

// Turns a table entry into what Read copies: size 0 for an ending entry, else the bytes in their
// memory order. Entries of five bytes or more do not fit the 32-bit field and get an invalid code.
template <Generation kGeneration>
auto SymbolCodec<kGeneration>::UnitOf(std::span<const std::byte> entry) -> Unit {
    if (EndsText(entry)) return {};
    if (entry.size() > kUnitBytes) return {.rawBits = kInvalidCode};
    Unit unit{.size = static_cast<uint8_t>(entry.size())};
    std::memcpy(&unit.bytes, entry.data(), entry.size());
    return unit;
}

template <Generation kGeneration>
void SymbolCodec<kGeneration>::Read(CCompStream& stream) {
    // Text and size stay as they are, so GetBytes answers the value before. Right after Start that
    // is an empty text.
    if (canRepeat_ && stream.ReadBit() == 1) return;
    if (!canEnd_) ThrowMemoryException();  // the text would outgrow any limit
    size_t size = 0;
    units_.ReadWhile(stream, 0, [&](const Unit& unit, uint64_t) {
        // The size never exceeds maxBytes_, so this subtraction cannot wrap.
        if (unit.size > maxBytes_ - size) ThrowMemoryException();
        // Four bytes are copied whatever the size of the unit, and the position then moves on by
        // the real size, so four must fit behind the text. At size 61 of 64 only 3 are left, and
        // the buffer grows to 186.
        if (text_.size() - size < kUnitBytes) text_.resize(CheckedCount(uint64_t{2} * size + 64));
        std::memcpy(text_.data() + size, &unit.bytes, kUnitBytes);
        size += unit.size;
        return unit.size > 0;
    });
    size_ = size;
}

// Words

template <Generation kGeneration>
void WordCodec<kGeneration>::Start(CCompStream& stream) {
    // The old view is dropped before the dictionary is read anew. A repeat bit on the first record
    // then gives an empty value.
    word_ = {};
    if constexpr (kGeneration == Generation::first) {
        canRepeat_ = stream.ReadBit();
        stream.ReadVarUInt(5);  // the longest word, which the dictionary tells itself
        tree_.Start(stream, kGeneration);
        words_.Read(stream);
    } else {
        const STextRule rule = ReadTextRule(stream);
        canRepeat_ = rule.canRepeat;
        tree_.Start(stream, kGeneration);
        words_.ReadCharacters(stream);
    }
}

// Frequent words

template <Generation kGeneration>
void FrequentWordCodec<kGeneration>::ReadRule(CCompStream& stream) {
    separator_ = {std::byte{' '}};
    charWidth_ = 1;
    if constexpr (kGeneration == Generation::first) {
        maxBytes_ = MaxBytes(stream.ReadVarUInt(5));
        stream.ReadVarUInt(5);
        hasWords_ = stream.ReadBit();
    } else {
        const STextRule rule = ReadTextRule(stream);
        canRepeat_ = rule.canRepeat;
        charWidth_ = rule.charWidth;
        maxBytes_ = MaxBytes(rule.maxChars, charWidth_);
        hasWords_ = stream.ReadBit();
        const uint32_t separator = hasWords_ ? stream.ReadVarUInt(5) : 0;
        // The separator is the first charWidth_ bytes of this number in memory, so the width may
        // not exceed 4. On a little-endian machine 0x20 with a width of 2 gives 20 00.
        std::memcpy(separator_.data(), &separator, sizeof separator);
        if (charWidth_ > separator_.size()) ThrowNotSupportedException();
    }
}

template <Generation kGeneration>
void FrequentWordCodec<kGeneration>::Start(CCompStream& stream) {
    ReadRule(stream);
    tree_.Start(stream, kGeneration);
    ReadDictionary(stream);
    text_.clear();
}

// Entries of several characters are spelled by the tree out of entries read before them. Their lengths only
// grow.
template <Generation kGeneration>
void FrequentWordCodec<kGeneration>::ReadDictionary(CCompStream& stream) {
    constexpr bool isFirst = kGeneration == Generation::first;
    const uint32_t count = stream.ReadVarUInt(5);
    const uint32_t width = isFirst ? 1 : stream.ReadVarUInt(5);
    // The first generation states no total, and the largest number keeps the check on bytesRead
    // from ever failing.
    const uint64_t totalBytes = isFirst ? std::numeric_limits<uint64_t>::max()
                                        : width * CheckedCount(stream.ReadVarUInt(5), std::max(width, 1u));
    if (width != charWidth_) ThrowStreamOverrun();

    entries_.Clear();
    stream.ExpectItems(count, 1);
    std::vector<std::byte> entry;
    uint64_t chars = 0;
    uint64_t bytesRead = 0;
    for (uint32_t i = 0; i < count; ++i) {
        const bool isLiteral = isFirst ? stream.ReadBit() == 0 : false;
        // The length carries over from entry to entry, and the ones are added to it. In the second
        // generation 0, 10, 0, 10 announce entries of 0, 1, 1 and 2 characters; those of one
        // character are followed by their bytes.
        if (!isLiteral) chars += CountOnes(stream);
        entry.clear();
        if (isLiteral || (!isFirst && chars == 1)) {
            entry.resize(width);
            stream.ReadBytes(entry);
        } else {
            if (chars > 0 && NeverEnds(tree_)) ThrowNotSupportedException();
            stream.ExpectItems(chars, 1);
            for (uint64_t c = 0; c < chars; ++c) {
                const std::span<const std::byte> character = entries_.GetValue(tree_.Read(stream));
                if (character.size() < width) ThrowNotSupportedException();
                // Only the first character of the entry counts, even if it has several.
                Append(entry, character.first(width));
            }
        }
        bytesRead += entry.size();
        if (bytesRead > totalBytes) ThrowNotSupportedException();
        std::ranges::copy(entry, entries_.Append(entry.size()).begin());
    }
}

template <Generation kGeneration>
std::span<const std::byte> FrequentWordCodec<kGeneration>::ReadWord(CCompStream& stream) {
    const size_t start = text_.size();
    for (;;) {
        const std::span<const std::byte> entry = entries_.GetValue(tree_.Read(stream));
        // Testing for the end first accepts a tree whose only symbol is an ending one, which gives
        // an empty word. With another lone symbol the loop would not stop, hence the check below.
        // The limit there covers this word alone; Read checks the whole value.
        if (EndsText(entry)) return entry;
        if (entry.size() > maxBytes_ - (text_.size() - start) || NeverEnds(tree_)) ThrowPlainException();
        Append(text_, entry);
    }
}

template <Generation kGeneration>
void FrequentWordCodec<kGeneration>::Read(CCompStream& stream) {
    if (canRepeat_ && stream.ReadBit() == 1) return;
    text_.clear();
    if (!hasWords_) {
        const std::span<const std::byte> end = ReadWord(stream);
        if (text_.empty()) Append(text_, end);  // a value that is only an ending entry is that entry
        return;
    }
    // An empty word ends the value, and the separator put before it is cut off again. The words
    // "ab", "cd" and an empty one build "ab cd " of 6 bytes, which is then cut back to 5.
    for (;;) {
        const size_t length = text_.size();
        const size_t separatorBytes = length > 0 ? charWidth_ : 0;
        Append(text_, std::span(separator_).first(separatorBytes));
        const size_t start = text_.size();
        ReadWord(stream);
        // In the first generation a word that begins with a zero byte also ends the value, even if
        // its next bytes are not zero, as in 00 41. The whole word is dropped.
        const bool isZero =
            kGeneration == Generation::first && text_.size() > start && text_[start] == std::byte{0};
        if (text_.size() == start || isZero) {
            text_.resize(length);
            return;
        }
        // The last separator comes on top of the greatest length.
        if (text_.size() - separatorBytes > maxBytes_) ThrowPlainException();
    }
}

// The members are defined in this file, so other files can link only to the generations
// instantiated here.
template class SymbolCodec<Generation::first>;
template class SymbolCodec<Generation::second>;
template class WordCodec<Generation::first>;
template class WordCodec<Generation::second>;
template class FrequentWordCodec<Generation::first>;
template class FrequentWordCodec<Generation::second>;
