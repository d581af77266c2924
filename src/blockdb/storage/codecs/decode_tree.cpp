/*
 * Loads a binary tree from a stream and walks it bit by bit. Inner nodes come first in the
 * numbering and leaves after them, so comparing a number with the count of inner nodes tells the
 * two apart. ReadLeaf follows one code to its end, and FindSteps precomputes the walks for all
 * short bit patterns.
 */
#include "blockdb/storage/codecs/decode_tree.h"

#include <bit>

void CSimpleDecodeTree::Read(CCompStream& stream, Generation generation) {
    const auto readSize = [&] {
        return generation == Generation::first ? stream.ReadU32() : stream.ReadVarUInt(5);
    };
    children_.clear();
    symbols_.clear();
    const uint64_t leafCount = readSize();
    const uint32_t symbolWidth = readSize();
    if (leafCount == 0 || symbolWidth > 32) ThrowStreamOverrun();

    const uint64_t innerCount = leafCount - 1;
    // References run from 0 to twice the inner count: 3 leaves have 2 inner nodes, references 0 to
    // 4 and 3 bits each. A single leaf has no references to read.
    const auto referenceWidth = leafCount == 1 ? 1u : static_cast<uint32_t>(std::bit_width(2 * innerCount));
    if (referenceWidth > 32) ThrowStreamOverrun();
    stream.ExpectItems(innerCount, uint64_t{2} * referenceWidth);
    children_.resize(CheckedCount(innerCount, sizeof children_[0]));
    for (uint64_t node = 0; node < innerCount; ++node)
        for (uint32_t& child : children_[node]) {
            child = static_cast<uint32_t>(stream.ReadBits(referenceWidth));
            // Numbers that grow along each path rule out cycles, so ReadLeaf comes to an end.
            if (child <= node || child >= innerCount + leafCount) ThrowStreamOverrun();
        }

    stream.ExpectItems(leafCount, symbolWidth);
    symbols_.resize(CheckedCount(leafCount, sizeof symbols_[0]));
    for (uint32_t& symbol : symbols_)
        symbol = static_cast<uint32_t>(stream.ReadBits(symbolWidth));
}

uint32_t CSimpleDecodeTree::ReadLeaf(CCompStream& stream) const {
    uint32_t node = 0;
    uint64_t window = stream.Window();
    uint32_t bits = 0;
    while (!IsLeaf(node)) {
        // A code may be longer than the window, so a used-up window is consumed and fetched anew.
        if (bits == CCompStream::kWindowBits) {
            stream.Consume(bits);
            bits = 0;
            window = stream.Window();
        }
        node = children_[node][window & 1];
        window >>= 1;
        ++bits;
    }
    stream.Consume(bits);
    return ToLeaf(node);
}

void CSimpleDecodeTree::FindSteps(uint32_t bits, std::span<Step> steps) const {
    steps[0] = {};
    // Level by level: the steps known for some bits give those for one more.
    for (uint32_t known = 1; known < 1u << bits; known *= 2)
        for (uint32_t prefix = 0; prefix < known; ++prefix) {
            // Copied because the next lines overwrite it.
            const Step step = steps[prefix];
            const bool isLeaf = IsLeaf(step.node);
            steps[prefix] = isLeaf ? step : Step{children_[step.node][0], step.bits + 1};
            // The next bit is worth `known`: prefix 1 of two known values extends to 1 and 3. A
            // leaf fills both with its shorter bit count.
            steps[prefix + known] = isLeaf ? step : Step{children_[step.node][1], step.bits + 1};
        }
}
