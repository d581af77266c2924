#pragma once

#include <functional>
#include <vector>

#include "routing/places/street_map.h"
#include "search/level/weight_evaluator.h"
#include "search/result_path.h"
#include "search/stop_position.h"

/// The costs and times by which a driver goes straight ahead.
struct SWalkRules {
    const CWeightEvaluator& costs;  ///< on the lowest level
    /// The universal time after some seconds of driving from the stop. May be empty.
    std::function<double(float seconds)> clock{};
};

/// A way from a stop straight ahead. The next route goes on from where it ends.
struct SStraightWalk {
    CResultPath path{};
    float seconds = 0;            ///< that it takes; 0 without a clock
    bool hasReachedNext = false;  ///< the next stop, which was on the way
};

/// Follows the roads that lead straight ahead for some miles, from each place of a stop. A walk ends early
/// where it is not clear which road leads on, or where the driver may not go on. Throws when the network
/// cannot be read.
std::vector<SStraightWalk> AdvanceStop(const SStopPosition& from, double miles, const SStopPosition& next,
                                       const SWalkRules& rules, CStreetMap& map);
