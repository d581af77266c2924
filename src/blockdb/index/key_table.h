#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

#include "framework/object/error.h"

/// Entries that ascend by their member `key`. As long as the keys lie evenly, one is found in two looks
/// however many there are: the upper bits of a key tell where its entry would stand.
template <class Entry>
class CKeyTable {
public:
    CKeyTable() = default;
    /// CArchiveException when keys repeat or do not ascend.
    explicit CKeyTable(std::vector<Entry> entries) : entries_(std::move(entries)) {
        if (entries_.empty()) return;
        if (std::ranges::adjacent_find(entries_, std::greater_equal(), &Entry::key) != entries_.end())
            ThrowStreamOverrun();
        if (SlotOf(entries_.back().key) == entries_.size() - 1) return;
        while (SlotOf(entries_.back().key) >= entries_.size())
            ++shift_;
        for (size_t i = 0; i < entries_.size(); ++i)
            while (starts_.size() <= SlotOf(entries_[i].key))
                starts_.push_back(static_cast<uint32_t>(i));
        starts_.push_back(static_cast<uint32_t>(entries_.size()));
    }

    /// Null when there is no such key.
    const Entry* Find(uint64_t key) const {
        constexpr ptrdiff_t kFew = 8;
        if (entries_.empty()) return nullptr;
        const uint64_t slot = SlotOf(key);
        if (starts_.empty()) return slot < entries_.size() ? &entries_[slot] : nullptr;
        if (slot >= starts_.size() - 1) return nullptr;
        const Entry* entry = entries_.data() + starts_[slot];
        const Entry* const end = entries_.data() + starts_[slot + 1];
        if (end - entry > kFew) entry = std::ranges::lower_bound(entry, end, key, {}, &Entry::key);
        for (; entry != end; ++entry)
            if (entry->key == key) return entry;
        return nullptr;
    }

    const std::vector<Entry>& GetEntries() const { return entries_; }

private:
    uint64_t SlotOf(uint64_t key) const { return (key - entries_.front().key) >> shift_; }

    std::vector<Entry> entries_;
    uint32_t shift_ = 0;
    std::vector<uint32_t> starts_;  ///< the first entry of each slot, and the end
};
