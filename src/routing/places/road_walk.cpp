/*
 * Lays out a drive as stretches of edges, using up the miles edge by edge and asking the caller's
 * `findNext` at the end of each one.
 */
#include "routing/places/road_walk.h"

#include <algorithm>
#include <cmath>

#include "framework/object/error.h"

RoadWay FollowRoad(SEdgePosition start, double miles, CStreetMap& map,
                   const std::function<std::optional<uint32_t>(const RoadWay& way)>& findNext) {
    RequireValid(miles > 0 && std::isfinite(miles));
    RoadWay way{{start.edge, start.percent, 100}};
    for (;;) {
        auto& [edge, from, to] = way.back();
        const double length = map.GetLength(edge);
        // From 50 percent of a 2-mile edge, 3 miles end at 4, so 2 are left for the next edge.
        // What is left stays above 0, so an edge of length 0 never reaches the division below.
        const double end = length * from / 100 + miles;
        if (end <= length) {
            to = static_cast<float>(end / length * 100);
            break;
        }
        const std::optional<uint32_t> next = findNext(way);
        if (!next) break;
        // Halving gives both directions of a street the same number, so turning back on it counts
        // as well.
        const auto driven =
            std::ranges::find(way, *next / 2, [](const auto& stretch) { return stretch.edge / 2; });
        if (driven != way.end()) {
            way.erase(driven + 1, way.end());
            break;
        }
        miles = end - length;
        way.push_back({*next, 0, 100});
    }
    return way;
}
