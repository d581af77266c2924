#pragma once

#include <cstdint>
#include <optional>
#include <random>
#include <vector>

#include "blockdb/storage/writer/network.h"

namespace writer {

struct LayoutOptions {
    uint32_t junctionsPerBlock = 1000;
    uint32_t recordsPerBlock = 1000;  ///< of the street table
    uint32_t weightsPerBlock = 4096;
    bool keepOrder = false;  ///< junctions and streets keep the numbers that the description gives them
};

/// A street as the files of a level know it. Direction 0 runs from the lower junction number to the higher
/// one.
struct Edge {
    enum Direction : uint8_t {
        open0 = 1,
        open1 = 2,
        drawn0 = 4,  ///< direction 0 is the one in which the street is drawn
    };

    uint32_t lower = 0;
    uint32_t upper = 0;
    uint8_t code = 0;
    uint32_t block = 0;  ///< of the lower junction
};

/// A network under the numbers that all its files share.
struct NumberedNetwork {
    Network network;
    LayoutOptions layout;
    std::vector<Edge> edges;  ///< of each street

    uint32_t BlockOf(uint32_t junction) const { return junction / layout.junctionsPerBlock; }
    /// None unless its streets share exactly one.
    std::optional<uint32_t> JunctionOf(const TurnBan& ban) const;
};

/// Neighbouring junctions get near numbers, and streets follow their lower junction: so blocks hold what lies
/// together. Throws std::runtime_error for numbers of junctions or streets that are not there, and for a turn
/// ban without a junction of its own: files would extend it to every junction that its streets share.
NumberedNetwork NumberNetwork(Network network, const LayoutOptions& layout = {});

/// Bans turns between pairs of streets as chance picks them, where the two share one junction.
void BanTurns(Network& network, int pairs, std::mt19937& random);

/// Nine junctions in three columns and three rows, numbered from the south-west, with two one-way streets
/// and a ban on turning from street 0 onto street 8:
///
///     6 -- 4 -- 7 -- 5 -- 8
///     |         |         |
///     7         9        11
///     |         |         |
///     3 -- 2 -- 4 -- 3 -- 5
///     |         ^         |
///     6         8        10
///     |         |         v
///     0 -- 0 -- 1 -- 1 -- 2
Network MakeNine();

/// Blocks of different sizes in each file, so that whoever mixes them up is found out.
inline constexpr LayoutOptions kNineLayout{
    .junctionsPerBlock = 4, .recordsPerBlock = 5, .weightsPerBlock = 7, .keepOrder = true};

}  // namespace writer
