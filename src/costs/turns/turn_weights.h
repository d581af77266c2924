#pragma once

#include <array>
#include <string>

/// What turning costs, in the unit of the cost to which it is added: straight on, left, right, round, and
/// where an edge has no direction. A negative one bans all turns of its kind.
using CTurnWeightsI = std::array<float, 5>;

inline constexpr CTurnWeightsI kCommonTurnWeights{0, 10, 5, 15, 0};

/// The common weights, except those that the section "TurnWeights" of an ini file replaces.
CTurnWeightsI LoadTurnWeights(const std::u16string& path);
