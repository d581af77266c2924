#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <vector>

struct SWaveEntry {
    float key = 0;
    uint32_t edge = 0;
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
            size_t least = firstBelow;
            const size_t end = std::min(firstBelow + kBranches, entries_.size());
            for (size_t below = firstBelow + 1; below < end; ++below)
                if (entries_[below].key < entries_[least].key) least = below;
            if (entry.key <= entries_[least].key) break;
            entries_[place] = entries_[least];
            place = least;
        }
        entries_[place] = entry;
    }

    std::vector<SWaveEntry> entries_;
};
