/*
 * Decides whether what an upper level says of timed values can stand for the level below, first
 * for edges and then for turns. Each scan over roads or turns stops at its first hit. A failed
 * read clears a flag that all steps of one question share, and the answer is then given but not
 * cached.
 */
#include "network/level/times_above.h"

#include <algorithm>

#include "framework/object/error.h"
#include "network/level/network_level.h"

namespace {

template <class IsOne>
bool HasAny(uint32_t count, IsOne isOne) {
    uint32_t number = 0;
    while (number < count && !isOne(number))
        ++number;
    return number < count;
}

}  // namespace

bool CTimesAbove::AreKnown(std::u16string_view name) {
    const Weight weight{level_.GetWeights().FindWeight(name), upper_.GetWeights().FindWeight(name)};
    if (const auto answer = answers_.find(weight); answer != answers_.end()) return answer->second;
    // Set anew for each question, since the steps only ever clear it.
    areAllRead_ = true;
    // A weight that the lower level lacks has no times there to miss, so no scan is needed.
    const bool areKnown = !weight.here || (AreKnownOfEdges(weight) && AreKnownOfTurns(weight));
    // What cannot be read now may be whole again later.
    if (areAllRead_) answers_.emplace(weight, areKnown);
    return areKnown;
}

/// Takes what cannot be read for timed.
bool CTimesAbove::MayBeTimed(std::optional<bool> isTimed) {
    areAllRead_ &= isTimed.has_value();
    return isTimed.value_or(true);
}

bool CTimesAbove::AreKnownOfEdges(const Weight& weight) {
    if (!level_.GetWeights().GetWeight(*weight.here).edgeAtTime) return true;
    const auto isTimed = [&](uint32_t road) {
        return weight.above && MayBeTimed(upper_.IsTimed(road, *weight.above));
    };
    const auto isPieceTimed = [&](const SEdgeStretch<double>& piece) {
        return MayBeTimed(level_.IsTimed(piece.edge, *weight.here));
    };
    const auto hasTimedPieces = [&](uint32_t road) {
        bool hasOne = false;  // roads that cannot be read may be far from all routes
        areAllRead_ &= TryRun(
            [&] { hasOne = std::ranges::any_of(upper_.GetLowerLevelPieces(road, 0, 100), isPieceTimed); });
        return hasOne;
    };
    // One timed road above settles it. Otherwise no road may have a timed piece below, and without
    // maps down to the pieces the answer is false.
    return HasAny(upper_.GetEdgeCount(), isTimed) ||
           (upper_.HasLowerLevel() && !HasAny(upper_.GetEdgeCount(), hasTimedPieces));
}

/// Turns that lead over roads above are turns there, too.
bool CTimesAbove::AreKnownOfTurns(const Weight& weight) {
    if (!level_.GetWeights().GetWeight(*weight.here).turnAtTime) return true;
    const auto isTimed = [&](uint32_t turn) {
        return weight.above && MayBeTimed(upper_.IsTurnTimed(turn, *weight.above));
    };
    const auto isTimedBelow = [&](uint32_t turn) {
        return MayBeTimed(level_.IsTurnTimed(turn, *weight.here));
    };
    const uint32_t count = upper_.GetTurns() ? upper_.GetTurns()->GetTurnCount() : 0;
    // No turns above, or none timed below, leave nothing to miss.
    return count == 0 || HasAny(count, isTimed) || !HasAny(level_.GetTurns()->GetTurnCount(), isTimedBelow);
}
