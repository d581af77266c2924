/*
 * Looks up a turn among the sorted bans, swapped when going backward.
 */
#include "network/topology/star.h"

#include <algorithm>

bool CStar::HasBan(uint32_t record) const {
    STurn turn{entryEdge_ / 2, record};
    if (isBackward_) std::swap(turn.from, turn.to);
    return std::ranges::binary_search(block_->bannedTurns_, turn);
}
