#pragma once

#include <map>
#include <set>
#include <span>
#include <vector>

#include "network/writer/numbering.h"
#include "network/writer/turn_writer.h"
#include "search/result_path.h"
#include "search/search_settings.h"
#include "search/waves/simple_wave.h"

/// What is needed to know of a town to find the cheapest routes.
struct PlainTown {
    const writer::NumberedNetwork& streets;
    std::vector<double> costs;  ///< of each edge
    std::vector<AngleClass>
        angles{};  ///< at which edges leave their junctions; without them only U-turns cost
    std::map<uint32_t, float> barriers{};     ///< by edge, in percent of its length
    std::set<uint32_t> closed{};              ///< edges that may not be driven from end to end, only in part
    std::vector<writer::Manoeuvre> banned{};  ///< for FindLeastCost
    std::set<uint32_t> avoided{};             ///< edges that lead on from each other only
};

/// Finds routes in the plainest and slowest way, over all that can be driven.
class PlainSearch {
public:
    PlainSearch(const PlainTown& town, const SSearchSettings& settings);

    /// Infinite when there is no way.
    double FindLeastCost(std::span<const SWavePoint> departures, std::span<const SWavePoint> arrivals) const;
    /// Drives a path again and answers what it costs. Infinite when it is broken or drives what is not
    /// allowed.
    double Drive(const CResultPath& path) const;

private:
    struct Edge {
        uint32_t from;
        uint32_t to;
    };

    double GetCost(uint32_t edge, float from = 0, float to = 100) const;
    float GetKindCost(uint32_t from, uint32_t to) const;  ///< of a turn of that kind; negative when banned
    double GetTurnCost(uint32_t from, uint32_t to) const;
    bool IsBanned(uint32_t from, uint32_t to) const;
    bool IsDeadEnd(uint32_t edge) const;
    bool DrivesBanned(const writer::Manoeuvre& way) const;

    const PlainTown& town_;
    const SSearchSettings& settings_;
    std::vector<Edge> edges_{};
};
