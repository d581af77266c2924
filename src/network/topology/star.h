#pragma once

#include <cstdint>
#include <ranges>

#include "network/topology/block_reader.h"
#include "network/topology/turn_kind.h"

/// Which way a search moves from a junction: along the edges that leave it, or back along those that arrive.
enum class Travel : uint8_t { forward, backward };

/// The edges at one junction as a search sees them that came there by an edge. Forward, it turns from that
/// entry edge onto the next one; backward, the next one is driven before.
///
/// An edge is named by its slot in the block, where columns of values have its place. The block must outlive
/// the star.
class CStar {
public:
    static constexpr uint32_t kNoEdge = 0xFFFFFFFF;

    /// `angles` are those of the block's slots; without them, kinds of turns tell only U-turns.
    CStar(const CBlockReader& block, uint32_t junction, Travel travel, uint32_t entryEdge = kNoEdge,
          const AngleClass* angles = nullptr)
        : block_(&block),
          slots_(&block.firstSlots_[junction - block.firstJunction_]),
          entryEdge_(entryEdge),
          isBackward_(travel == Travel::backward),
          angles_(angles) {
        if (!angles_) return;
        for (const uint32_t slot : GetSlots())
            if (GetEdge(slot) == (entryEdge ^ 1)) entryAngle_ = angles_[slot];
    }

    std::ranges::iota_view<uint32_t, uint32_t> GetSlots() const { return {slots_[0], slots_[1]}; }

    /// Directed as it is driven.
    uint32_t GetEdge(uint32_t slot) const { return block_->slots_[slot].leavingEdge ^ isBackward_; }
    uint32_t GetOtherJunction(uint32_t slot) const { return block_->slots_[slot].otherJunction; }
    /// Whether the edge may be driven in that direction.
    bool IsOpen(uint32_t slot) const { return block_->flags_[slot] >> (GetEdge(slot) & 1) & 1; }

    /// Whether the search would turn round.
    bool IsEntryEdge(uint32_t slot) const { return (GetEdge(slot) ^ entryEdge_) < 2; }
    bool IsTurnBanned(uint32_t slot) const {
        return (block_->flags_[slot] & CBlockReader::kHasBan) != 0 && HasBan(GetEdge(slot) / 2);
    }
    TurnKind GetTurnKind(uint32_t slot) const {
        if (!angles_) return IsEntryEdge(slot) ? TurnKind::uTurn : TurnKind::unknown;
        return isBackward_ ? ::GetTurnKind(angles_[slot], entryAngle_)
                           : ::GetTurnKind(entryAngle_, angles_[slot]);
    }

private:
    bool HasBan(uint32_t record) const;

    const CBlockReader* block_;
    const uint32_t* slots_;
    uint32_t entryEdge_;
    uint32_t isBackward_;
    const AngleClass* angles_;
    AngleClass entryAngle_ = kNoAngle;
};
