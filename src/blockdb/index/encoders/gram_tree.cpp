/*
 * Builds the pattern tree: AddString walks it from the root and lets AddChild append what is
 * missing, and nodes refer to each other by index, since growing the vector may move them.
 */
#include "blockdb/index/encoders/gram_tree.h"

uint32_t CGramTree::AddChild(uint32_t node, char16_t character) {
    constexpr uint32_t kPlaces = 256;
    if (nodes_[node].branches == 0) {
        const auto places = static_cast<uint32_t>(nodes_.size());
        nodes_[node].branches = places;
        nodes_.resize(places + kPlaces);
        // An empty place holds a character that nobody looks for there.
        for (uint32_t place = 0; place < kPlaces; ++place)
            nodes_[places + place].character = static_cast<char16_t>(~place);
    }
    const uint32_t place = nodes_[node].branches + (character & 0xFF);
    // An unused place p holds ~p, whose low byte differs from p, while a used one agrees in it.
    // U+0041 takes place 0x41 itself; U+0141 then comes to the same place and is chained behind
    // it.
    const bool isEmpty = (nodes_[place].character ^ character) & 0xFF;
    if (isEmpty) {
        nodes_[place].character = character;
        return place;
    }
    const auto child = static_cast<uint32_t>(nodes_.size());
    // The newcomer goes in right behind the place, so the rest of the chain stays linked.
    nodes_.push_back({.character = character, .next = nodes_[place].next});
    nodes_[place].next = child;
    return child;
}

bool CGramTree::AddString(std::u16string_view pattern, uint32_t value) {
    uint32_t node = 0;
    for (size_t at = 0; at < pattern.size(); at += CharUnits(pattern, at)) {
        const Node* child = FindChild(nodes_[node], pattern[at]);
        node = child ? static_cast<uint32_t>(child - nodes_.data()) : AddChild(node, pattern[at]);
    }
    if (node != 0 && nodes_[node].isEnd) return false;
    nodes_[node].isEnd = true;
    nodes_[node].value = value;
    return true;
}
