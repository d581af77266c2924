/*
 * Turns the search settings into costs for the edges and turns of one level. The constructor looks
 * up the weights and sorts each restriction into rules that prohibit edges, avoid edges or ban
 * turns; the queries then read level values and test them against these rules. Queries for many
 * edges use the usual values and read them weight by weight, while those with a time read one edge
 * at that time. A closed edge or banned turn shows up as an infinite cost, so callers need no
 * separate flag.
 */
#include "search/level/weight_evaluator.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/text/compare.h"

namespace {

uint32_t FindWeight(const CNetworkLevelI& level, std::u16string_view name) {
    const std::optional<uint32_t> weight = level.GetWeights().FindWeight(name);
    RequireFound(weight);
    return *weight;
}

/// Routes by length may drive edges without a travel time, which take none.
float ToSeconds(double time) {
    // Negative times and NaN fail the comparison too and give 0, but an infinite time stays
    // infinite.
    return time > 0 ? static_cast<float>(time) : 0;
}

}  // namespace

CWeightEvaluator::CWeightEvaluator(CNetworkLevelI& level, const SSearchSettings& settings)
    : level_(level),
      impedance_(FindWeight(level, settings.impedance)),
      travelTime_(level.GetWeights().FindWeight(settings.timeWeight)) {
    RequireFound(level.GetWeights().GetWeight(impedance_).edge != nullptr);
    // There may be fewer factors than levels. Without one, factor_ stays empty and ComputeCost
    // multiplies by 1.
    if (level.GetLevelIndex() < settings.edgeFactors.size())
        factor_ = settings.edgeFactors[level.GetLevelIndex()];
    for (const CRouterRestrictionI& restriction : settings.restrictions)
        AddRule(restriction);
    // Routes by length leave here, so turnCosts_ and hasTurnAngles_ keep their initial values
    // whatever the settings say about turns.
    if (StrEqualNoCase(settings.impedance, weight_name::kLength)) return;
    hasTurnAngles_ = level.HasTurnAngles();
    // The order of the arguments to max matters: a NaN cost becomes 0 this way, but would stay NaN
    // the other way round.
    std::ranges::transform(settings.turnCosts, turnCosts_.begin(),
                           [](float cost) { return cost < 0 ? kNoWay : std::max(0.0F, cost); });
}

void CWeightEvaluator::AddRule(const CRouterRestrictionI& restriction) {
    const std::optional<uint32_t> index = level_.GetWeights().FindWeight(restriction.weight);
    // Searches only come to a higher level without the weight when nothing is closed there.
    if (!index && level_.GetLevelIndex() > 0) return;
    RequireFound(index);
    const CNetWeightInfoI& weight = GetWeight(*index);
    const auto usage = static_cast<FieldUsage>(weight.type);
    // A limit means nothing without a parameter to compare with, and any other weight must be a
    // plain restriction.
    RequireFound(IsLimit(usage) ? restriction.parameter.has_value() : usage == FieldUsage::restriction);
    const SWaveRule rule{*index, usage, restriction.parameter.value_or(0)};
    if (weight.edge) {
        switch (restriction.kind) {
            case CRouterRestrictionI::Kind::prohibit: prohibited_.push_back(rule); break;
            case CRouterRestrictionI::Kind::avoid: avoided_.push_back(rule); break;
        }
    }
    // One weight can give both an edge rule and a turn rule. The kind is not asked here, so a
    // restriction that only avoids edges still bans turns.
    if (weight.turn) turnRules_.push_back(rule);
}

bool CWeightEvaluator::SWaveRule::Marks(double value) const {
    const auto rounded = static_cast<float>(value);  // as the limit is, or 3.9 would be less than 3.9
    // A value equal to the limit passes: with a limit of 3.5, a least allowed value of 4 marks the
    // edge and 3.5 does not. NaN fails each comparison and marks nothing.
    switch (usage) {
        case FieldUsage::restrictionMinAllowed: return rounded > limit;
        case FieldUsage::restrictionMaxAllowed: return rounded < limit;
        default: return value < 0 || value > 0;  // an edge without a value is not marked
    }
}

template <class GetValue>
bool CWeightEvaluator::MarkAny(const std::vector<SWaveRule>& rules, GetValue get) {
    // Stops at the first rule that marks, so later weights are not read. Without rules nothing is
    // marked.
    return std::ranges::any_of(rules, [&](const SWaveRule& rule) { return rule.Marks(get(rule.weight)); });
}

/// What an edge costs by its value of the impedance.
float CWeightEvaluator::ComputeCost(uint32_t edge, double value) const {
    const double cost = value * (factor_ ? factor_(edge) : 1.0);
    // Written so that NaN closes the edge as a negative cost does. A value of 120 with a factor of
    // 1.5 costs 180; with a factor of -1 the edge is closed.
    return cost >= 0 ? static_cast<float>(cost) : kNoWay;
}

bool CWeightEvaluator::IsAvoided(uint32_t edge, std::optional<double> time) const {
    return MarkAny(avoided_, [&](uint32_t weight) {
        return time ? level_.GetEdgeValueAt(edge, weight, *time) : level_.GetEdgeValue(edge, weight);
    });
}

std::vector<float> CWeightEvaluator::GetEdgeCosts(std::span<const uint32_t> edges) const {
    std::vector<uint8_t> areProhibited(edges.size());
    for (const SWaveRule& rule : prohibited_) {
        const std::vector<double> values = level_.GetEdgeValues(edges, rule.weight);
        for (size_t i = 0; i < edges.size(); ++i)
            areProhibited[i] |= rule.Marks(values[i]);
    }
    // Prohibited edges need not have the impedance.
    std::vector<uint32_t> open;
    open.reserve(edges.size());
    for (size_t i = 0; i < edges.size(); ++i)
        if (!areProhibited[i]) open.push_back(edges[i]);
    const std::vector<double> values = level_.GetEdgeValues(open, impedance_);
    std::vector<float> costs(edges.size(), kNoWay);
    // `values` has entries for open edges only, in their order, so the cursor may move only at
    // those. If the second of three edges is prohibited, values 0 and 1 go to costs 0 and 2, and
    // cost 1 stays kNoWay.
    auto value = values.begin();
    for (size_t i = 0; i < edges.size(); ++i)
        if (!areProhibited[i]) costs[i] = ComputeCost(edges[i], *value++);
    return costs;
}

STimedCost CWeightEvaluator::GetEdgeCost(uint32_t edge, std::optional<double> time,
                                         bool isUsuallyOpen) const {
    // Beyond this line travelTime_ is dereferenced, so a caller that gives a time needs a level
    // with the time weight.
    if (!time) return {GetEdgeCost(edge), 0};
    const auto get = [&](uint32_t weight) { return level_.GetEdgeValueAt(edge, weight, *time); };
    constexpr STimedCost kClosed{kNoWay, kNoWay};
    for (const SWaveRule& rule : prohibited_) {
        // A rule whose weight has no values by time cannot change the answer for an edge that is
        // usually open, so its value is not read.
        const bool canMark = !isUsuallyOpen || GetWeight(rule.weight).edgeAtTime;
        if (canMark && rule.Marks(get(rule.weight))) return kClosed;
    }
    const double value = get(impedance_);
    const float cost = ComputeCost(edge, value);
    // The seconds come from the raw value, without the factor: a travel time of 60 with a factor
    // of 2 costs 120 but takes 60 seconds.
    const float seconds = ToSeconds(travelTime_ == impedance_ ? value : get(*travelTime_));
    if (cost == kNoWay || seconds == kNoWay) return kClosed;
    return {cost, seconds};
}

std::vector<uint32_t> CWeightEvaluator::FindTurnsOnOneEdge(uint32_t edge) const {
    CTurnsIndexI* const index = GetTurns();
    // An empty list also stands for a level without turns or settings without turn rules, so
    // IsBannedAsWhole is then false.
    return index ? index->FindSingleTurns(edge, TurnOrder::reversed) : std::vector<uint32_t>();
}

bool CWeightEvaluator::IsBannedAsWhole(uint32_t edge, std::optional<double> time) const {
    return std::ranges::any_of(FindTurnsOnOneEdge(edge),
                               [&](uint32_t turn) { return IsTurnBanned(turn, time); });
}

std::vector<float> CWeightEvaluator::GetWholeEdgeCosts(std::span<const uint32_t> edges) const {
    std::vector<float> costs = GetEdgeCosts(edges);
    if (!GetTurns()) return costs;
    for (size_t i = 0; i < edges.size(); ++i)
        if (IsBannedAsWhole(edges[i], {})) costs[i] = kNoWay;
    return costs;
}

STimedCost CWeightEvaluator::GetWholeEdgeCost(uint32_t edge, double time, bool isUsuallyOpen) const {
    // The ban is tested first, which spares reading the edge's values. `isUsuallyOpen` does not
    // shorten that test.
    return IsBannedAsWhole(edge, time) ? STimedCost{kNoWay, kNoWay} : GetEdgeCost(edge, time, isUsuallyOpen);
}

std::vector<float> CWeightEvaluator::GetLastingSeconds(std::span<const uint32_t> edges) const {
    const std::vector<double> times = level_.GetEdgeValues(edges, *travelTime_);
    std::vector<float> seconds(edges.size());
    // NaN must be looked for with isnan, as it equals nothing. Prohibitions that do not change
    // with time are not applied here: such an edge still gets its seconds.
    for (size_t i = 0; i < edges.size(); ++i)
        seconds[i] = DependsOnTime(edges[i]) ? std::numeric_limits<float>::quiet_NaN() : ToSeconds(times[i]);
    return seconds;
}

bool CWeightEvaluator::DependsOnTime(uint32_t edge) const {
    // Where the level cannot tell, the edge counts as timed, so that no changing cost is taken for
    // a lasting one.
    const auto isTimed = [&](uint32_t weight) { return level_.IsTimed(edge, weight).value_or(true); };
    return isTimed(impedance_) || isTimed(*travelTime_) ||
           std::ranges::any_of(prohibited_, isTimed, &SWaveRule::weight) ||
           (HasTimedTurns() && !FindTurnsOnOneEdge(edge).empty());
}

bool CWeightEvaluator::IsTurnBanned(uint32_t turn, std::optional<double> time) const {
    return MarkAny(turnRules_, [&](uint32_t weight) {
        return time ? level_.GetTurnValueAt(turn, weight, *time) : level_.GetTurnValue(turn, weight);
    });
}

bool CWeightEvaluator::DependsOnTime() const {
    // Without a travel time the answer is false, even if restrictions have values by time.
    return travelTime_ && (GetWeight(impedance_).edgeAtTime || AreTimed(prohibited_) || AreTimed(avoided_) ||
                           HasTimedTurns());
}

bool CWeightEvaluator::AreTimed(const std::vector<SWaveRule>& rules) const {
    // Asks about the weight as a whole; whether a single edge has such values is left to IsTimed.
    return std::ranges::any_of(
        rules, [&](const SWaveRule& rule) { return GetWeight(rule.weight).edgeAtTime != nullptr; });
}

bool CWeightEvaluator::HasTimedTurns() const {
    return std::ranges::any_of(
        turnRules_, [&](const SWaveRule& rule) { return GetWeight(rule.weight).turnAtTime != nullptr; });
}
