/*
 * Maps hashes to record numbers by open addressing, where Find and Add share one probe that can
 * stop at the first free slot because slots are never freed singly.
 */
#include "values/formulas/hash_index.h"

#include <algorithm>
#include <utility>

namespace formulas {

std::optional<uint32_t> CHashIndex::Find(uint64_t hash) const {
    const uint32_t record = slots_.empty() ? kNone : slots_[FindSlot(hash)].record;
    return record == kNone ? std::nullopt : std::optional(record);
}

void CHashIndex::Add(uint64_t hash, uint32_t record) {
    // Makes 8 slots at the first Add and 16 before an eighth hash; the slot left free ends the
    // loop in FindSlot.
    if (count_ >= slots_.size() / 8 * 7) Grow();
    SSlot& slot = slots_[FindSlot(hash)];
    if (slot.record != kNone) return;
    slot = {static_cast<uint32_t>(hash >> 32), static_cast<uint32_t>(hash), record};
    ++count_;
}

size_t CHashIndex::FindSlot(uint64_t hash) const {
    // The mask needs a power of two: with 8 slots, hash 13 starts at slot 5.
    size_t slot = hash & (slots_.size() - 1);
    while (slots_[slot].record != kNone && slots_[slot].GetHash() != hash)
        slot = (slot + 1) & (slots_.size() - 1);
    return slot;
}

void CHashIndex::Grow() {
    const std::vector<SSlot> old =
        std::exchange(slots_, std::vector<SSlot>(std::max<size_t>(slots_.size() * 2, 8)));
    for (const SSlot& slot : old)
        if (slot.record != kNone) slots_[FindSlot(slot.GetHash())] = slot;
}

}  // namespace formulas
