#pragma once

#include <optional>

#include "directions/items/route_item.h"
#include "directions/times/trip_plan.h"

/// When an item begins and when it ends, where the plan knows it.
struct SItemTimes {
    std::optional<STripTime> start{};
    std::optional<STripTime> end{};
};
SItemTimes GetItemTimes(const CRouteItemI& item, SPathPosition end, const CPathI& path,
                        const CTripPlan& plan);
std::optional<STripTime> GetAttachedItemTime(const CRouteItemI& item, const CTripPlan& plan);

/// The stop at which an item departs or arrives; null for other items.
const CDirStopI* FindStop(const CRouteItemI& item, const CPathI& path);
/// Whether the time and the length of a stop count for this item: they do for arrivals, and for the first
/// departure.
bool IncludesStop(const CRouteItemI& item);
