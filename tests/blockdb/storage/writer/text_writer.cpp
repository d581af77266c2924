/*
 * Encodes columns of texts in three ways: character by character, as whole entries of a
 * dictionary, or as words that the dictionary itself spells out. Each constructor sees all values,
 * builds its table of entries and counts symbols to build the tree; WriteHead then stores the tree
 * and the table, and WriteNext writes one value per call, moving `next_` on. What is counted has
 * to cover what is written later, since symbols are written by means of that tree. A symbol is a
 * position in the table, so the table must not change once counting has begun.
 */
#include "blockdb/storage/writer/text_writer.h"

#include <algorithm>
#include <set>

namespace writer {

namespace {

uint32_t PositionIn(const std::vector<std::string>& entries, const std::string& entry) {
    // An entry that is not found gives the number of entries, which is no valid position.
    return static_cast<uint32_t>(std::ranges::find(entries, entry) - entries.begin());
}

}  // namespace

TextWriter::TextWriter(std::vector<std::string> values, TextRule rule)
    : rule_(rule), values_(std::move(values)) {
    for (const std::string& value : values_)
        maxBytes_ = std::max(maxBytes_, static_cast<uint32_t>(value.size()));
}

bool TextWriter::Repeats(size_t value) const {
    // The value before the first counts as empty, so an empty first value is a repeat: "", "a",
    // "a" gives yes, no, yes. Without the rule nothing repeats.
    return rule_.repeats && values_[value] == (value == 0 ? std::string() : values_[value - 1]);
}

void TextWriter::WriteCommonRule(BitWriter& bits) const {
    bits.WriteBit(rule_.repeats);
    bits.WriteVarUInt(rule_.charWidth, 5);
    bits.WriteVarUInt(maxBytes_ / rule_.charWidth, 5);
    bits.WriteBit(true);  // a number that readers skip
    bits.WriteVarUInt(1000, 5);
}

// Symbols

SymbolWriter::SymbolWriter(std::vector<std::string> values, TextRule rule, bool isLiteral)
    : TextWriter(std::move(values), rule), isLiteral_(isLiteral) {
    // The character 0 ends each text. It is put in even if there are no values, and as the set is
    // sorted it gets position 0.
    std::set<std::string> units{std::string(rule.charWidth, '\0')};
    for (const std::string& value : values_)
        for (size_t i = 0; i < value.size(); i += rule.charWidth)
            units.insert(value.substr(i, rule.charWidth));
    units_.assign(units.begin(), units.end());
    // Repeated values are left out because WriteNext writes no symbols for them. The units have to
    // be in place by now, as Spell looks up positions in them.
    for (size_t i = 0; i < values_.size(); ++i)
        if (!Repeats(i))
            for (const uint32_t symbol : Spell(values_[i]))
                tree_.Count(symbol);
    tree_.Build(rule.tree);
}

std::vector<uint32_t> SymbolWriter::Spell(const std::string& value) {
    std::vector<uint32_t> symbols;
    // The end is spelled like any other character: with the units 0, "a", "b", the text "ab"
    // becomes 1, 2, 0. Literal symbols go through unsigned char so that bytes above 127 do not
    // turn into huge numbers.
    const std::string ended = value + std::string(rule_.charWidth, '\0');
    for (size_t i = 0; i < ended.size(); i += rule_.charWidth)
        symbols.push_back(isLiteral_ ? static_cast<unsigned char>(ended[i])
                                     : PositionIn(units_, ended.substr(i, rule_.charWidth)));
    return symbols;
}

void SymbolWriter::WriteHead(BitWriter& bits) {
    if (rule_.generation == Generation::first) {
        bits.WriteBit(rule_.repeats);
        bits.WriteBit(isLiteral_);
        bits.WriteVarUInt(maxBytes_, 5);
    } else {
        WriteCommonRule(bits);
    }
    tree_.WriteHead(bits, rule_.generation);
    if (rule_.generation == Generation::second) return WriteCharacterTable(bits, units_, rule_.charWidth);
    // Literal symbols are the bytes themselves, so they need no table to translate them.
    if (!isLiteral_) WriteFirstTable(bits, units_);
}

void SymbolWriter::WriteNext(BitWriter& bits) {
    const size_t value = next_++;
    // The bit exists only under the rule, and a repeated value consists of nothing else. Values
    // are taken in order, one for each call.
    if (rule_.repeats) bits.WriteBit(Repeats(value));
    if (Repeats(value)) return;
    for (const uint32_t symbol : Spell(values_.at(value)))
        tree_.WriteSymbol(bits, symbol);
}

// Words

WordWriter::WordWriter(std::vector<std::string> values, TextRule rule) : TextWriter(std::move(values), rule) {
    words_ = values_;
    // Sorting makes equal words adjacent, which `unique` needs, and permits the binary search in
    // SymbolOf. The values "b", "a", "b" leave "a" and "b", with the symbols 0 and 1.
    std::ranges::sort(words_);
    words_.erase(std::unique(words_.begin(), words_.end()), words_.end());
    for (size_t i = 0; i < values_.size(); ++i)
        if (!Repeats(i)) tree_.Count(SymbolOf(values_[i]));
    tree_.Build(rule.tree);
}

uint32_t WordWriter::SymbolOf(const std::string& word) const {
    // Finds the first word not less than the one asked for, which is its position only because
    // every value is in the list.
    return static_cast<uint32_t>(std::ranges::lower_bound(words_, word) - words_.begin());
}

void WordWriter::WriteHead(BitWriter& bits) {
    if (rule_.generation == Generation::first) {
        bits.WriteBit(rule_.repeats);
        bits.WriteVarUInt(maxBytes_, 5);
        tree_.WriteHead(bits, rule_.generation);
        WriteFirstTable(bits, words_);
    } else {
        WriteCommonRule(bits);
        tree_.WriteHead(bits, rule_.generation);
        WriteCharacterTable(bits, words_, rule_.charWidth);
    }
}

void WordWriter::WriteNext(BitWriter& bits) {
    const size_t value = next_++;
    if (rule_.repeats) bits.WriteBit(Repeats(value));
    if (!Repeats(value)) tree_.WriteSymbol(bits, SymbolOf(values_.at(value)));
}

// Frequent words

FrequentWordWriter::FrequentWordWriter(std::vector<std::string> values, TextRule rule, char separator)
    : TextWriter(std::move(values), rule), separator_(separator) {
    std::set<std::string> characters;
    std::set<std::string> words;
    for (const std::string& value : values_)
        for (const std::string& word : WordsOf(value)) {
            for (size_t i = 0; i < word.size(); i += rule.charWidth)
                characters.insert(word.substr(i, rule.charWidth));
            // Words of one character are already entries as characters; a second entry would never
            // be found, as the search takes the first match.
            if (word.size() > rule.charWidth) words.insert(word);
        }
    entries_.emplace_back(rule.charWidth, '\0');
    entries_.insert(entries_.end(), characters.begin(), characters.end());
    const auto firstWord = static_cast<ptrdiff_t>(entries_.size());
    entries_.insert(entries_.end(), words.begin(), words.end());
    // Ascending lengths let WriteHead store just the growth from one entry to the next. Words of
    // equal length keep their alphabetical order. From "ab c" come the entries 0, "a", "b", "c",
    // "ab", so "ab" has symbol 4.
    std::stable_sort(entries_.begin() + firstWord, entries_.end(),
                     [](const std::string& a, const std::string& b) { return a.size() < b.size(); });

    // Makes sure that the ending symbol is in the tree even if no value has a word.
    tree_.Count(0);
    // The dictionary spells its longer words with the same tree as the values, so their characters
    // are counted too, once for each entry.
    for (const std::string& word : words)
        for (const uint32_t symbol : Spell(word))
            tree_.Count(symbol);
    for (const std::string& value : values_)
        for (const std::string& word : WordsOf(value)) {
            tree_.Count(SymbolOf(word));
            tree_.Count(0);
        }
    tree_.Build(rule.tree);
}

std::vector<std::string> FrequentWordWriter::WordsOf(const std::string& value) const {
    // An empty text has no words, rather than one empty word; WriteNext relies on this and writes
    // just the end.
    if (value.empty()) return {};
    if (separator_ == '\0') return {value};
    std::vector<std::string> words{std::string()};
    for (size_t i = 0; i < value.size(); i += rule_.charWidth) {
        if (value[i] == separator_)
            words.emplace_back();
        else
            words.back() += value.substr(i, rule_.charWidth);
    }
    return words;
}

uint32_t FrequentWordWriter::SymbolOf(const std::string& entry) const {
    return PositionIn(entries_, entry);
}

std::vector<uint32_t> FrequentWordWriter::Spell(const std::string& entry) const {
    std::vector<uint32_t> symbols;
    // Adds no end, unlike the spelling in SymbolWriter, because the head stores the length of each
    // entry.
    for (size_t i = 0; i < entry.size(); i += rule_.charWidth)
        symbols.push_back(SymbolOf(entry.substr(i, rule_.charWidth)));
    return symbols;
}

void FrequentWordWriter::WriteHead(BitWriter& bits) {
    const bool isFirst = rule_.generation == Generation::first;
    if (isFirst) {
        bits.WriteVarUInt(maxBytes_, 5);
        bits.WriteVarUInt(1000, 5);  // a number that readers skip
    } else {
        WriteCommonRule(bits);
    }
    bits.WriteBit(separator_ != '\0');
    if (!isFirst && separator_ != '\0') bits.WriteVarUInt(static_cast<unsigned char>(separator_), 5);
    tree_.WriteHead(bits, rule_.generation);

    size_t totalBytes = 0;
    for (const std::string& entry : entries_)
        totalBytes += entry.size();
    bits.WriteVarUInt(entries_.size(), 5);
    if (!isFirst) {
        bits.WriteVarUInt(rule_.charWidth, 5);
        bits.WriteVarUInt(totalBytes / rule_.charWidth, 5);
    }
    // `before` is kept across entries, so each length is a run of ones for its growth, closed by a
    // zero. In the second generation the lengths 1, 1, 2, 4 become 10, 0, 10, 110. The first
    // generation marks longer entries with a bit and gives lengths only to those, the first of
    // them counted from 0.
    size_t before = 0;
    for (const std::string& entry : entries_) {
        const size_t length = entry.size() / rule_.charWidth;
        if (isFirst) bits.WriteBit(length > 1);
        if (!isFirst || length > 1) {
            for (; before < length; ++before)
                bits.WriteBit(true);
            bits.WriteBit(false);
        }
        // Single characters are stored as bytes, since spelling one would yield only its own
        // symbol. They precede the longer words that refer to them.
        if (length == 1) {
            bits.WriteBytes(entry);
            continue;
        }
        for (const uint32_t symbol : Spell(entry))
            tree_.WriteSymbol(bits, symbol);
    }
}

void FrequentWordWriter::WriteNext(BitWriter& bits) {
    const size_t value = next_++;
    if (rule_.repeats) bits.WriteBit(Repeats(value));
    if (Repeats(value)) return;
    for (const std::string& word : WordsOf(values_.at(value))) {
        tree_.WriteSymbol(bits, SymbolOf(word));
        tree_.WriteSymbol(bits, 0);
    }
    // With a separator, a second 0 ends the text after its last word: "ab c" with the entries
    // above is 4, 0, 3, 0, 0. Without one, the 0 behind the only word is enough, and just an empty
    // text still needs its own.
    if (separator_ != '\0' || values_[value].empty()) tree_.WriteSymbol(bits, 0);
}

}  // namespace writer
