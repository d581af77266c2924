#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"

/// How a head holds the sizes of its tables: as 32-bit numbers in the first file generation, which the
/// network's own files use too, as var-ints in the second.
enum class Generation : uint8_t { first = 1, second = 2 };

/// Turns bits into symbols: a binary tree with a symbol at each leaf.
class CSimpleDecodeTree {
public:
    /// Reads the sizes of a tree and the tree.
    ///
    ///     leaf count, symbol width
    ///     for each inner node: left and right child, as few bits each as hold the largest reference
    ///     for each leaf: its symbol
    ///
    /// References below the count of inner nodes name those, the others leaves. A child's is larger than its
    /// parent's, so the tree ends; the first node is the root.
    void Read(CCompStream& stream, Generation generation);

    uint32_t GetSymbolCount() const { return static_cast<uint32_t>(symbols_.size()); }

    /// The symbol that the next bits lead to. A tree of one leaf takes none.
    uint32_t ReadSymbol(CCompStream& stream) const {
        const uint64_t window = stream.Window();
        const Step& step = steps_[window % kSteps];
        uint32_t node = step.node;
        uint32_t bits = step.bits;
        if (node < innerCount_) [[unlikely]]
            node = Descend(stream, node, bits);
        stream.Consume(bits);
        return symbols_[node - innerCount_];
    }

private:
    /// Where the next kStepBits bits lead, and how many of them that takes.
    struct Step {
        uint32_t node = 0;
        uint32_t bits = 0;
    };
    static constexpr uint32_t kStepBits = 8;
    static constexpr uint32_t kSteps = 1 << kStepBits;

    void FillSteps();
    /// Goes on from an inner node after `bits` bits and updates their count.
    uint32_t Descend(CCompStream& stream, uint32_t node, uint32_t& bits) const;

    uint32_t innerCount_ = 0;
    std::vector<std::array<uint32_t, 2>> children_;
    std::vector<uint32_t> symbols_;
    std::array<Step, kSteps> steps_{};
};
