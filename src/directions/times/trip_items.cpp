/*
 * Turns the breaks of a trip plan into route items that carry compiled phrases. STripResources
 * compiles the phrases, and MakeTripItems walks the day breaks and then the rest breaks, so its
 * result is grouped by kind of break and not sorted by position.
 */
#include "directions/times/trip_items.h"

#include "framework/object/error.h"

STripResources::STripResources(const std::map<ResourceKey, std::u16string>& phrases,
                               CLngTokenFactoryIm& factory) {
    // A key without a phrase gives null, and MakeTripItems then leaves out the items that would
    // use it.
    const auto compile = [&](ResourceKey key) -> CLngTokenPtr {
        const auto id = phrases.find(key);
        return id == phrases.end() ? nullptr : factory.GetOptionalString(id->second);
    };
    dayHeader = compile(ResourceKey::dayHeader);
    dayStart = compile(ResourceKey::dayStart);
    dayEnd = compile(ResourceKey::dayEnd);
    restBreak = compile(ResourceKey::restBreak);
    afterBreak = compile(ResourceKey::afterBreak);
}

namespace {

/// Whether one leg ends at a place and the next begins.
bool IsLegBoundary(const CPathI& path, SPathPosition position) {
    const auto [next, fraction] = position.AsStart();
    // The test for `next > 0` protects the access to elements[next - 1]; the start and the end of
    // the path are no boundaries.
    const bool isBetween = fraction == 0.0 && next > 0 && next < path.elements.size();
    return isBetween && path.elements[next - 1].leg != path.elements[next].leg;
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
    for (const SPathPosition position : plan.dayBreaks) {
        add(ItemKind::dayEnd, position, phrases.dayEnd);
        add(ItemKind::dayHeader, position, phrases.dayHeader);
        if (!IsLegBoundary(path, position)) add(ItemKind::maneuver, position, phrases.dayStart);
    }
    // Each break adds the header of the day after it, so the first day still lacks one. Two breaks
    // give three headers, a trip without day breaks none.
    if (!plan.dayBreaks.empty()) add(ItemKind::dayHeader, {}, phrases.dayHeader);
    // Without a phrase for the rest itself, afterBreak is not used either.
    if (!phrases.restBreak) return items;
    for (const SPathPosition position : plan.restBreaks) {
        add(ItemKind::restBreak, position, phrases.restBreak);
        if (!IsLegBoundary(path, position)) add(ItemKind::maneuver, position, phrases.afterBreak);
    }
    return items;
}
