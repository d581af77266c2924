#pragma once

#include <cstddef>
#include <cstdint>

#include "costs/turns/turn_file.h"

/// Follows a turn along the edges that a search drove, from the one that it came to last back to its start. A
/// copy goes on from the same place.
class CCTBrowserI {
public:
    enum class State : uint8_t {
        differs,   ///< the search drove other edges; the browser is of no more use
        goesOn,    ///< so far the edges are those of the turn
        complete,  ///< the search drove all edges of the turn
    };

    CCTBrowserI(CTurnsFile& file, uint32_t level, uint32_t id, CComplexTurnI turn)
        : file_(&file), turn_(std::move(turn)), level_(level), id_(id) {}

    /// Takes the next edge that the search drove from end to end.
    State Advance(uint32_t edge);
    /// Takes the edge on which the search came to this level: backwards, it drove the edge up to `position`,
    /// else from there on. When the turn goes on, the rest of it lies on the level below.
    State AdvanceTo(uint32_t edge, float position);

    /// Makes an edge within the turn the next to take. `order` is that of turns for the search. False when
    /// the edge has no part in the turn.
    bool StartAt(uint32_t edge, TurnOrder order);
    /// Goes on with the same turn on the level below. False when there is none.
    bool GoDown();

    /// Whether the search drove all edges of the turn.
    bool IsComplete() const { return next_ >= turn_.edges.size(); }
    /// The turn on the current level.
    uint32_t GetCurrentTurnId() const { return id_; }
    uint32_t GetCurrentLevel() const { return level_; }

private:
    /// The edges of the turn follow in the order of a forward search.
    bool IsForward() const { return (turn_.order == TurnOrder::reversed) == (step_ == 1); }

    CTurnsFile* file_;
    CComplexTurnI turn_;
    uint32_t level_;
    uint32_t id_;
    size_t next_ = 0;  ///< beyond the edges after the last one, also when they are taken backwards
    size_t step_ = 1;  ///< or -1
};
