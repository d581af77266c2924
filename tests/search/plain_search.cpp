/*
 * Finds the least cost between departures and arrivals by lengthening ways edge by edge, cheapest
 * first, on a single level, and adds up what a given route costs by the same rules. Edge and turn
 * costs share one convention: infinity means closed, so a sum with any closed part is closed too.
 * Street n gives edge 2n as drawn and 2n + 1 back, hence edge ^ 1 is the opposite direction and
 * edge / 2 the street.
 */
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
    // An edge in closed is shut only when driven whole; shorter stretches from or to a stop remain
    // open. A barrier shuts each stretch that holds it, ends included: one at 50 shuts 0 to 50 but
    // not 60 to 100. Bit 0 of the code opens the edge as drawn and bit 1 the way back.
    if (from == 0 && to == 100 && town_.closed.contains(edge)) return kClosed;
    const auto barrier = town_.barriers.find(edge);
    const bool isBarred = barrier != town_.barriers.end() && from <= barrier->second && barrier->second <= to;
    const bool isOpen = town_.streets.edges[edge / 2].code >> edge % 2 & 1;
    return isOpen && !isBarred && from <= to ? town_.costs[edge] * (to - from) / 100 : kClosed;
}

float PlainSearch::GetKindCost(uint32_t from, uint32_t to) const {
    // Both angles are those of edges that leave the junction, so the arriving edge is looked up by
    // its opposite. Without angles only turning round can be told from other turns.
    const TurnKind kind = !town_.angles.empty() ? kTurnKinds[town_.angles[from ^ 1]][town_.angles[to]]
                          : to == (from ^ 1)    ? TurnKind::uTurn
                                                : TurnKind::unknown;
    return settings_.turnCosts[static_cast<size_t>(kind)];
}

bool PlainSearch::IsBanned(uint32_t from, uint32_t to) const {
    // A negative cost bans a whole kind of turn. The listed bans compare streets and not
    // directions.
    return GetKindCost(from, to) < 0 ||
           std::ranges::any_of(town_.streets.network.bans, [&](const writer::TurnBan& ban) {
               return ban.fromStreet == static_cast<int>(from / 2) &&
                      ban.toStreet == static_cast<int>(to / 2);
           });
}

bool PlainSearch::IsDeadEnd(uint32_t edge) const {
    for (uint32_t next = 0; next < edges_.size(); ++next)
        if (edges_[next].from == edges_[edge].to && next != (edge ^ 1) && GetCost(next) < kClosed &&
            !IsBanned(edge, next) && (town_.avoided.contains(edge) || !town_.avoided.contains(next)))
            return false;
    return true;
}

double PlainSearch::GetTurnCost(uint32_t from, uint32_t to) const {
    const bool isUTurn = to == (from ^ 1);
    // Turns with negative costs end here, so what is returned below is never negative. The search
    // needs that to take ways in order of cost.
    if (edges_[from].to != edges_[to].from || IsBanned(from, to)) return kClosed;
    if (isUTurn && settings_.uTurns == UTurns::never) return kClosed;
    if (isUTurn && settings_.uTurns == UTurns::atDeadEnds && !IsDeadEnd(from)) return kClosed;
    return GetKindCost(from, to);
}

/// Whether a way ends with a banned manoeuvre.
bool PlainSearch::DrivesBanned(const writer::Manoeuvre& way) const {
    return std::ranges::any_of(town_.banned, [&](const writer::Manoeuvre& banned) {
        // Compares from the last edge backwards. The sizes come first, since equal would otherwise
        // read past the start of a shorter way.
        return banned.size() <= way.size() && std::equal(banned.rbegin(), banned.rend(), way.rbegin());
    });
}

double PlainSearch::FindLeastCost(std::span<const SWavePoint> departures,
                                  std::span<const SWavePoint> arrivals) const {
    // A way keeps one edge less than this: with a ban of three edges, the last two are kept and
    // the next one completes the comparison.
    size_t longest = 2;
    for (const writer::Manoeuvre& banned : town_.banned)
        longest = std::max(longest, banned.size());
    double least = kClosed;
    // Ways by what they cost. Where one leads on depends only on its last edges, so the others are left out.
    std::set<std::pair<double, writer::Manoeuvre>> queue;
    std::set<writer::Manoeuvre> known;
    for (const SWavePoint& start : departures) {
        writer::Manoeuvre way{start.edge};
        // The first of drivenBefore is the edge just before the start, so putting each in front
        // gives the order of driving.
        for (size_t i = 0; i < start.drivenBefore.size() && way.size() + 1 < longest; ++i)
            way.insert(way.begin(), start.drivenBefore[i]);
        queue.insert({start.cost + GetCost(start.edge, start.percent, 100), way});
        for (const SWavePoint& end : arrivals)
            if (start.edge == end.edge)
                least =
                    std::min(least, start.cost + GetCost(end.edge, start.percent, end.percent) + end.cost);
    }
    // Queued costs include the last edge up to its end, so no way still waiting can beat an
    // arrival that costs no more. When only closed ways are left, infinity is not less than
    // infinity and the loop ends as well.
    while (!queue.empty() && queue.begin()->first < least) {
        const auto [cost, way] = queue.extract(queue.begin()).value();
        // The queue is sorted by cost, so a way is first taken out at its cheapest and later
        // copies can go.
        if (!known.insert(way).second) continue;
        for (uint32_t next = 0; next < edges_.size(); ++next) {
            if (edges_[next].from != edges_[way.back()].to) continue;
            writer::Manoeuvre longer = way;
            longer.push_back(next);
            const double entryCost = cost + GetTurnCost(way.back(), next);
            if (entryCost == kClosed || DrivesBanned(longer)) continue;
            for (const SWavePoint& end : arrivals)
                if (end.edge == next)
                    least = std::min(least, entryCost + GetCost(next, 0, end.percent) + end.cost);
            // Shortened only after the check for bans, which needs the full length.
            if (longer.size() == longest) longer.erase(longer.begin());
            queue.insert({entryCost + GetCost(next), std::move(longer)});
        }
    }
    return least;
}

double PlainSearch::Drive(const CResultPath& path) const {
    double cost = 0;
    for (size_t i = 0; i < path.size(); ++i) {
        const SResultPathElement& part = path[i];
        if (i > 0) cost += GetTurnCost(path[i - 1].edge, part.edge);
        // Only the first part may begin and only the last may end within an edge; any other gap
        // makes the route closed. An empty path costs 0.
        const bool isWhole = (i == 0 || part.from == 0) && (i + 1 == path.size() || part.to == 100);
        if (!isWhole) return kClosed;
        cost += GetCost(part.edge, part.from, part.to);
    }
    return cost;
}
