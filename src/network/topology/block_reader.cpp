/*
 * Sorts the edges of a block into slots by junction, so that the edges at one junction can be
 * walked without a search. The constructor fills the slots, closes the gaps that remain and then
 * flags the edges that occur in banned turns. That flag spares most lookups in the sorted list of
 * bans.
 */
#include "network/topology/block_reader.h"

#include <algorithm>
#include <utility>

CBlockReader::CBlockReader(STopoBlock block, const std::function<bool(uint32_t)>& isListed)
    : firstJunction_(block.firstJunction),
      firstSlots_(std::move(block.firstSlots)),
      slots_(firstSlots_.GetNumbers().back()),
      flags_(slots_.size()),
      bannedTurns_(std::move(block.bannedTurns)) {
    std::vector<uint32_t> ends = firstSlots_.GetNumbers();
    // An edge into another block is listed only at its end in this one. An edge for which its junction has no
    // slot left is not listed there.
    const auto addSlot = [&](uint32_t junction, Slot slot, uint8_t flags) {
        // A junction before the block wraps around to a huge index, so one comparison rejects both
        // sides: 98 - 100 gives 4294967294.
        const uint32_t index = junction - firstJunction_;
        if (index >= block.junctions) return;
        const size_t place = firstSlots_.GetPlace(index);
        if (ends[place] == firstSlots_.GetNumbers()[place + 1]) return;
        flags_[ends[place]] = flags;
        slots_[ends[place]++] = slot;
    };
    for (const STopoEdge& edge : block.edges) {
        if (isListed && !isListed(edge.record)) continue;
        // Other bits are dropped, or one could pass for kHasBan.
        const uint8_t flags = edge.openDirections & (kOpen0 | kOpen1);
        addSlot(edge.lower, {edge.upper, 2 * edge.record}, flags);
        addSlot(edge.upper, {edge.lower, 2 * edge.record + 1}, flags);
    }
    CloseGaps(ends);
    if (!bannedTurns_.empty()) MarkBans();
}

/// Junctions whose edges end before their slots do leave gaps.
void CBlockReader::CloseGaps(const std::vector<uint32_t>& ends) {
    std::vector<uint32_t>& firstSlots = firstSlots_.GetNumbers();
    uint32_t next = 0;
    for (size_t i = 0; i + 1 < ends.size(); ++i) {
        // Slots only move down, so none is overwritten before it is copied. Starts 0, 3, 5 with
        // ends 2, 5 become 0, 2, 4: slots 3 and 4 move to 2 and 3.
        const uint32_t first = std::exchange(firstSlots[i], next);
        for (uint32_t slot = first; slot < ends[i]; ++slot, ++next) {
            slots_[next] = slots_[slot];
            flags_[next] = flags_[slot];
        }
    }
    firstSlots.back() = next;
    slots_.resize(next);
    flags_.resize(next);
}

void CBlockReader::MarkBans() {
    std::vector<uint32_t> records;
    for (const STurnPair& turn : bannedTurns_)
        records.insert(records.end(), {turn.from, turn.to});
    std::ranges::sort(records);
    for (size_t slot = 0; slot < slots_.size(); ++slot)
        if (std::ranges::binary_search(records, slots_[slot].leavingEdge / 2)) flags_[slot] |= kHasBan;
}

bool CBlockReader::IsTurnBanned(uint32_t entryEdge, uint32_t nextEdge, Travel travel) const {
    STurnPair turn{entryEdge / 2, nextEdge / 2};
    // Going backward, the entry edge is driven last. Coming by record 8 and going on over 3 looks
    // up the turn from 3 to 8.
    if (travel == Travel::backward) std::swap(turn.from, turn.to);
    return std::ranges::binary_search(bannedTurns_, turn);
}

size_t CBlockReader::GetByteCount() const {
    return sizeof *this + firstSlots_.GetByteCount() + slots_.size() * (sizeof slots_[0] + sizeof flags_[0]) +
           bannedTurns_.size() * sizeof bannedTurns_[0];
}
