/*
 * Stores bits in words and shortens counting with `before_`, whose entry g is the number of set
 * bits ahead of word 8g. Rank and Select extend that list on demand, although they are const;
 * changes to existing bits go through Changed, which cuts it back to the entries that still hold.
 * Unused bits of the last word must stay zero, as counting takes whole words.
 */
#include "framework/util/bit_vector.h"

#include <algorithm>
#include <bit>

namespace {

uint32_t CountBits(const std::vector<uint64_t>& words, size_t first, size_t end) {
    uint32_t count = 0;
    for (size_t word = first; word < std::min(end, words.size()); ++word)
        count += static_cast<uint32_t>(std::popcount(words[word]));
    return count;
}

}  // namespace

void CBitVector::Create(uint32_t bits) {
    words_.clear();
    size_ = count_ = 0;
    Changed(0);
    Resize(bits);
}

void CBitVector::Resize(uint32_t bits) {
    const bool isSmaller = bits < size_;
    // Widened to 64 bits, as rounding up a size near the top of uint32_t would wrap around to
    // almost no words.
    words_.resize((uint64_t{bits} + kWordBits - 1) / kWordBits);
    size_ = bits;
    if (!isSmaller) return;
    ClearTail();
    count_ = CountBits(words_, 0, words_.size());
    Changed(size_ / kWordBits);
}

void CBitVector::ClearTail() {
    if (size_ % kWordBits != 0) words_.back() &= (uint64_t{1} << size_ % kWordBits) - 1;
}

void CBitVector::Changed(size_t word) {
    // Entry g counts only what lies ahead of group g, so a change in word 20 keeps entries 0 to 2
    // and drops later ones.
    before_.resize(std::min(before_.size(), word / kGroupWords + 1));
}

void CBitVector::Set(uint32_t bit) {
    if (Test(bit)) return;
    words_[bit / kWordBits] |= uint64_t{1} << bit % kWordBits;
    ++count_;
    Changed(bit / kWordBits);
}

void CBitVector::Clear(uint32_t bit) {
    if (!Test(bit)) return;
    words_[bit / kWordBits] &= ~(uint64_t{1} << bit % kWordBits);
    --count_;
    Changed(bit / kWordBits);
}

void CBitVector::SetAll() {
    std::ranges::fill(words_, ~uint64_t{0});
    ClearTail();
    count_ = size_;
    Changed(0);
}

void CBitVector::ClearAll() {
    std::ranges::fill(words_, uint64_t{0});
    count_ = 0;
    Changed(0);
}

void CBitVector::CountGroups(size_t group) const {
    while (before_.size() <= group) {
        const size_t first = (before_.size() - 1) * kGroupWords;
        before_.push_back(before_.back() + CountBits(words_, first, first + kGroupWords));
    }
}

uint32_t CBitVector::Rank(uint32_t position) const {
    if (position >= size_) return count_;
    const size_t word = position / kWordBits;
    const size_t group = word / kGroupWords;
    CountGroups(group);
    const uint64_t below = words_[word] & ((uint64_t{1} << position % kWordBits) - 1);
    return before_[group] + CountBits(words_, group * kGroupWords, word) +
           static_cast<uint32_t>(std::popcount(below));
}

uint32_t CBitVector::Select(uint32_t n) const {
    if (n >= count_) return 0;
    // This ends because n is below the total, which the entry after the last group reaches.
    while (before_.back() <= n)
        CountGroups(before_.size());
    // Groups without set bits repeat a count, and the last of the equal entries is wanted: with 0,
    // 3, 3, 7 and n = 3, the search starts in group 2.
    const auto after = std::ranges::upper_bound(before_, n);
    size_t word = static_cast<size_t>(after - before_.begin() - 1) * kGroupWords;
    uint32_t left = n - *(after - 1);
    for (uint32_t inWord; (inWord = static_cast<uint32_t>(std::popcount(words_[word]))) <= left; ++word)
        left -= inWord;
    uint64_t bits = words_[word];
    // Each turn removes the lowest set bit: 10110 with one left becomes 10100, so the answer is
    // bit 2 of the word.
    for (; left > 0; --left)
        bits &= bits - 1;
    return static_cast<uint32_t>(word * kWordBits) + static_cast<uint32_t>(std::countr_zero(bits));
}
