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

bool KnowsCost(const CNetworkLevelI& upper, std::u16string_view name) {
    const CNetWeightInfoI* cost = FindWeight(upper, name);
    return cost && cost->edge;
}

/// The topology of a level may tell that it has no one-way streets, or no banned turns.
bool IsDeclaredAbsent(std::u16string_view restriction, CNetworkLevelI& level) {
    const CTopoBlockReaderImpl& topology = level.GetTopology().GetFile();
    if (StrEqualNoCase(restriction, u"OneWay")) return !topology.GetTopologyFlag0();
    return StrEqualNoCase(restriction, u"TurnRestriction") && !topology.GetTopologyFlag1() &&
           !level.GetTurns();
}

bool KnowsRestriction(CNetworkLevelI& upper, CNetworkLevelI& level, std::u16string_view name) {
    const CNetWeightInfoI* here = FindWeight(level, name);
    if (!here) return true;
    const bool hasLongTurns = here->turn && level.GetTurns() && level.GetTurns()->GetTurnCount() > 0;
    if (hasLongTurns && !upper.GetTurns()) return false;
    const CNetWeightInfoI* above = FindWeight(upper, name);
    if (!above) return IsDeclaredAbsent(name, upper);
    return above->type == here->type && (above->edge || !here->edge) && (above->turn || !here->turn);
}

/// Some edges from all over a level.
std::vector<uint32_t> PickEdges(const CNetworkLevelI& level) {
    constexpr uint64_t kPlaces = 16;
    constexpr uint64_t kEdgesPerPlace = 256;
    const uint64_t count = level.GetEdgeCount();
    std::vector<uint32_t> edges;
    for (uint64_t place = 0; place < kPlaces; ++place) {
        const uint64_t first = count * place / kPlaces;
        const uint64_t next = count * (place + 1) / kPlaces;
        for (uint64_t edge = first; edge < std::min(next, first + kEdgesPerPlace); ++edge)
            edges.push_back(static_cast<uint32_t>(edge));
    }
    return edges;
}

/// Whether a level knows what a weight is at certain times. A timetable may have rows of streets of the lower
/// one only.
bool KnowsTimes(CNetworkLevelI& upper, CNetworkLevelI& level, std::u16string_view name) {
    const std::optional<uint32_t> here = level.GetWeights().FindWeight(name);
    const std::optional<uint32_t> above = upper.GetWeights().FindWeight(name);
    if (!here || !above) return true;
    const CNetWeightInfoI& wanted = level.GetWeights().GetWeight(*here);
    if (wanted.turnAtTime && !upper.GetWeights().GetWeight(*above).turnAtTime) return false;
    if (!wanted.edgeAtTime) return true;
    bool lacksTimes = false;
    for (const uint32_t edge : PickEdges(level)) {
        if (!level.IsTimed(edge, *here)) continue;
        const std::optional<SEdgeStretch<float>> road = level.MapToUpperLevel(edge);
        if (road && upper.IsTimed(road->edge, *above)) return true;
        lacksTimes |= road.has_value();
    }
    return !lacksTimes;
}

double GetMedian(std::vector<double>& numbers) {
    const auto middle = numbers.begin() + static_cast<ptrdiff_t>(numbers.size() / 2);
    std::ranges::nth_element(numbers, middle);
    return *middle;
}

/// Whether the usual road above costs more by the mile than the usual one of the others.
bool AreDearerAbove(CNetworkLevelI& level, const CWeightEvaluator& weights) {
    constexpr double kRounding = 1.01;
    const uint32_t length = level.GetWeights().FindWeight(weight_name::kLength).value();
    std::vector<double> above;
    std::vector<double> others;
    for (const uint32_t edge : PickEdges(level))
        TryRun([&] {  // a street whose values cannot be read may be far from all routes
            const double cost = weights.GetEdgeCost(edge) / level.GetEdgeValue(edge, length);
            if (std::isfinite(cost)) (level.MapToUpperLevel(edge) ? above : others).push_back(cost);
        });
    return !above.empty() && !others.empty() && GetMedian(above) > kRounding * GetMedian(others);
}

}  // namespace

WayUp FindWayUp(CNetworkLevelI& level, const SSearchSettings& settings, const CWeightEvaluator& weights) {
    CNetworkLevelI* const upper = level.GetUpperLevel();
    const uint32_t areaMax = settings.GetLevelParams(level.GetLevelIndex()).areaMax;
    if (!upper || areaMax == std::numeric_limits<uint32_t>::max()) return WayUp::none;

    const auto knowsRestrictions = [&](auto knows) {
        return std::ranges::all_of(settings.restrictions, [&](const CRouterRestrictionI& restriction) {
            return knows(*upper, level, restriction.weight);
        });
    };
    if (!KnowsCost(*upper, settings.impedance) || !knowsRestrictions(KnowsRestriction)) return WayUp::none;
    if (!settings.hasUsualCosts && AreDearerAbove(level, weights)) return WayUp::none;

    if (!KnowsCost(*upper, settings.timeWeight)) return WayUp::withoutClock;
    if (!weights.DependsOnTime()) return WayUp::always;
    const bool knowsTimes = (upper->HasTimeZones() || !level.HasTimeZones()) &&
                            KnowsTimes(*upper, level, settings.impedance) &&
                            KnowsTimes(*upper, level, settings.timeWeight) && knowsRestrictions(KnowsTimes);
    return knowsTimes ? WayUp::always : WayUp::withoutClock;
}
