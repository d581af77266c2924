/*
 * Finds a reason for a failed leg by testing the two stops at its ends against the restrictions,
 * one at a time. ExplainNoWay asks FindFault about each of them and names the first stop at fault.
 * If neither is, or if times make the answer unsure, the message names just the two stops.
 */
#include "routing/router/no_way.h"

#include <algorithm>
#include <cmath>

#include "framework/text/number_text.h"
#include "routing/places/flag_creator.h"
#include "routing/places/stop_placement.h"

namespace {

// Places are closed when none of their edges has a finite cost. One open direction is enough to
// make them open, and an empty list counts as closed.
bool IsClosed(const CWeightEvaluator& costs, std::span<const SEdgePosition> places) {
    return std::ranges::none_of(
        places, [&](const SEdgePosition& place) { return std::isfinite(costs.GetEdgeCost(place.edge)); });
}

/// Empty when the stop's street is open, or closed by more than one restriction.
std::u16string FindFault(const CRtStop& stop, CStreetMap& map,
                         std::span<const CRouterRestrictionI> restrictions) {
    const std::vector<SEdgePosition> places = PlaceStop(stop, map).value().places;
    CNetworkLevelI& level = map.GetLevel();
    // If the places are closed even without restrictions, no restriction is to blame.
    if (IsClosed(MakeFlagRestrictions(level, {}), places)) return {};
    for (const CRouterRestrictionI& restriction : restrictions) {
        // Each restriction is tried alone, so the one named closes all places of the stop by
        // itself. Two that close one direction each are not reported.
        const CWeightEvaluator costs = MakeFlagRestrictions(level, {&restriction, 1});
        if (!IsClosed(costs, places)) continue;
        // Edges that differ in the lowest bit are the two directions of a street, such as 6 and 7.
        // A stop that keeps its side may thus be shut out although the other direction is open.
        const bool isOtherSideOpen = stop.keepsSide && std::isfinite(costs.GetEdgeCost(places[0].edge ^ 1));
        return (isOtherSideOpen ? u" keeps to a side of its street" : u" lies on a street") +
               (u" that the restriction " + restriction.weight + u" closes");
    }
    return {};
}

}  // namespace

std::u16string NumberStop(size_t index) {
    return u"Stop " + Int64ToText(index + 1);
}

std::u16string ExplainNoWay(std::span<const CRtStop> stops, size_t leg, CStreetMap& map,
                            const SSearchSettings& settings) {
    // What is closed at some times may have been open, or the other way round.
    const bool isSure = !stops.front().time || !CWeightEvaluator(map.GetLevel(), settings).DependsOnTime();
    // Leg 1 runs from index 1 to index 2, which messages call stops 2 and 3.
    for (const size_t index : {leg, leg + 1}) {
        const std::u16string fault =
            isSure ? FindFault(stops[index], map, settings.restrictions) : std::u16string();
        if (!fault.empty()) return NumberStop(index) + fault;
    }
    return u"There is no way between stops " + Int64ToText(leg + 1) + u" and " + Int64ToText(leg + 2) +
           (stops[leg].milesStraightAhead > 0 ? u" that begins straight ahead" : u"");
}
