#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "framework/text/utf16.h"

/// Patterns with a value each, in a tree that finds the longest one at the front of a text in one walk. The
/// empty pattern stands for any one character with which no other begins.
class CGramTree {
public:
    struct Match {
        size_t units = 0;  ///< 0 when no pattern fits
        uint32_t value = 0;
    };

    /// False for a pattern that the tree has. Only the empty one may come again, and then replaces the other.
    bool AddString(std::u16string_view pattern, uint32_t value);
    Match MatchLongest(std::u16string_view text) const;

private:
    /// A character of patterns, after the characters before it. Beyond U+FFFF only its first unit counts.
    struct Node {
        char16_t character = 0;
        bool isEnd = false;  ///< a pattern ends here and has this value
        uint32_t value = 0;
        uint32_t branches = 0;  ///< the first of 256 places for the next characters, by their low bytes
        uint32_t next = 0;      ///< another character with the same place
    };

    const Node* FindChild(const Node& node, char16_t character) const {
        if (node.branches == 0) return nullptr;
        const Node* child = &nodes_[node.branches + (character & 0xFF)];
        while (child->character != character) {
            if (child->next == 0) return nullptr;
            child = &nodes_[child->next];
        }
        return child;
    }

    uint32_t AddChild(uint32_t node, char16_t character);

    std::vector<Node> nodes_{1};  ///< the first one stands before all patterns
};

inline CGramTree::Match CGramTree::MatchLongest(std::u16string_view text) const {
    Match longest;
    const Node* node = nodes_.data();
    for (size_t at = 0; at < text.size() && (node = FindChild(*node, text[at]));) {
        at += CharUnits(text, at);
        if (node->isEnd) longest = {at, node->value};
    }
    const Node& any = nodes_.front();
    if (longest.units == 0 && any.isEnd && !text.empty()) longest = {CharUnits(text, 0), any.value};
    return longest;
}
