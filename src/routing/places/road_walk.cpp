#include "routing/places/road_walk.h"

#include <cmath>

#include "framework/object/error.h"

RoadWay FollowRoad(SEdgePosition start, double miles, CStreetMap& map,
                   const std::function<std::optional<uint32_t>(const RoadWay& way)>& findNext) {
    RequireValid(miles > 0 && std::isfinite(miles));
    RoadWay way{{start.edge, start.percent, 100}};
    // On a ring road, a long way would never end.
    while (way.size() <= map.GetLevel().GetEdgeCount()) {
        auto& [edge, from, to] = way.back();
        const double length = map.GetLength(edge);
        const double end = length * from / 100 + miles;
        if (end <= length) {
            to = static_cast<float>(end / length * 100);
            break;
        }
        const std::optional<uint32_t> next = findNext(way);
        if (!next) break;
        miles = end - length;
        way.push_back({*next, 0, 100});
    }
    return way;
}
