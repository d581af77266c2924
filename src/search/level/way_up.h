#pragma once

#include <cstdint>

#include "search/level/weight_evaluator.h"

/// Which searches may go on in the next higher level.
enum class WayUp : uint8_t {
    none,
    withoutClock,  ///< those that do not ask what holds at some time
    always,
};

/// A search goes up only to a level that knows all that is in force below, or it would drive there as if
/// nothing were closed. And it stays where the roads above cost more by the mile than the others, as when a
/// host dislikes them. `weights` are those of the search's own level.
WayUp FindWayUp(CNetworkLevelI& level, const SSearchSettings& settings, const CWeightEvaluator& weights);
