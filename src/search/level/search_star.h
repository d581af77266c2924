#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "network/topology/star.h"
#include "network/topology/turn_kind.h"

/// An edge at a junction for a search that goes on over it from there.
struct SStarEdge {
    uint32_t edge;  ///< directed as it is driven
    uint32_t otherJunction;
    float cost;          ///< kNoWay when the edge may not be driven; NaN until CSearchLevel has read it
    AngleClass angle;    ///< at which the edge leaves the junction, where turns cost by that
    bool isOpen : 1;     ///< whether the street is open in that direction
    bool isAvoided : 1;  ///< whether the edge is to be avoided
    bool hasBan : 1;     ///< whether a turn from or onto the edge is banned
    /// Whether a search may go up to the next level with the edge. It is read when a search comes there.
    mutable uint8_t leadsUp;

    /// CSearchLevel finds out more by where the edge stands, so nobody may ask with a copy.
    struct SNoCopy {
        SNoCopy() = default;
        SNoCopy(SNoCopy&&) = default;
        SNoCopy& operator=(SNoCopy&&) = default;
    };
    [[no_unique_address]] SNoCopy noCopy{};
};

/// The edges at one junction for a search that came there by one of them. Forward, it turns from that entry
/// edge onto the next one; backward, the next one is driven before.
class CSearchStar {
public:
    /// The block must outlive this. `entryAngle` is that of the way back over the entry edge. Without it,
    /// kinds of turns tell only U-turns.
    CSearchStar(const CBlockReader& block, std::span<const SStarEdge> edges, Travel travel,
                uint32_t entryEdge, std::optional<AngleClass> entryAngle)
        : block_(&block), edges_(edges), entryEdge_(entryEdge), travel_(travel), entryAngle_(entryAngle) {}

    /// The same star for a search that came over one of its edges.
    CSearchStar From(const SStarEdge& wayBack) const {
        return {*block_, edges_, travel_, wayBack.edge ^ 1,
                entryAngle_ ? std::optional(wayBack.angle) : std::nullopt};
    }

    auto begin() const { return edges_.begin(); }
    auto end() const { return edges_.end(); }

    /// Whether it is on the street of the entry edge.
    bool IsEntryEdge(const SStarEdge& next) const { return (next.edge ^ entryEdge_) < 2; }
    /// Whether the driver would turn round. Driving on round a loop is no U-turn.
    bool IsUTurn(const SStarEdge& next) const { return (next.edge ^ entryEdge_) == 1; }
    bool IsTurnBanned(const SStarEdge& next) const {
        return next.hasBan && block_->IsTurnBanned(entryEdge_, next.edge, travel_);
    }
    TurnKind GetTurnKind(const SStarEdge& next) const {
        if (!entryAngle_) return IsUTurn(next) ? TurnKind::uTurn : TurnKind::unknown;
        return travel_ == Travel::forward ? kTurnKinds[*entryAngle_][next.angle]
                                          : kTurnKinds[next.angle][*entryAngle_];
    }

private:
    const CBlockReader* block_;
    std::span<const SStarEdge> edges_;
    uint32_t entryEdge_;
    Travel travel_;
    std::optional<AngleClass> entryAngle_;
};
