#pragma once

#include <optional>
#include <vector>

#include "routing/places/stop.h"
#include "routing/places/street_map.h"
#include "search/result_path.h"

/// What is counted on the way, by weights of the lowest level.
struct SWalkWeights {
    uint32_t impedance;
    std::optional<uint32_t> time{};  ///< in seconds; none: the way has no times
};

/// A way from a stop straight ahead. The next route goes on from where it ends.
struct SStraightWalk {
    CResultPath path;
    bool hasReachedNext;  ///< the next stop, which was on the way
};

/// Follows the roads that lead straight ahead from a stop for as long as it asks, in each direction in which
/// it may be left, the one along its street first. The walk ends early where it is not clear which road leads
/// on. `cost` is that of the route so far.
///
/// Throws when the stop may not be left, and what makes the network unreadable.
std::vector<SStraightWalk> AdvanceStop(const CRtStop& stop, const CRtStop& next, const SWalkWeights& weights,
                                       float cost, CStreetMap& map);
