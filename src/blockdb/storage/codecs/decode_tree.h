#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <vector>

#include "blockdb/storage/generation.h"
#include "blockdb/storage/streams/comp_stream.h"
#include "framework/object/error.h"

/// Turns the bits of a prefix code, such as Huffman's, into symbols: a binary tree with a symbol at each
/// leaf.
class CSimpleDecodeTree {
public:
    /// Reads the sizes of a tree and the tree.
    ///
    ///     leaf count, symbol width    32 bits each in the first generation, var-ints in the second
    ///     for each inner node: left and right child, as few bits each as hold the largest reference
    ///     for each leaf: its symbol
    ///
    /// References below the count of inner nodes name those, the others leaves. A child's is larger than its
    /// parent's, so the tree ends; the first node is the root.
    void Read(CCompStream& stream, Generation generation);

    const std::vector<uint32_t>& GetSymbols() const { return symbols_; }

    /// The leaf to which the next bits lead. A tree of one leaf takes none.
    uint32_t ReadLeaf(CCompStream& stream) const;

    /// Where some bits lead from the root, and how many of them that took.
    struct Step {
        uint32_t node = 0;
        uint32_t bits = 0;
    };
    /// The step for each value of the next `bits` bits.
    void FindSteps(uint32_t bits, std::span<Step> steps) const;
    bool IsLeaf(uint32_t node) const { return node >= children_.size(); }
    uint32_t ToLeaf(uint32_t node) const { return node - static_cast<uint32_t>(children_.size()); }

private:
    std::vector<std::array<uint32_t, 2>> children_;
    std::vector<uint32_t> symbols_;
};

/// The `rawBits` of a code that is invalid: reaching its leaf is an error.
inline constexpr uint8_t kInvalidCode = 255;

/// Reads codes through a tree, most of them by one look at the coming bits. A `Code` says what a leaf stands
/// for. It has these members: `rawBits`, the bits that belong to the value and follow the code; `codeBits`
/// and `allBits`, which are filled in here.
///
/// Reading fails with kXJMissing until a tree has been read.
template <class Code>
class CodeReader {
public:
    struct Value {
        Code code;
        uint64_t raw;
    };

    CodeReader() { ForgetShortCodes(); }

    void ReadTree(CCompStream& stream, Generation generation) {
        leaves_.clear();
        ForgetShortCodes();
        tree_.Read(stream, generation);
    }
    /// Follows ReadTree. `codeOf` answers the code that a symbol stands for.
    template <class CodeOf>
    void SetCodes(CodeOf codeOf) {
        const std::vector<uint32_t>& symbols = tree_.GetSymbols();
        leaves_.resize(symbols.size());
        std::ranges::transform(symbols, leaves_.begin(), codeOf);
        ForgetShortCodes();
    }

    bool HasOneLeaf() const { return leaves_.size() == 1; }
    /// The fewest bits that a value takes.
    uint32_t GetLeastBits() const { return HasOneLeaf() ? leaves_[0].rawBits : 1; }

    Value Read(CCompStream& stream) {
        const uint64_t window = stream.Window();
        const Code& code = shortCodes_[window & shortMask_];
        if (code.allBits > CCompStream::kWindowBits) [[unlikely]]
            return ReadLong(stream);
        stream.Consume(code.allBits);
        return {code, RawBits(window, code)};
    }

    /// Hands values to `take` until it answers false. Reads through a table at once when so many are to come.
    template <class Take>
    void ReadWhile(CCompStream& stream, size_t expected, Take take) {
        if (shortMask_ == 0 && expected >= kWorthATable) FillShortCodes();
        for (;;) {
            uint64_t window = stream.Window();
            uint32_t usedBits = 0;
            size_t taken = 0;
            bool goesOn = true;
            for (; goesOn && taken < codesPerWindow_; ++taken) {
                const Code& code = shortCodes_[window & shortMask_];
                if (usedBits + code.allBits > CCompStream::kWindowBits) [[unlikely]]
                    break;
                goesOn = take(code, RawBits(window, code));
                window >>= code.allBits;
                usedBits += code.allBits;
            }
            stream.Consume(usedBits);
            if (goesOn && taken == 0) {
                const Value value = ReadLong(stream);
                goesOn = take(value.code, value.raw);
            }
            if (!goesOn) return;
        }
    }

private:
    static constexpr uint32_t kMinShortBits = 6;
    static constexpr uint32_t kMaxShortBits = 10;
    static constexpr size_t kWorthATable = 24;

    static uint64_t RawBits(uint64_t window, const Code& code) {
        return window >> code.codeBits & ((uint64_t{1} << code.rawBits) - 1);
    }

    void ForgetShortCodes() {
        shortCodes_[0].allBits = kInvalidCode;
        shortMask_ = 0;
        longCodes_ = 0;
    }

    [[gnu::noinline]] Value ReadLong(CCompStream& stream) {
        RequireFound(!leaves_.empty());
        if (++longCodes_ == kWorthATable && shortMask_ == 0) FillShortCodes();
        const uint32_t leaf = tree_.ReadLeaf(stream);
        const Code& code = leaves_[leaf];
        if (code.rawBits == kInvalidCode) ThrowNotSupportedException();
        const uint64_t low = stream.ReadBits(std::min<uint32_t>(code.rawBits, 32));
        return {code, code.rawBits > 32 ? low | stream.ReadBits(code.rawBits - 32) << 32 : low};
    }

    void FillShortCodes() {
        RequireFound(!leaves_.empty());
        std::array<CSimpleDecodeTree::Step, 1 << kMaxShortBits> room;
        const uint32_t bits = std::clamp<uint32_t>(static_cast<uint32_t>(std::bit_width(leaves_.size())) + 1,
                                                   kMinShortBits, kMaxShortBits);
        const std::span steps = std::span(room).first(size_t{1} << bits);
        tree_.FindSteps(bits, steps);
        shortCodes_.resize(steps.size());
        size_t sumOfBits = 0;
        for (size_t i = 0; i < steps.size(); ++i) {
            Code& code = shortCodes_[i];
            const bool isLeaf = tree_.IsLeaf(steps[i].node);
            if (isLeaf) code = leaves_[tree_.ToLeaf(steps[i].node)];
            if (!isLeaf || code.rawBits + steps[i].bits > CCompStream::kWindowBits) {
                code.allBits = kInvalidCode;
                continue;
            }
            code.codeBits = static_cast<uint8_t>(steps[i].bits);
            code.allBits = static_cast<uint8_t>(code.codeBits + code.rawBits);
            sumOfBits += code.allBits;
        }
        // As many codes as mostly fit into a window: a code fills as much of the table as it is likely. A
        // loop of constant length spares the processor wrong guesses.
        codesPerWindow_ = CCompStream::kWindowBits * steps.size() / (sumOfBits + steps.size());
        shortMask_ = shortCodes_.size() - 1;
    }

    CSimpleDecodeTree tree_;
    std::vector<Code> leaves_;
    /// The code for each value of the next bits, or a single invalid entry until the table is filled. Codes
    /// with more bits than a window are invalid, too.
    std::vector<Code> shortCodes_ = std::vector<Code>(1);
    uint64_t shortMask_ = 0;
    size_t codesPerWindow_ = 1;
    size_t longCodes_ = 0;
};

/// Reads the symbols themselves.
class SymbolReader {
public:
    void Start(CCompStream& stream, Generation generation) {
        codes_.ReadTree(stream, generation);
        codes_.SetCodes([](uint32_t symbol) { return Code{symbol}; });
    }
    uint32_t Read(CCompStream& stream) { return codes_.Read(stream).code.symbol; }
    template <class Take>
    void ReadMany(CCompStream& stream, size_t count, Take take) {
        if (count == 0) return;
        codes_.ReadWhile(stream, count, [&, left = count](const Code& code, uint64_t) mutable {
            take(code.symbol);
            return --left > 0;
        });
    }
    bool HasOneSymbol() const { return codes_.HasOneLeaf(); }

private:
    struct Code {
        static constexpr uint8_t rawBits = 0;
        uint32_t symbol = 0;
        uint8_t codeBits = 0;
        uint8_t allBits = 0;
    };
    CodeReader<Code> codes_;
};
