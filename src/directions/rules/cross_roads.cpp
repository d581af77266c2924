/*
 * Looks at the roads that meet the route between two successive elements and picks the first of a
 * wanted class that neither continues the route nor shares its name. FindName makes sure that
 * there is a name attribute before it calls IsCrossing, which takes the first one without looking.
 */
#include "directions/rules/cross_roads.h"

#include <algorithm>

#include "directions/network/junction_roads.h"
#include "framework/text/compare.h"

std::u16string_view CCrossRoads::FindName(uint32_t element) const {
    if (element == 0 || names_.empty() || classes_.empty()) return {};
    for (const auto& [road, junction] : GetJunctionRoads(network_, element - 1, element))
        if (std::ranges::find(classes_, groups_.GetGroup(road)) != classes_.end() &&
            IsCrossing(road, element - 1, element))
            return network_.GetString(road, names_.front());
    return {};
}

bool CCrossRoads::IsCrossing(uint32_t road, uint32_t before, uint32_t after) const {
    for (const uint32_t driven : {before, after})
        if (network_.GetElement(road).IsSameStreet(network_.GetElement(driven))) return false;
    const std::u16string_view name = network_.GetString(road, names_.front());
    const std::u16string_view from = network_.GetString(before, names_.front());
    const std::u16string_view to = network_.GetString(after, names_.front());
    if (name.empty() || StrEqualNoCase(name, from) || StrEqualNoCase(name, to)) return false;
    // With both names of the route empty, the other names have nothing to match. With one empty,
    // an empty `other` must not count as equal to it.
    if (from.empty() && to.empty()) return true;
    // A road that has the name of the route among its other names belongs to it.
    return std::none_of(names_.begin() + 1, names_.end(), [&](uint32_t attribute) {
        const std::u16string_view other = network_.GetString(road, attribute);
        return !other.empty() && (StrEqualNoCase(other, from) || StrEqualNoCase(other, to));
    });
}
