#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "network/writer/levels.h"

namespace writer {

/// The directed edges of the lowest level that may not be driven one after another.
using Manoeuvre = std::vector<uint32_t>;

struct TurnLayout {
    uint32_t turnsPerBlock = 1000;
    uint32_t recordsPerBlock = 1000;
    bool hasLongLists = false;                  ///< the older version
    std::vector<uint32_t> edgesWithoutTurns{};  ///< that have an empty list all the same
    bool hasLowerTurns = true;                  ///< turns tell which ones they are on the level below
};

/// The turn file (.tur) of a network. `maps` lead from the lowest level up.
std::vector<std::byte> WriteTurns(const std::vector<Manoeuvre>& manoeuvres,
                                  const std::vector<LevelMap>& maps = {}, const TurnLayout& layout = {});

}  // namespace writer
