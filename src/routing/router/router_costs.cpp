/*
 * Matches what hosts ask of a router against the weights that its network has. The constructor
 * lists the usable weights of level 0, and costs and restrictions are checked against this list
 * before they reach the settings, so a refused one leaves these as they were. Speeds go to the
 * network as well as to the settings, and the choice of the time weight follows from both:
 * StaticTime is preferred as long as it exists on each level and the speeds are the dataset's.
 */
#include "routing/router/router_costs.h"

#include <algorithm>
#include <cmath>

#include "framework/object/error.h"
#include "framework/text/compare.h"

CRouterCosts::CRouterCosts(CStreetsNetDataSourceI& network, SRouterSettings& settings)
    : network_(network), settings_(settings) {
    const CNetWeightsCollectionI& weights = network_.GetLevel(0).GetWeights();
    // Costs are picked by name, not by type. One that level 0 lacks stays off the list, and so
    // SetImpedance refuses it later.
    for (const char16_t* name : weight_name::kCosts)
        if (weights.FindWeight(name)) attributes_.push_back({name, FieldUsage::cost});
    for (uint32_t index = 0; index < weights.GetWeightCount(); ++index) {
        const CNetWeightInfoI& weight = weights.GetWeight(index);
        const auto usage = static_cast<FieldUsage>(weight.type);
        if (usage != FieldUsage::restriction && usage != FieldUsage::descriptor && !IsLimit(usage)) continue;
        attributes_.push_back({weight.name, usage});
        // Restrictions that are on by default apply without a call to AddRestriction.
        if (usage == FieldUsage::restriction && weight.isOnByDefault)
            settings_.restrictions.push_back({.weight = weight.name});
    }
    settings_.impedance = weight_name::kLength;  // which all networks have
}

bool CRouterCosts::HasCost(std::u16string_view name) const {
    return std::ranges::any_of(attributes_, [name](const SRouterAttribute& attribute) {
        return attribute.usage == FieldUsage::cost && StrEqualNoCase(attribute.name, name);
    });
}

bool CRouterCosts::SetImpedance(std::u16string_view name) {
    if (!HasCost(name)) return false;
    settings_.impedance = name;
    return true;
}

/// The rule is strict: any other speed than the dataset's makes all times differ.
bool CRouterCosts::HasUsualSpeeds() const {
    constexpr float kRounding = 1e-10F;
    for (const auto& [group, speed] : settings_.speeds)
        if (std::abs(speed - network_.GetDefaultRoadGroups()->GetSpeed(group).value()) > kRounding)
            return false;
    return true;
}

/// Whether StaticTime tells how long routes take, whichever levels they use.
bool CRouterCosts::IsStaticTimeRight() const {
    for (uint32_t level = 0; level < network_.GetLevelCount(); ++level)
        if (!network_.GetLevel(level).GetWeights().FindWeight(weight_name::kStaticTime)) return false;
    return HasUsualSpeeds();
}

std::u16string_view CRouterCosts::GetTimeWeight() const {
    // SetImpedance keeps the caller's spelling, so case must not matter here, or lengths would be
    // handed out as travel times.
    const bool isByLength = StrEqualNoCase(settings_.impedance, weight_name::kLength);
    return isByLength ? GetToldTimeAttribute() : settings_.impedance;
}

std::u16string_view CRouterCosts::GetToldTimeAttribute() const {
    if (IsStaticTimeRight()) return weight_name::kStaticTime;
    // With changed speeds, Time goes first. StaticTime is still better than no times at all.
    for (const char16_t* name : {weight_name::kTime, weight_name::kStaticTime})
        if (HasCost(name)) return name;
    return {};
}

bool CRouterCosts::SetSpeed(uint32_t group, float speed) {
    CRoadGroupsInfoI* groups = network_.GetRoadGroups();
    // A speed already in force keeps the caches and makes no entry. Going from 50 to 60 and back
    // leaves an entry of 50, which HasUsualSpeeds finds equal to the dataset's.
    if (groups && groups->GetSpeed(group) == speed) return true;
    if (!groups || !groups->SetSpeed(group, speed)) return false;
    settings_.speeds[group] = speed;
    network_.ReleaseCaches();  // weights may be computed from speeds
    return true;
}

bool CRouterCosts::AddRestriction(CRouterRestrictionI restriction) {
    const bool isKnown = std::ranges::any_of(attributes_, [&](const SRouterAttribute& attribute) {
        // A limit without a parameter counts as unknown, so the caller gets false.
        const bool isUsable =
            attribute.usage == FieldUsage::restriction || (IsLimit(attribute.usage) && restriction.parameter);
        return isUsable && StrEqualNoCase(attribute.name, restriction.weight);
    });
    if (isKnown) settings_.restrictions.push_back(std::move(restriction));
    return isKnown;
}

std::vector<std::u16string> CRouterCosts::GetClosingWeights() const {
    const CNetWeightsCollectionI& weights = network_.GetLevel(0).GetWeights();
    std::vector<std::u16string> closing;
    // Limits are left out, as they close edges only for some parameters. A name that level 0 lacks
    // would make value() throw; AddRestriction lets none in.
    for (const CRouterRestrictionI& restriction : settings_.restrictions)
        if (restriction.kind == CRouterRestrictionI::Kind::prohibit &&
            weights.GetWeight(weights.FindWeight(restriction.weight).value()).type ==
                weight_type::kRestriction)
            closing.push_back(restriction.weight);
    return closing;
}
