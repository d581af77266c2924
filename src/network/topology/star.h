#pragma once

#include <cstdint>

#include "network/topology/block_reader.h"

/// Consecutive slots of a block, to loop over, as clang before 16 cannot compile std::views::iota of
/// libstdc++.
struct SSlots {
    struct Iterator {
        uint32_t slot;

        uint32_t operator*() const { return slot; }
        Iterator& operator++() {
            ++slot;
            return *this;
        }
        bool operator==(const Iterator&) const = default;
    };

    Iterator begin() const { return {first}; }
    Iterator end() const { return {last}; }

    uint32_t first;
    uint32_t last;  ///< not included
};

/// The edges at one junction as a search sees them when it has come there by an edge. Forward, it turns from
/// that entry edge onto the next one; backward, the next one is driven before.
///
/// An edge is named by its slot in the block. The block must outlive the star.
class CStar {
public:
    static constexpr uint32_t kNoEdge = 0xFFFFFFFF;

    CStar(const CBlockReader& block, uint32_t junction, Travel travel, uint32_t entryEdge = kNoEdge)
        : block_(&block),
          slots_(
              &block.firstSlots_.GetNumbers()[block.firstSlots_.GetPlace(junction - block.firstJunction_)]),
          entryEdge_(entryEdge),
          travel_(travel) {}

    SSlots GetSlots() const { return {slots_[0], slots_[1]}; }

    /// Directed as it is driven.
    uint32_t GetEdge(uint32_t slot) const {
        return block_->slots_[slot].leavingEdge ^ static_cast<uint32_t>(travel_);
    }
    uint32_t GetOtherJunction(uint32_t slot) const { return block_->slots_[slot].otherJunction; }
    /// Whether the edge may be driven in that direction.
    bool IsOpen(uint32_t slot) const { return block_->flags_[slot] >> (GetEdge(slot) & 1) & 1; }

    /// Whether it is on the street of the entry edge.
    bool IsEntryEdge(uint32_t slot) const { return (GetEdge(slot) ^ entryEdge_) < 2; }
    /// Whether a turn from or onto it is banned.
    bool HasBan(uint32_t slot) const { return (block_->flags_[slot] & CBlockReader::kHasBan) != 0; }
    bool IsTurnBanned(uint32_t slot) const {
        return HasBan(slot) && block_->IsTurnBanned(entryEdge_, GetEdge(slot), travel_);
    }

private:
    const CBlockReader* block_;
    const uint32_t* slots_;
    uint32_t entryEdge_;
    Travel travel_;
};
