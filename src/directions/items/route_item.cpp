#include "directions/items/route_item.h"

#include <algorithm>

namespace {

uint32_t GetRank(ItemKind kind) {
    switch (kind) {
        case ItemKind::restBreak: return 0;
        case ItemKind::hostType3: return 1;
        case ItemKind::hostType2: return 2;
        case ItemKind::departure: return 3;
        case ItemKind::passage: return 4;
        case ItemKind::arrival: return 5;
        case ItemKind::dayEnd: return 6;
        case ItemKind::dayHeader: return 7;
        case ItemKind::maneuver: return 8;
        case ItemKind::attached: return 9;
    }
    return 10;
}

}  // namespace

bool IsItemBefore(const CRouteItemI& item, const CRouteItemI& other) {
    if (item.position != other.position) return item.position < other.position;
    if (item.leg != other.leg) return item.leg < other.leg;
    return GetRank(item.kind) < GetRank(other.kind);
}

void SortItems(std::vector<CRouteItemI>& items) {
    std::ranges::stable_sort(items, IsItemBefore);
}

std::vector<SPathPosition> FindItemEnds(const std::vector<CRouteItemI>& items, uint32_t elementCount) {
    std::vector<SPathPosition> ends(items.size());
    SPathPosition end = SPathSpan::OfRoute(elementCount).to;
    for (size_t i = items.size(); i-- > 0;) {
        ends[i] = end;
        if (items[i].kind != ItemKind::attached) end = items[i].position;
    }
    return ends;
}
