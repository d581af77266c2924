#include "directions/items/trip_items.h"

#include <algorithm>
#include <iterator>

#include "framework/object/error.h"

STripResources::STripResources(const std::map<ResourceKey, std::u16string>& phrases,
                               CLngTokenFactoryIm& factory)
    : dayHeader(factory.GetOptionalString(phrases, ResourceKey::dayHeader)),
      dayStart(factory.GetOptionalString(phrases, ResourceKey::dayStart)),
      dayEnd(factory.GetOptionalString(phrases, ResourceKey::dayEnd)),
      restBreak(factory.GetOptionalString(phrases, ResourceKey::restBreak)),
      afterBreak(factory.GetOptionalString(phrases, ResourceKey::afterBreak)) {}

namespace {

/// Whether a leg begins at a place. Its departure then says how to go on.
bool IsLegStart(const CPathI& path, SPathPosition position) {
    const auto [next, fraction] = position.AsStart();
    if (fraction != 0.0 || next >= path.elements.size()) return false;
    return next == 0 || path.elements[next - 1].leg != path.elements[next].leg;
}

}  // namespace

std::vector<CRouteItemI> MakeTripItems(const STripResources& phrases, const CPathI& path,
                                       const CTripPlan& plan) {
    std::vector<CRouteItemI> items;
    const auto add = [&](ItemKind kind, SPathPosition position, const CLngTokenPtr& phrase) {
        if (!phrase) return;
        items.push_back({.kind = kind,
                         .position = position,
                         .maneuver = kind == ItemKind::maneuver ? ManeuverCode::turn : ManeuverCode::tripItem,
                         .leg = path.elements[position.element].leg,
                         .phrase = phrase,
                         .tag = TextTag::tripItem});
    };
    // Several nights at one place are told together.
    std::vector<SPathPosition> dayBreaks;
    if (plan.isToldInDays) std::ranges::unique_copy(plan.dayBreaks, std::back_inserter(dayBreaks));
    for (const SPathPosition position : dayBreaks) {
        add(ItemKind::dayHeader, position, phrases.dayHeader);
        // Where the day ends in a rest, that is told below.
        if (phrases.restBreak && plan.HasRestAt(position)) continue;
        add(ItemKind::dayEnd, position, phrases.dayEnd);
        if (!IsLegStart(path, position)) add(ItemKind::maneuver, position, phrases.dayStart);
    }
    // The first day gets no header when the driver spends all of it at the first stop.
    if (!dayBreaks.empty() && dayBreaks.front() != SPathPosition{})
        add(ItemKind::dayHeader, {}, phrases.dayHeader);
    if (!phrases.restBreak) return items;
    for (const SPathPosition position : plan.restBreaks) {
        add(ItemKind::restBreak, position, phrases.restBreak);
        if (!IsLegStart(path, position)) add(ItemKind::maneuver, position, phrases.afterBreak);
    }
    return items;
}
