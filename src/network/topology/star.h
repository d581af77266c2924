#pragma once

#include <cstdint>

#include "network/topology/block_reader.h"
#include "network/topology/turn_kind.h"

/// Which way a search moves from a junction: along the edges that leave it, or back along those that arrive.
enum class Travel : uint8_t { forward, backward };

/// Consecutive slots of a block, to loop over.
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
/// An edge is named by its slot in the block, where columns of values have its place. The block must outlive
/// the star.
class CStar {
public:
    static constexpr uint32_t kNoEdge = 0xFFFFFFFF;

    /// `angles` are those of the block's slots, and `entryAngle` that of the way back over the entry edge.
    /// Without them, kinds of turns tell only U-turns.
    CStar(const CBlockReader& block, uint32_t junction, Travel travel, uint32_t entryEdge = kNoEdge,
          const AngleClass* angles = nullptr, AngleClass entryAngle = kNoAngle)
        : block_(&block),
          slots_(&block.firstSlots_[junction - block.firstJunction_]),
          entryEdge_(entryEdge),
          isBackward_(travel == Travel::backward),
          angles_(angles),
          entryAngle_(entryAngle) {}

    /// The same star as seen when the search has come there by the edge of a slot.
    CStar From(uint32_t slot) const {
        CStar other = *this;
        other.entryEdge_ = GetEdge(slot) ^ 1;
        if (angles_) other.entryAngle_ = angles_[slot];
        return other;
    }

    SSlots GetSlots() const { return {slots_[0], slots_[1]}; }

    /// Directed as it is driven.
    uint32_t GetEdge(uint32_t slot) const { return block_->slots_[slot].leavingEdge ^ isBackward_; }
    uint32_t GetOtherJunction(uint32_t slot) const { return block_->slots_[slot].otherJunction; }
    /// Whether the edge may be driven in that direction.
    bool IsOpen(uint32_t slot) const { return block_->flags_[slot] >> (GetEdge(slot) & 1) & 1; }

    /// Whether it is on the street of the entry edge.
    bool IsEntryEdge(uint32_t slot) const { return (GetEdge(slot) ^ entryEdge_) < 2; }
    /// Whether the driver would turn round. Driving on round a loop is no U-turn.
    bool IsUTurn(uint32_t slot) const { return (GetEdge(slot) ^ entryEdge_) == 1; }
    bool IsTurnBanned(uint32_t slot) const {
        if ((block_->flags_[slot] & CBlockReader::kHasBan) == 0) return false;
        const uint32_t next = GetEdge(slot) / 2;
        const uint32_t entry = entryEdge_ / 2;
        return block_->IsBanned(isBackward_ ? STurnPair{next, entry} : STurnPair{entry, next});
    }
    TurnKind GetTurnKind(uint32_t slot) const {
        if (!angles_) return IsUTurn(slot) ? TurnKind::uTurn : TurnKind::unknown;
        return isBackward_ ? kTurnKinds[angles_[slot]][entryAngle_] : kTurnKinds[entryAngle_][angles_[slot]];
    }

private:
    const CBlockReader* block_;
    const uint32_t* slots_;
    uint32_t entryEdge_;
    uint32_t isBackward_;
    const AngleClass* angles_;
    AngleClass entryAngle_;
};
