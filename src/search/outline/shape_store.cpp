#include "search/outline/shape_store.h"

#include <algorithm>

#include "search/outline/ring_geometry.h"

namespace {

constexpr double kPointsPerCell = 32.0;

/// The cell of a coordinate. What lies outside belongs to the outermost cells.
uint32_t CellOf(double value, double low, double high, uint32_t cells) {
    if (value <= low) return 0;
    if (value >= high) return cells - 1;
    return std::min(static_cast<uint32_t>((value - low) / (high - low) * cells), cells - 1);
}

}  // namespace

void CDTShapeStore::AddLine(std::span<const SGeoPoint> points) {
    for (size_t i = 0; i < points.size(); ++i) {
        points_.push_back({points[i], lineCount_});
        if (i > 0) longestSegment_ = std::max(longestSegment_, Distance(points[i - 1], points[i]));
    }
    ++lineCount_;
    ExtendBounds(extent_, points);
}

CDTPointGrid::CDTPointGrid(const CDTShapeStore& streets) : streets_(streets) {
    const std::span<const CDTShapeStore::Point> points = streets.GetPoints();
    cellsPerSide_ = 1 + static_cast<uint32_t>(std::sqrt(static_cast<double>(points.size()) / kPointsPerCell));
    std::vector<uint32_t> cells;
    cells.reserve(points.size());
    for (const CDTShapeStore::Point& point : points)
        cells.push_back(RowOf(point.place.y) * cellsPerSide_ + ColumnOf(point.place.x));

    cellStarts_.resize(size_t{cellsPerSide_} * cellsPerSide_ + 1);
    for (const uint32_t cell : cells)
        ++cellStarts_[cell + 1];
    for (size_t cell = 1; cell < cellStarts_.size(); ++cell)
        cellStarts_[cell] += cellStarts_[cell - 1];

    points_.resize(points.size());
    std::vector<uint32_t> next = cellStarts_;
    for (uint32_t i = 0; i < cells.size(); ++i)
        points_[next[cells[i]]++] = i;
}

uint32_t CDTPointGrid::ColumnOf(double x) const {
    return CellOf(x, streets_.GetExtent().left, streets_.GetExtent().right, cellsPerSide_);
}

uint32_t CDTPointGrid::RowOf(double y) const {
    return CellOf(y, streets_.GetExtent().bottom, streets_.GetExtent().top, cellsPerSide_);
}

std::vector<CDTShapeStore::Point> CDTPointGrid::FindNear(SGeoPoint centre, double radius) const {
    const std::span<const CDTShapeStore::Point> points = streets_.GetPoints();
    std::vector<uint32_t> found;
    const uint32_t firstColumn = ColumnOf(centre.x - radius);
    const uint32_t lastColumn = ColumnOf(centre.x + radius);
    const uint32_t lastRow = RowOf(centre.y + radius);
    for (uint32_t row = RowOf(centre.y - radius); row <= lastRow; ++row) {
        const uint32_t end = cellStarts_[row * cellsPerSide_ + lastColumn + 1];
        for (uint32_t i = cellStarts_[row * cellsPerSide_ + firstColumn]; i < end; ++i)
            if (Distance(points[points_[i]].place, centre) <= radius) found.push_back(points_[i]);
    }
    std::ranges::sort(found);

    std::vector<CDTShapeStore::Point> near;
    near.reserve(found.size());
    for (const uint32_t i : found)
        near.push_back(points[i]);
    return near;
}
