#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

/// A set of small numbers that also knows how many of its numbers lie before a place, and which is the n-th.
/// Bit i is bit i % 64 of word i / 64.
class CBitVector {
public:
    CBitVector() = default;
    explicit CBitVector(uint32_t bits) { Create(bits); }

    /// A new set of so many bits, all clear.
    void Create(uint32_t bits);
    /// Keeps the bits that remain; new ones are clear.
    void Resize(uint32_t bits);

    uint32_t GetSize() const { return size_; }
    /// Bits that are set.
    uint32_t GetCount() const { return count_; }

    // The bit must exist.
    bool Test(uint32_t bit) const { return words_[bit / kWordBits] >> bit % kWordBits & 1; }
    void Set(uint32_t bit);
    void Clear(uint32_t bit);

    void SetAll();
    void ClearAll();

    /// The set bits below a position.
    uint32_t Rank(uint32_t position) const;
    /// The position of the n-th set bit, counted from 0; 0 when there is none.
    uint32_t Select(uint32_t n) const;

private:
    static constexpr uint32_t kWordBits = 64;
    static constexpr size_t kGroupWords = 8;

    void ClearTail();
    void Changed(size_t word);
    /// Counts the set bits before each group, as far as `group`.
    void CountGroups(size_t group) const;

    uint32_t size_ = 0;
    uint32_t count_ = 0;
    std::vector<uint64_t> words_;
    /// The set bits before each group of words, as far as they are known.
    mutable std::vector<uint32_t> before_{0};
};
