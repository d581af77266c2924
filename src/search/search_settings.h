#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "costs/turns/turn_weights.h"

/// Keeps routes off the edges that a weight marks.
struct CRouterRestrictionI {
    enum class Kind : uint8_t {
        prohibit,
        avoid,  ///< used only where nothing else leads on, first at stops and then everywhere
    };

    std::u16string weight;  ///< of edges, of turns or of both; otherwise the restriction is ignored
    Kind kind = Kind::prohibit;
    std::optional<float> parameter{};  ///< for weights that mark edges with values above or below a limit

    bool operator==(const CRouterRestrictionI&) const = default;
};

/// Where a driver may turn round at a junction. Hosts know the numbers.
enum class UTurns : uint32_t {
    never = 0,
    always = 1,
    atDeadEnds = 2,  ///< only where no other way leads on
};

/// When a search has seen enough of a level to go on in the next higher one.
struct SSolverLevelParams {
    uint32_t areaMin = 300;  ///< edges that each wave has come to
    uint32_t exitsMin = 5;   ///< junctions at which each has found a way up
    /// The edges that the search would come to if it went on to the end; with fewer it stays. The highest
    /// number keeps it there always.
    uint32_t areaMax = 10000;
};

/// What counts for a search, from its first leg to its last.
struct SSearchSettings {
    std::u16string impedance;     ///< the weight whose sum is to be least
    std::u16string timeWeight{};  ///< the travel times by which clocks run
    /// Turn bans count when one of them is on a weight of turns.
    std::vector<CRouterRestrictionI> restrictions{};
    UTurns uTurns = UTurns::always;
    CTurnWeightsI turnCosts = kCommonTurnWeights;  ///< not counted for routes by length
    /// Whether speeds and preferences are those of the dataset. Otherwise a search finds out whether the
    /// roads above are dear now.
    bool hasUsualCosts = true;
    /// What to multiply the costs of edges by, for each level. Without a function, costs stay as they are.
    std::vector<std::function<double(uint32_t edge)>> edgeFactors{};
    std::vector<SSolverLevelParams> levels{};  ///< the common ones for a level without
    /// Solvers keep what they read of a level for the next search, up to so many edges at junctions: those of
    /// four million streets, from both ends of routes. These take some hundred megabytes.
    size_t mostEdgesKept = size_t{16} << 20;

    SSolverLevelParams GetLevelParams(uint32_t level) const {
        return level < levels.size() ? levels[level] : SSolverLevelParams{};
    }
};
