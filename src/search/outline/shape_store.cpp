#include "search/outline/shape_store.h"

#include <algorithm>

#include "search/outline/ring_geometry.h"

void CDTShapeStore::Reserve(size_t lines) {
    constexpr size_t kPointsPerLine = 8;
    points_.reserve(lines * kPointsPerLine);
    areLineStarts_.reserve(lines * kPointsPerLine);
}

uint32_t CDTShapeStore::AddLine(std::span<const SGeoPoint> points) {
    const auto first = static_cast<uint32_t>(points_.size());
    for (size_t i = 0; i < points.size(); ++i) {
        points_.push_back(points[i]);
        areLineStarts_.push_back(i == 0);
        if (i > 0) longestSegment_ = std::max(longestSegment_, Distance(points[i - 1], points[i]));
    }
    return first;
}

std::span<const SGeoPoint> CDTShapeStore::GetLine(uint32_t firstPoint) const {
    size_t end = firstPoint;
    do
        ++end;
    while (end < points_.size() && !areLineStarts_[end]);
    return std::span(points_).subspan(firstPoint, end - firstPoint);
}
