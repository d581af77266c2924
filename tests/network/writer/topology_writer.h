#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "network/writer/numbering.h"

namespace writer {

/// What the end of a topology file says of the level.
enum TopologyFlags : uint32_t {
    kNoOneWayData = 1,
    kNoTurnBans = 2,
    kOneWayIsOptional = 4,
};

/// The topology file (.tpc) of a level.
std::vector<std::byte> WriteTopology(const NumberedNetwork& town, uint32_t flags = 0);

}  // namespace writer
