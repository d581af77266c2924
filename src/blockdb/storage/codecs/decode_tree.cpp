#include "blockdb/storage/codecs/decode_tree.h"

#include <bit>

#include "framework/object/error.h"

void CSimpleDecodeTree::Read(CCompStream& stream, Generation generation) {
    const auto readSize = [&] {
        return generation == Generation::first ? stream.ReadU32() : stream.ReadVarUInt(5);
    };
    const uint64_t leafCount = readSize();
    const uint32_t symbolWidth = readSize();
    if (leafCount == 0 || symbolWidth > 32) ThrowStreamOverrun();

    const uint64_t innerCount = leafCount - 1;
    const auto referenceWidth = leafCount == 1 ? 1u : static_cast<uint32_t>(std::bit_width(2 * innerCount));
    if (referenceWidth > 32) ThrowStreamOverrun();
    stream.ExpectItems(innerCount, 2 * referenceWidth);
    children_.resize(AllocationSize(innerCount, sizeof children_[0]) / sizeof children_[0]);
    for (uint64_t node = 0; node < innerCount; ++node)
        for (uint32_t& child : children_[node]) {
            child = static_cast<uint32_t>(stream.ReadBits(referenceWidth));
            if (child <= node || child >= innerCount + leafCount) ThrowStreamOverrun();
        }

    stream.ExpectItems(leafCount, symbolWidth);
    symbols_.resize(AllocationSize(leafCount, sizeof symbols_[0]) / sizeof symbols_[0]);
    for (uint32_t& symbol : symbols_)
        symbol = static_cast<uint32_t>(stream.ReadBits(symbolWidth));

    innerCount_ = static_cast<uint32_t>(innerCount);
    FillSteps();
}

void CSimpleDecodeTree::FillSteps() {
    steps_[0] = {};
    // Level by level: the steps known for `bits` bits give those for one more.
    for (uint32_t bits = 0; bits < kStepBits; ++bits) {
        const uint32_t known = 1u << bits;
        for (uint32_t prefix = 0; prefix < known; ++prefix) {
            const Step step = steps_[prefix];
            const bool isLeaf = step.node >= innerCount_;
            steps_[prefix] = isLeaf ? step : Step{children_[step.node][0], bits + 1};
            steps_[prefix + known] = isLeaf ? step : Step{children_[step.node][1], bits + 1};
        }
    }
}

uint32_t CSimpleDecodeTree::Descend(CCompStream& stream, uint32_t node, uint32_t& bits) const {
    uint64_t window = stream.Window() >> bits;
    while (node < innerCount_) {
        if (bits == CCompStream::kWindowBits) {
            stream.Consume(bits);
            bits = 0;
            window = stream.Window();
        }
        node = children_[node][window & 1];
        window >>= 1;
        ++bits;
    }
    return node;
}
