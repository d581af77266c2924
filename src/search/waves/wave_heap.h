#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <vector>

struct SWaveEntry {
    float key = 0;
    uint32_t edge = 0;      ///< or a way onto it, see CTurnWays
    uint32_t junction = 0;  ///< to which the edge leads
};

/// Edges that a search has come to, the one with the least key first. Every entry has up to four below it, so
/// that few steps lead through the heap and each reads neighbours in memory.
class CWaveHeap {
public:
    bool IsEmpty() const { return entries_.empty(); }
    float GetLeastKey() const {
        return entries_.empty() ? std::numeric_limits<float>::infinity() : entries_.front().key;
    }

    /// The heap must not be empty.
    const SWaveEntry& GetFirst() const { return entries_.front(); }

    void Push(SWaveEntry entry) {
        size_t place = entries_.size();
        entries_.push_back(entry);
        while (place > 0) {
            const size_t above = (place - 1) / kBranches;
            if (entries_[above].key <= entry.key) break;
            entries_[place] = entries_[above];
            place = above;
        }
        entries_[place] = entry;
    }

    /// The heap must not be empty.
    SWaveEntry Pop() {
        const SWaveEntry first = entries_.front();
        const SWaveEntry last = entries_.back();
        entries_.pop_back();
        if (!entries_.empty()) SinkFromTop(last);
        return first;
    }

    void Clear() { entries_.clear(); }

private:
    static constexpr size_t kBranches = 4;

    void SinkFromTop(SWaveEntry entry) {
        size_t place = 0;
        while (true) {
            const size_t firstBelow = place * kBranches + 1;
            if (firstBelow >= entries_.size()) break;
            const size_t least = FindLeastBelow(firstBelow);
            if (entry.key <= entries_[least].key) break;
            entries_[place] = entries_[least];
            place = least;
        }
        entries_[place] = entry;
    }

    /// The place of the least of the entries below another one, which begin at `first`.
    size_t FindLeastBelow(size_t first) const {
        const SWaveEntry* below = &entries_[first];
        const size_t count = entries_.size() - first;
        if (count < kBranches)
            return std::ranges::min_element(below, below + count, {}, &SWaveEntry::key) - entries_.data();
        // Any of the four may be the least. The processor would often guess a branch wrong, so there is none.
        static_assert(kBranches == 4);
        const size_t left = below[1].key < below[0].key;
        const size_t right = 2 + (below[3].key < below[2].key);
        return first + left + (right - left) * (below[right].key < below[left].key);
    }

    std::vector<SWaveEntry> entries_;
};
