/*
 * Supplies turn manoeuvres for towns, as rows of edges that are driven one after another. They are
 * either drawn at random along connected streets or made from the bans that a town already has.
 */
#include "search/manoeuvres.h"

#include <algorithm>
#include <utility>

namespace {

// Even edges run from the lower to the upper junction, odd ones back. Edge 5 is street 2
// backwards, so it starts at the upper one.
uint32_t GetEnd(const writer::NumberedNetwork& town, uint32_t edge, bool isStart) {
    const writer::Edge& street = town.edges[edge / 2];
    return (edge % 2 == 0) == isStart ? street.lower : street.upper;
}

}  // namespace

// The least length may be 4 at most, or the range for the random length breaks down. The same
// manoeuvre can come twice.
std::vector<writer::Manoeuvre> MakeManoeuvres(const writer::NumberedNetwork& town, size_t count, size_t least,
                                              std::mt19937& random) {
    std::vector<std::vector<uint32_t>> leaving(town.network.junctions.size());
    for (uint32_t edge = 0; edge < 2 * town.edges.size(); ++edge)
        leaving[GetEnd(town, edge, true)].push_back(edge);
    constexpr size_t kMost = 4;
    std::vector<writer::Manoeuvre> manoeuvres;
    while (manoeuvres.size() < count) {
        writer::Manoeuvre way{static_cast<uint32_t>(random() % (2 * town.edges.size()))};
        for (const size_t length = least + random() % (kMost - least + 1); way.size() < length;) {
            // Never empty, as the opposite edge of the same street leaves from there.
            const std::vector<uint32_t>& next = leaving[GetEnd(town, way.back(), false)];
            way.push_back(next[random() % next.size()]);
        }
        const auto turnsRound = [](uint32_t a, uint32_t b) { return a / 2 == b / 2; };
        if (std::ranges::adjacent_find(way, turnsRound) == way.end()) manoeuvres.push_back(way);
    }
    return manoeuvres;
}

std::vector<writer::Manoeuvre> TakeBans(writer::NumberedNetwork& town) {
    std::vector<writer::Manoeuvre> manoeuvres;
    // Empties the list of the town, so that its bans live on just as manoeuvres.
    for (const writer::TurnBan& ban : std::exchange(town.network.bans, {}))
        for (const int from : {2 * ban.fromStreet, 2 * ban.fromStreet + 1})
            for (const int to : {2 * ban.toStreet, 2 * ban.toStreet + 1}) {
                const writer::Manoeuvre way{static_cast<uint32_t>(from), static_cast<uint32_t>(to)};
                // Of the four pairs of directions, those remain where the second edge starts at
                // the end of the first. Streets that meet at both ends give two.
                if (GetEnd(town, way[0], false) == GetEnd(town, way[1], true)) manoeuvres.push_back(way);
            }
    return manoeuvres;
}
