#pragma once

#include <cstdint>
#include <vector>

#include "network/writer/numbering.h"

namespace writer {

/// Highways and major roads.
bool IsFast(const Street& street);
/// The fast roads of a network, or others. Where a road only goes on, there is no junction.
Network MakeUpperLevel(const Network& network, bool (*isWanted)(const Street& street) = IsFast);

/// The fast roads of MakeNine. Its junctions 0 to 4 are 0, 2, 5, 8 and 6 there:
///
///     4 -- -- 1 -- -- 3
///     |               2
///     0               2
///     |               3
///     0               1
Network MakeUpperNine();

/// How the streets of a level lie along those of the level below.
struct LevelMap {
    /// A street below, and which part of the upper one it covers.
    struct Piece {
        uint32_t street = 0;
        bool runsTheSameWay = false;  ///< direction 0 of both
        uint32_t from = 0;  ///< in kPositionScale-ths of a percent along direction 0 of the upper street
        uint32_t to = 0;
    };

    std::vector<uint32_t> junctions;          ///< below, for each of the upper level
    std::vector<std::vector<Piece>> streets;  ///< the pieces of each upper street along its direction 0
};
inline constexpr uint32_t kPositionScale = 1000;

/// Finds out by where the streets are drawn. Throws std::runtime_error for one that is not drawn along
/// streets of the level below.
LevelMap MapLevels(const NumberedNetwork& upper, const NumberedNetwork& lower);

}  // namespace writer
