/*
 * Stores the points of all lines in one array, with the end of each line, which is where the next
 * begins.
 */
#include "search/outline/shape_store.h"

void CDTShapeStore::Reserve(size_t lines) {
    constexpr size_t kPointsPerLine = 8;
    points_.reserve(lines * kPointsPerLine);
    ends_.reserve(lines);
}

uint32_t CDTShapeStore::AddLine(std::span<const SGeoPoint> points) {
    points_.insert(points_.end(), points.begin(), points.end());
    ends_.push_back(static_cast<uint32_t>(points_.size()));
    return static_cast<uint32_t>(ends_.size() - 1);
}
