#include "search/plain_search.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kClosed = std::numeric_limits<double>::infinity();

}  // namespace

PlainSearch::PlainSearch(const PlainTown& town, const SSearchSettings& settings)
    : town_(town), settings_(settings) {
    for (const writer::Edge& street : town.streets.edges) {
        edges_.push_back({street.lower, street.upper});
        edges_.push_back({street.upper, street.lower});
    }
}

double PlainSearch::GetCost(uint32_t edge, float from, float to) const {
    if (from == 0 && to == 100 && town_.closed.contains(edge)) return kClosed;
    const auto barrier = town_.barriers.find(edge);
    const bool isBarred = barrier != town_.barriers.end() && from <= barrier->second && barrier->second <= to;
    const bool isOpen = town_.streets.edges[edge / 2].code >> edge % 2 & 1;
    return isOpen && !isBarred && from <= to ? town_.costs[edge] * (to - from) / 100 : kClosed;
}

bool PlainSearch::IsBanned(uint32_t from, uint32_t to) const {
    return std::ranges::any_of(town_.streets.network.bans, [&](const writer::TurnBan& ban) {
        return ban.fromStreet == static_cast<int>(from / 2) && ban.toStreet == static_cast<int>(to / 2);
    });
}

bool PlainSearch::IsDeadEnd(uint32_t edge) const {
    for (uint32_t next = 0; next < edges_.size(); ++next)
        if (edges_[next].from == edges_[edge].to && next != (edge ^ 1) && GetCost(next) < kClosed &&
            !IsBanned(edge, next))
            return false;
    return true;
}

double PlainSearch::GetTurnCost(uint32_t from, uint32_t to) const {
    const bool isUTurn = to == (from ^ 1);
    if (edges_[from].to != edges_[to].from || IsBanned(from, to)) return kClosed;
    if (isUTurn && settings_.uTurns == UTurns::never) return kClosed;
    if (isUTurn && settings_.uTurns == UTurns::atDeadEnds && !IsDeadEnd(from)) return kClosed;
    const TurnKind kind = !town_.angles.empty() ? kTurnKinds[town_.angles[from ^ 1]][town_.angles[to]]
                          : isUTurn             ? TurnKind::uTurn
                                                : TurnKind::unknown;
    return settings_.turnCosts[static_cast<size_t>(kind)];
}

double PlainSearch::FindLeastCost(std::span<const SWavePoint> departures,
                                  std::span<const SWavePoint> arrivals) const {
    // As far as to the end of each edge.
    std::vector<double> costs(edges_.size(), kClosed);
    for (const SWavePoint& start : departures)
        costs[start.edge] = std::min(costs[start.edge], start.cost + GetCost(start.edge, start.percent, 100));
    const auto enter = [&](uint32_t edge) {
        double least = kClosed;
        for (uint32_t from = 0; from < edges_.size(); ++from)
            if (costs[from] < least) least = std::min(least, costs[from] + GetTurnCost(from, edge));
        return least;
    };
    for (bool isBetter = true; isBetter;) {
        isBetter = false;
        for (uint32_t edge = 0; edge < edges_.size(); ++edge) {
            const double cost = enter(edge) + GetCost(edge);
            if (cost >= costs[edge]) continue;
            costs[edge] = cost;
            isBetter = true;
        }
    }
    double least = kClosed;
    for (const SWavePoint& end : arrivals) {
        least = std::min(least, enter(end.edge) + GetCost(end.edge, 0, end.percent) + end.cost);
        for (const SWavePoint& start : departures)
            if (start.edge == end.edge)
                least =
                    std::min(least, start.cost + GetCost(end.edge, start.percent, end.percent) + end.cost);
    }
    return least;
}

double PlainSearch::Drive(const CResultPath& path) const {
    double cost = 0;
    for (size_t i = 0; i < path.size(); ++i) {
        const SResultPathElement& part = path[i];
        if (i > 0) cost += GetTurnCost(path[i - 1].edge, part.edge);
        const bool isWhole = (i == 0 || part.from == 0) && (i + 1 == path.size() || part.to == 100);
        if (!isWhole) return kClosed;
        cost += GetCost(part.edge, part.from, part.to);
    }
    return cost;
}
