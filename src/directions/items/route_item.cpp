/*
 * Orders the items along a route and finds where each one ends, which works only on items that are
 * already sorted.
 */
#include "directions/items/route_item.h"

#include <algorithm>
#include <tuple>

bool IsItemBefore(const CRouteItemI& item, const CRouteItemI& other) {
    return std::tie(item.position, item.leg, item.kind) < std::tie(other.position, other.leg, other.kind);
}

void SortItems(std::vector<CRouteItemI>& items) {
    std::ranges::stable_sort(items, IsItemBefore);
}

std::vector<SPathPosition> FindItemEnds(const std::vector<CRouteItemI>& items, uint32_t elementCount) {
    std::vector<SPathPosition> ends(items.size());
    SPathPosition end = SPathSpan::OfRoute(elementCount).to;
    // Going backwards, items at 0, 3 (attached) and 8 end at 8, 8 and the end of the route.
    for (size_t i = items.size(); i-- > 0;) {
        ends[i] = end;
        if (items[i].kind != ItemKind::attached) end = items[i].position;
    }
    return ends;
}
