#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "blockdb/storage/writer/bit_writer.h"

namespace writer {

enum class TreeShape {
    shortest,  ///< short codes for frequent symbols
    comb,      ///< every symbol one bit deeper than the one before
};

/// The tree through which a column's symbols are coded.
class TreeWriter {
public:
    void Count(uint32_t symbol) { ++counts_[symbol]; }
    /// When all symbols are counted. Without any, the tree has one leaf.
    void Build(TreeShape shape);

    void WriteHead(BitWriter& bits, Generation generation) const;
    void WriteSymbol(BitWriter& bits, uint32_t symbol) const;

private:
    struct Node {
        uint64_t weight = 0;
        uint32_t symbol = 0;
        int32_t left = -1;  ///< none: a leaf
        int32_t right = -1;
    };
    void JoinLightest();
    void JoinInOrder();

    std::map<uint32_t, uint64_t> counts_;
    std::vector<Node> nodes_;
    std::vector<int32_t> order_;  ///< inner nodes level by level, then the leaves in the same way
    std::map<uint32_t, std::vector<bool>> codes_;
};

// The tables that symbols may point into.
void WriteNumberTable(BitWriter& bits, const std::vector<uint32_t>& entries);
/// Numbers, or byte strings as long as their last byte needs; in a form only the first generation has.
void WriteFirstTable(BitWriter& bits, const std::vector<uint32_t>& numbers);
void WriteFirstTable(BitWriter& bits, const std::vector<std::string>& entries);
/// Texts of whole characters.
void WriteCharacterTable(BitWriter& bits, const std::vector<std::string>& entries, uint32_t charWidth);

}  // namespace writer
