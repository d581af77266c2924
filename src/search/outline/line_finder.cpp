/*
 * Searches street lines around a place in two steps. A rough test of the extents of whole runs
 * comes first, then the exact distance of each segment in the runs that pass. The constructor cuts
 * the lines into runs once and FindNear relies on those positions, so the list of lines must not
 * change in between.
 */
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

// A run closes only between lines, once it has 64 points or more: lines of 40, 30 and 10 points
// give one run of 70, and the third line begins another.
CDTLineFinder::CDTLineFinder(const SDTLines& lines) : lines_(lines) {
    constexpr size_t kPointsPerRun = 64;
    size_t pointCount = 0;  // of the last run
    for (size_t i = 0; i < lines.numbers.size(); ++i) {
        if (runs_.empty() || pointCount >= kPointsPerRun) {
            runs_.emplace_back();
            pointCount = 0;
        }
        const std::span<const SGeoPoint> line = lines.store->GetLine(lines.numbers[i]);
        ExtendBounds(runs_.back().extent, line);
        runs_.back().end = i + 1;
        pointCount += line.size();
        for (size_t point = 1; point < line.size(); ++point)
            longestSegment_ = std::max(longestSegment_, Distance(line[point - 1], line[point]));
    }
}

std::vector<SDTLinePoint> CDTLineFinder::FindNear(SGeoPoint centre, double radius, double reach) const {
    std::vector<SDTLinePoint> near;
    const auto look = [&](std::span<const SGeoPoint> line) {
        size_t last = std::numeric_limits<size_t>::max();
        const auto take = [&](size_t point, bool isConnected) {
            if (Distance(line[point], centre) > reach) return;
            near.push_back({line[point], isConnected});
            last = point;
        };
        for (size_t point = 0; point < line.size(); ++point) {
            const bool hasStart = point > 0;
            const size_t start = hasStart ? point - 1 : point;
            if (PointSegmentDistance(line[start], line[point], centre) > radius) continue;
            // If only the segment from point 1 to point 2 is near, point 1 goes in unconnected and
            // point 2 connected. If point 1 is beyond `reach`, `last` stays unchanged and point 2
            // goes in unconnected.
            if (hasStart && last != start) take(start, false);
            take(point, hasStart && last == start);
        }
    };
    size_t next = 0;
    for (const SRun& run : runs_) {
        if (IsNear(run.extent, centre, radius))
            for (size_t i = next; i < run.end; ++i)
                look(lines_.store->GetLine(lines_.numbers[i]));
        // Skipped runs move this on too, or their lines would be searched with the next run.
        next = run.end;
    }
    return near;
}
