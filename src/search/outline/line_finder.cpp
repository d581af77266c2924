#include "search/outline/line_finder.h"

#include <algorithm>
#include <limits>

#include "search/outline/ring_geometry.h"

namespace {

/// Whether an extent has a place within a distance, or almost.
bool IsNear(const SGeoExtent& extent, SGeoPoint centre, double radius) {
    return extent.left <= centre.x + radius && extent.right >= centre.x - radius &&
           extent.bottom <= centre.y + radius && extent.top >= centre.y - radius;
}

}  // namespace

CDTLineFinder::CDTLineFinder(const CDTShapeStore& streets) : streets_(streets) {
    const std::span<const SGeoPoint> points = streets.GetPoints();
    runs_.reserve(points.size() / kPointsPerRun + 1);
    for (size_t begin = 0; begin < points.size(); begin += kPointsPerRun) {
        const size_t first = begin > 0 ? begin - 1 : 0;  // where the first segment comes from
        const size_t end = std::min(begin + kPointsPerRun, points.size());
        runs_.push_back(ExtentOf(points.subspan(first, end - first)));
    }
}

std::vector<SDTLinePoint> CDTLineFinder::FindNear(SGeoPoint centre, double radius, double reach) const {
    const std::span<const SGeoPoint> points = streets_.GetPoints();
    std::vector<SDTLinePoint> near;
    size_t last = std::numeric_limits<size_t>::max();
    const auto take = [&](size_t point, bool isConnected) {
        if (Distance(points[point], centre) > reach) return;
        near.push_back({points[point], isConnected});
        last = point;
    };
    const auto look = [&](size_t point) {
        const bool hasStart = streets_.IsConnected(point);
        const size_t start = hasStart ? point - 1 : point;
        if (PointSegmentDistance(points[start], points[point], centre) > radius) return;
        if (hasStart && last != start) take(start, false);
        take(point, hasStart && last == start);
    };
    for (size_t run = 0; run < runs_.size(); ++run) {
        if (!IsNear(runs_[run], centre, radius)) continue;
        const size_t end = std::min((run + 1) * kPointsPerRun, points.size());
        for (size_t point = run * kPointsPerRun; point < end; ++point)
            look(point);
    }
    return near;
}
