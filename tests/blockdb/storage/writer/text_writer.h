#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "blockdb/storage/writer/tree_writer.h"

namespace writer {

struct TextRule {
    Generation generation = Generation::second;
    bool repeats = false;    ///< a bit says that a value is the one before; frequent words: second generation
    uint32_t charWidth = 1;  ///< bytes; 1 in the first generation
    TreeShape tree = TreeShape::shortest;
};

/// What the text columns have in common: which values repeat the one before, and the longest.
class TextWriter : public ColumnWriter {
protected:
    TextWriter(std::vector<std::string> values, TextRule rule);

    bool Repeats(size_t value) const;
    /// Repeat flag, character width and length limit of the second generation.
    void WriteCommonRule(BitWriter& bits) const;

    TextRule rule_;
    std::vector<std::string> values_;
    uint32_t maxBytes_ = 0;
    size_t next_ = 0;
};

/// Texts spelled out character by character. No character may be 0.
class SymbolWriter final : public TextWriter {
public:
    /// `isLiteral`: the tree's symbols are the bytes themselves, in the first generation.
    explicit SymbolWriter(std::vector<std::string> values, TextRule rule = {}, bool isLiteral = false);

    void WriteHead(BitWriter& bits) override;
    void WriteNext(BitWriter& bits) override;

private:
    std::vector<uint32_t> Spell(const std::string& value);

    bool isLiteral_;
    std::vector<std::string> units_;
    TreeWriter tree_;
};

/// Whole texts out of a dictionary.
class WordWriter final : public TextWriter {
public:
    explicit WordWriter(std::vector<std::string> values, TextRule rule = {});

    void WriteHead(BitWriter& bits) override;
    void WriteNext(BitWriter& bits) override;

private:
    uint32_t SymbolOf(const std::string& word) const;

    std::vector<std::string> words_;
    TreeWriter tree_;
};

/// Texts of one or several words, whose dictionary spells each word that occurs.
class FrequentWordWriter final : public TextWriter {
public:
    /// `separator` 0: each text is one word. Spaces are the only ones in the first generation.
    explicit FrequentWordWriter(std::vector<std::string> values, TextRule rule = {}, char separator = ' ');

    void WriteHead(BitWriter& bits) override;
    void WriteNext(BitWriter& bits) override;

private:
    std::vector<std::string> WordsOf(const std::string& value) const;
    uint32_t SymbolOf(const std::string& entry) const;
    /// Answers the symbols of an entry's characters.
    std::vector<uint32_t> Spell(const std::string& entry) const;

    char separator_;
    std::vector<std::string> entries_;  ///< the ending one first, then characters, then words by their length
    TreeWriter tree_;
};

}  // namespace writer
