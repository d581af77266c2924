#pragma once

#include <vector>

#include "directions/items/route_item.h"
#include "directions/phrases/token_factory.h"
#include "directions/times/trip_plan.h"

/// The phrases for days and breaks. Those that a style lacks are null.
struct STripResources {
    STripResources() = default;
    /// CNotSupportedException for a phrase that cannot be read.
    STripResources(const std::map<ResourceKey, std::u16string>& phrases, CLngTokenFactoryIm& factory);

    CLngTokenPtr dayHeader{};
    CLngTokenPtr dayStart{};
    CLngTokenPtr dayEnd{};
    CLngTokenPtr restBreak{};
    CLngTokenPtr afterBreak{};
};

/// Items for the days and the breaks of a trip.
std::vector<CRouteItemI> MakeTripItems(const STripResources& phrases, const CPathI& path,
                                       const CTripPlan& plan);
