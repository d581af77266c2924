/*
 * Turns counted symbols into a binary prefix code and writes the tree, the coded symbols and the
 * tables beside them as bits. The order of calls matters: Count for the symbols, then Build once,
 * then WriteHead and WriteSymbol, which read the order_ and codes_ that Build fills. Build puts
 * the leaves into nodes_, has one of two joins append the inner nodes, and walks the result from
 * the root. The free functions at the end share no state with the tree and write lists of entries
 * with their sizes first.
 */
#include "blockdb/storage/writer/tree_writer.h"

#include <algorithm>
#include <bit>
#include <queue>

namespace writer {

void TreeWriter::Build(TreeShape shape) {
    // One leaf is the least a tree can have: the root is taken as the last node, and WriteHead
    // reads the greatest symbol from counts_.
    if (counts_.empty()) Count(0);
    // The map is sorted, so leaves take positions 0 to n - 1 by ascending symbol. Both joins rely
    // on leaves coming first.
    for (const auto& [symbol, count] : counts_)
        nodes_.push_back({count, symbol});
    if (shape == TreeShape::shortest)
        JoinLightest();
    else
        JoinInOrder();

    // Numbering level by level makes every child's number larger than its parent's.
    std::vector<int32_t> leaves;
    // Joins append a parent after its children, which leaves the root last. A lone leaf is its own
    // root and gets an empty code, so WriteSymbol writes no bits for it.
    std::vector<std::pair<int32_t, std::vector<bool>>> level{{static_cast<int32_t>(nodes_.size()) - 1, {}}};
    for (size_t next = 0; next < level.size(); ++next) {
        // A copy, because emplace_back below may move the elements of level.
        const auto [number, code] = level[next];
        const Node& node = nodes_[static_cast<size_t>(number)];
        if (node.left < 0) {
            leaves.push_back(number);
            codes_[node.symbol] = code;
            continue;
        }
        order_.push_back(number);
        for (const bool right : {false, true}) {
            level.emplace_back(right ? node.right : node.left, code);
            level.back().second.push_back(right);
        }
    }
    order_.insert(order_.end(), leaves.begin(), leaves.end());
}

void TreeWriter::JoinLightest() {
    // The queue hands out its greatest element, so "heavier" puts the lightest on top. Equal
    // weights go by lower position, which makes the tree reproducible. With counts 5:2, 9:1, 12:1,
    // leaves 9 and 12 join to weight 2, then leaf 5 wins the tie and goes left: codes 0, 10 and
    // 11.
    const auto isHeavier = [this](int32_t a, int32_t b) {
        const uint64_t weightA = nodes_[static_cast<size_t>(a)].weight;
        const uint64_t weightB = nodes_[static_cast<size_t>(b)].weight;
        return weightA != weightB ? weightA > weightB : a > b;
    };
    std::priority_queue<int32_t, std::vector<int32_t>, decltype(isHeavier)> open(isHeavier);
    for (size_t i = 0; i < nodes_.size(); ++i)
        open.push(static_cast<int32_t>(i));
    while (open.size() > 1) {
        const int32_t left = open.top();
        open.pop();
        const int32_t right = open.top();
        open.pop();
        const uint64_t weight =
            nodes_[static_cast<size_t>(left)].weight + nodes_[static_cast<size_t>(right)].weight;
        nodes_.push_back({weight, 0, left, right});
        open.push(static_cast<int32_t>(nodes_.size()) - 1);
    }
}

// Works from the last leaf backwards, each new node taking one leaf on the left and all later ones
// on the right. Three leaves get 0, 10 and 11; the last two share a depth. A single leaf needs no
// join.
void TreeWriter::JoinInOrder() {
    const auto leaves = static_cast<int32_t>(nodes_.size());
    int32_t rest = leaves - 1;
    for (int32_t leaf = leaves - 2; leaf >= 0; --leaf) {
        nodes_.push_back({0, 0, leaf, rest});
        rest = static_cast<int32_t>(nodes_.size()) - 1;
    }
}

void TreeWriter::WriteHead(BitWriter& bits, Generation generation) const {
    const auto leaves = static_cast<uint32_t>(counts_.size());
    // The width follows from the greatest symbol, the last key of the map: 12 needs 4 bits, and a
    // lone 0 needs none.
    const auto symbolWidth = static_cast<uint32_t>(std::bit_width(counts_.rbegin()->first));
    for (const uint32_t size : {leaves, symbolWidth}) {
        if (generation == Generation::first)
            bits.WriteU32(size);
        else
            bits.WriteVarUInt(size, 5);
    }
    // Maps a position in nodes_ to the number under which the node is written. Inner nodes come
    // first, so with n leaves the k-th written leaf has number n - 1 + k, counting from 0.
    std::vector<uint32_t> numbers(nodes_.size());
    for (size_t number = 0; number < order_.size(); ++number)
        numbers[static_cast<size_t>(order_[number])] = static_cast<uint32_t>(number);
    // The greatest number is 2 * (leaves - 1), as n leaves have n - 1 inner nodes. Three leaves
    // give numbers up to 4, hence 3 bits.
    const auto referenceWidth = static_cast<uint32_t>(std::bit_width(2 * (leaves - 1)));
    for (const int32_t position : order_) {
        const Node& node = nodes_[static_cast<size_t>(position)];
        if (node.left < 0) {
            bits.WriteBits(node.symbol, symbolWidth);
            continue;
        }
        for (const int32_t child : {node.left, node.right})
            bits.WriteBits(numbers[static_cast<size_t>(child)], referenceWidth);
    }
}

void TreeWriter::WriteSymbol(BitWriter& bits, uint32_t symbol) const {
    for (const bool bit : codes_.at(symbol))
        bits.WriteBit(bit);
}

namespace {

/// A length as the change from the one before.
void WriteLength(BitWriter& bits, size_t length, size_t& before) {
    // The sign goes first and the amount after it, so the unsigned difference never wraps. A
    // length of 12 after 20 becomes a set bit and 8. The caller keeps one `before` per table,
    // starting at 0.
    bits.WriteBit(length < before);
    bits.WriteVarUInt(length < before ? before - length : length - before, 5);
    before = length;
}

}  // namespace

void WriteNumberTable(BitWriter& bits, const std::vector<uint32_t>& entries) {
    bits.WriteVarUInt(entries.size(), 5);
    for (const uint32_t entry : entries)
        bits.WriteVarUInt(entry, 5);
}

void WriteFirstTable(BitWriter& bits, const std::vector<uint32_t>& numbers) {
    bits.WriteVarUInt(numbers.size(), 5);
    // This bit tells the two forms of the table apart: set for numbers, clear for strings.
    bits.WriteBit(true);
    for (const uint32_t number : numbers)
        bits.WriteVarUInt(number, 5);
}

void WriteFirstTable(BitWriter& bits, const std::vector<std::string>& entries) {
    // The total counts whole bytes, although the single lengths below count bits.
    size_t total = 0;
    for (const std::string& entry : entries)
        total += entry.size();
    bits.WriteVarUInt(entries.size(), 5);
    bits.WriteBit(false);
    bits.WriteVarUInt(total, 5);
    size_t before = 0;
    for (const std::string& entry : entries) {
        // Lengths count bits; leading zeros of the last byte need not be stored.
        if (entry.empty()) {
            // An empty entry has no last byte to look at, and size() - 1 would wrap.
            WriteLength(bits, 0, before);
            continue;
        }
        const uint64_t lastByte = static_cast<unsigned char>(entry.back());
        // A zero byte still takes one bit; with none, the entry would look one byte shorter. "AB"
        // ends in 0x42, which needs 7 bits, so its length is 8 + 7 = 15.
        const auto lastBits = lastByte == 0 ? 1 : static_cast<uint32_t>(std::bit_width(lastByte));
        WriteLength(bits, 8 * (entry.size() - 1) + lastBits, before);
        bits.WriteBytes(std::string_view(entry).substr(0, entry.size() - 1));
        bits.WriteBits(lastByte, lastBits);
    }
}

// The size of each entry must be a multiple of charWidth, which must not be 0: lengths count
// characters, while the bytes are written whole.
void WriteCharacterTable(BitWriter& bits, const std::vector<std::string>& entries, uint32_t charWidth) {
    size_t total = 0;
    for (const std::string& entry : entries)
        total += entry.size() / charWidth;
    bits.WriteVarUInt(entries.size(), 5);
    bits.WriteVarUInt(charWidth, 5);
    bits.WriteVarUInt(total, 5);
    size_t before = 0;
    for (const std::string& entry : entries) {
        WriteLength(bits, entry.size() / charWidth, before);
        bits.WriteBytes(entry);
    }
}

}  // namespace writer
