#pragma once

#include <functional>
#include <span>
#include <vector>

#include "routing/places/stop.h"
#include "routing/places/street_map.h"
#include "search/level/weight_evaluator.h"
#include "search/result_path.h"

/// The costs and times by which a driver goes straight ahead.
struct SWalkRules {
    const CWeightEvaluator& costs;  ///< on the lowest level
    /// The universal time after some seconds of driving from the stop. May be empty.
    std::function<double(float seconds)> clock{};
    /// Where a driver goes on who has come to a stop on a crossing; none for one who sets out there.
    std::span<const SEdgePosition> places{};
};

/// A way from a stop straight ahead. The next route goes on from where it ends.
struct SStraightWalk {
    CResultPath path{};
    float seconds = 0;            ///< that it takes; 0 without a clock
    bool hasReachedNext = false;  ///< the next stop, which was on the way
};

/// Follows the roads that lead straight ahead from a stop for its `milesStraightAhead`, in each direction in
/// which it may be left, the one along its street first. A walk ends early where it is not clear which road
/// leads on, or where the driver may not go on. `cost` is that of the route so far.
///
/// Throws for a stop that cannot be placed, and when the network cannot be read.
std::vector<SStraightWalk> AdvanceStop(const CRtStop& stop, const CRtStop& next, const SWalkRules& rules,
                                       float cost, CStreetMap& map);
