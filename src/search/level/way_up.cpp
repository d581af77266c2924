/*
 * Compares a level with the one above it and stores whether searches may climb. The constructor
 * first checks that the cost weight and the restrictions are matched above, then compares sampled
 * costs per length, and last settles what it can for searches by the clock. What it cannot settle
 * cheaply it puts off: timedWeights_ keeps the weights to look at, and the first call of
 * IsOpenByClock finds the answer and stores it.
 */
#include "search/level/way_up.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "framework/object/error.h"
#include "framework/text/compare.h"

namespace {

const CNetWeightInfoI* FindWeight(const CNetworkLevelI& level, std::u16string_view name) {
    const std::optional<uint32_t> weight = level.GetWeights().FindWeight(name);
    return weight ? &level.GetWeights().GetWeight(*weight) : nullptr;
}

// A weight that is listed above but has no `edge` part does not count as known.
bool KnowsCost(const CNetworkLevelI& upper, std::u16string_view name) {
    const CNetWeightInfoI* cost = FindWeight(upper, name);
    return cost && cost->edge;
}

/// The topology of a level may tell that it has no one-way streets, or no banned turns.
bool IsDeclaredAbsent(std::u16string_view restriction, CNetworkLevelI& level) {
    const CTopoBlockReaderImpl& topology = level.GetTopology().GetFile();
    // Absence can be shown for these two names only; any other restriction gives false, which
    // keeps searches below. For turns a clear flag is not enough, the level must have no turns
    // index either.
    if (StrEqualNoCase(restriction, u"OneWay")) return !topology.GetTopologyFlag0();
    return StrEqualNoCase(restriction, u"TurnRestriction") && !topology.GetTopologyFlag1() &&
           !level.GetTurns();
}

bool KnowsRestriction(CNetworkLevelI& upper, CNetworkLevelI& level, std::u16string_view name) {
    const CNetWeightInfoI* here = FindWeight(level, name);
    if (!here) return true;
    const bool hasLongTurns = here->turn && level.GetTurns() && level.GetTurns()->GetTurnCount() > 0;
    // Bans on this level's turns would be lost above without a turns index there, even if the
    // weight itself exists.
    if (hasLongTurns && !upper.GetTurns()) return false;
    const CNetWeightInfoI* above = FindWeight(upper, name);
    if (!above) return IsDeclaredAbsent(name, upper);
    // The upper weight may hold more than the lower one, but not less: with edge and turn parts
    // here and only an edge part above, the answer is false.
    return above->type == here->type && (above->edge || !here->edge) && (above->turn || !here->turn);
}

/// Some edges from all over a level.
std::vector<uint32_t> PickEdges(const CNetworkLevelI& level) {
    constexpr uint64_t kPlaces = 16;
    constexpr uint64_t kEdgesPerPlace = 256;
    const uint64_t count = level.GetEdgeCount();
    std::vector<uint32_t> edges;
    for (uint64_t place = 0; place < kPlaces; ++place) {
        // The ranges adjoin, so no edge is picked twice. With 100000 edges, place 1 spans 6250 to
        // 12499 and gives 6250 to 6505; with 10 edges, some places are empty and all 10 are
        // picked.
        const uint64_t first = count * place / kPlaces;
        const uint64_t next = count * (place + 1) / kPlaces;
        for (uint64_t edge = first; edge < std::min(next, first + kEdgesPerPlace); ++edge)
            edges.push_back(static_cast<uint32_t>(edge));
    }
    return edges;
}

/// What the usual one of some edges costs by the mile. None without any that can be driven.
template <class IsWanted>
std::optional<double> GetUsualCost(CNetworkLevelI& level, const CWeightEvaluator& weights,
                                   IsWanted isWanted) {
    const uint32_t length = level.GetWeights().FindWeight(weight_name::kLength).value();
    std::vector<double> costs;
    for (const uint32_t edge : PickEdges(level))
        TryRun([&] {  // a street whose values cannot be read may be far from all routes
            if (!isWanted(edge)) return;
            const double cost = weights.GetEdgeCost(edge) / level.GetEdgeValue(edge, length);
            // Closed edges cost infinity, and a length of zero gives infinity or NaN. Neither may
            // shift the middle.
            if (std::isfinite(cost)) costs.push_back(cost);
        });
    if (costs.empty()) return std::nullopt;
    // For an even number this is the upper of the two middle costs: of 4, the third smallest.
    const auto middle = costs.begin() + static_cast<ptrdiff_t>(costs.size() / 2);
    std::ranges::nth_element(costs, middle);
    return *middle;
}

/// Whether the usual road above costs more by the mile than the usual street that is part of none.
bool AreDearerAbove(CNetworkLevelI& upper, CNetworkLevelI& level, const SSearchSettings& settings,
                    const CWeightEvaluator& weights) {
    constexpr double kRounding = 1.01;
    const std::optional<double> above =
        GetUsualCost(upper, CWeightEvaluator(upper, settings), [](uint32_t) { return true; });
    const std::optional<double> others =
        GetUsualCost(level, weights, [&](uint32_t edge) { return !level.MapToUpperLevel(edge); });
    // If others cost 2.0, 2.01 above still passes, but 2.03 does not. Without a sample on either
    // side nothing counts as dearer.
    return above && others && *above > kRounding * *others;
}

}  // namespace

CWayUp::CWayUp(CNetworkLevelI& level, const SSearchSettings& settings, const CWeightEvaluator& weights)
    : level_(level) {
    CNetworkLevelI* const upper = level.GetUpperLevel();
    const uint32_t areaMax = settings.GetLevelParams(level.GetLevelIndex()).areaMax;
    if (!upper || areaMax == std::numeric_limits<uint32_t>::max()) return;
    // The order matters: AreDearerAbove builds an evaluator for the upper level, which fails
    // without the impedance that KnowsCost has just found. It also reads many edges, so it comes
    // last.
    isOpen_ = KnowsCost(*upper, settings.impedance) &&
              std::ranges::all_of(settings.restrictions,
                                  [&](const CRouterRestrictionI& restriction) {
                                      return KnowsRestriction(*upper, level, restriction.weight);
                                  }) &&
              (settings.hasUsualCosts || !AreDearerAbove(*upper, level, settings, weights));
    if (!isOpen_ || !KnowsCost(*upper, settings.timeWeight)) return;
    isOpenByClock_ = !weights.DependsOnTime();
    // Returns with a settled answer: true if nothing depends on the time, false if only this level
    // has time zones.
    if (*isOpenByClock_ || (level.HasTimeZones() && !upper->HasTimeZones())) return;
    isOpenByClock_.reset();
    timedWeights_ = {settings.impedance, settings.timeWeight};
    for (const CRouterRestrictionI& restriction : settings.restrictions)
        timedWeights_.push_back(restriction.weight);
}

bool CWayUp::IsOpenByClock() {
    if (!isOpenByClock_)
        isOpenByClock_ = std::ranges::all_of(timedWeights_, [&](const std::u16string& weight) {
            return level_.GetTimesAbove().AreKnown(weight);
        });
    return *isOpenByClock_;
}
