#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "network/writer/levels.h"

namespace writer {

/// The junctions of the lower level from which a search may go on in the upper one (.xts).
std::vector<std::byte> WriteJunctionExits(const LevelMap& map, const NumberedNetwork& lower);

/// To which streets of the upper level those of the lower one belong (.imc).
std::vector<std::byte> WriteUpperLevelMap(const LevelMap& map, uint32_t entriesPerBlock = 1000);

struct LowerMapsLayout {
    uint32_t junctionsPerBlock = 1000;
    uint32_t streetsPerBlock = 1000;
    bool hasStreets = true;
};
/// Which junctions and streets of the lower level those of the upper one are (.ulc).
std::vector<std::byte> WriteLowerLevelMaps(const LevelMap& map, const LowerMapsLayout& layout = {});

}  // namespace writer
