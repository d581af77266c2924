#include "search/outline/shape_store.h"

#include <algorithm>
#include <cmath>
#include <limits>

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

void CDTShapeStore::Reserve(size_t lines) {
    constexpr size_t kPointsPerLine = 8;
    points_.reserve(lines * kPointsPerLine);
    areLineStarts_.reserve(lines * kPointsPerLine);
}

void CDTShapeStore::AddLine(std::span<const SGeoPoint> points) {
    for (size_t i = 0; i < points.size(); ++i) {
        points_.push_back(points[i]);
        areLineStarts_.push_back(i == 0);
        if (i > 0) longestSegment_ = std::max(longestSegment_, Distance(points[i - 1], points[i]));
    }
    ExtendBounds(extent_, points);
}

CDTSegmentGrid::CDTSegmentGrid(const CDTShapeStore& streets) : streets_(streets) {
    const auto count = static_cast<uint32_t>(streets.GetPoints().size());
    cellsPerSide_ = 1 + static_cast<uint32_t>(std::sqrt(count / kPointsPerCell));
    cellStarts_.resize(size_t{cellsPerSide_} * cellsPerSide_ + 1);
    for (uint32_t i = 0; i < count; ++i)
        VisitCells(GetSegment(i), [&](uint32_t cell) { ++cellStarts_[cell + 1]; });
    for (size_t cell = 1; cell < cellStarts_.size(); ++cell)
        cellStarts_[cell] += cellStarts_[cell - 1];

    segments_.resize(cellStarts_.back());
    std::vector<uint32_t> next = cellStarts_;
    for (uint32_t i = 0; i < count; ++i)
        VisitCells(GetSegment(i), [&](uint32_t cell) { segments_[next[cell]++] = i; });
}

CDTSegmentGrid::Segment CDTSegmentGrid::GetSegment(uint32_t segment) const {
    const std::span<const SGeoPoint> points = streets_.GetPoints();
    return {points[streets_.IsConnected(segment) ? segment - 1 : segment], points[segment]};
}

uint32_t CDTSegmentGrid::ColumnOf(double x) const {
    return CellOf(x, streets_.GetExtent().left, streets_.GetExtent().right, cellsPerSide_);
}

uint32_t CDTSegmentGrid::RowOf(double y) const {
    return CellOf(y, streets_.GetExtent().bottom, streets_.GetExtent().top, cellsPerSide_);
}

template <class Visit>
void CDTSegmentGrid::VisitCells(const Segment& segment, Visit visit) const {
    constexpr double kRounding = 0.01;  // of a row
    const bool runsUp = segment.from.y < segment.to.y;
    const SGeoPoint low = runsUp ? segment.from : segment.to;
    const SGeoPoint high = runsUp ? segment.to : segment.from;
    const uint32_t firstRow = RowOf(low.y);
    const uint32_t lastRow = RowOf(high.y);
    const double rowHeight = (streets_.GetExtent().top - streets_.GetExtent().bottom) / cellsPerSide_;
    const auto xAt = [&](double row) {
        const double y = streets_.GetExtent().bottom + row * rowHeight;
        return std::lerp(low.x, high.x, std::clamp((y - low.y) / (high.y - low.y), 0.0, 1.0));
    };
    for (uint32_t row = firstRow; row <= lastRow; ++row) {
        const uint32_t start = ColumnOf(row == firstRow ? low.x : xAt(row - kRounding));
        const uint32_t end = ColumnOf(row == lastRow ? high.x : xAt(row + 1 + kRounding));
        for (uint32_t column = std::min(start, end); column <= std::max(start, end); ++column)
            visit(row * cellsPerSide_ + column);
    }
}

std::vector<uint32_t> CDTSegmentGrid::FindSegments(SGeoPoint centre, double radius) const {
    std::vector<uint32_t> found;
    const uint32_t firstColumn = ColumnOf(centre.x - radius);
    const uint32_t lastColumn = ColumnOf(centre.x + radius);
    const uint32_t lastRow = RowOf(centre.y + radius);
    for (uint32_t row = RowOf(centre.y - radius); row <= lastRow; ++row) {
        const uint32_t end = cellStarts_[row * cellsPerSide_ + lastColumn + 1];
        for (uint32_t i = cellStarts_[row * cellsPerSide_ + firstColumn]; i < end; ++i) {
            const Segment segment = GetSegment(segments_[i]);
            if (PointSegmentDistance(segment.from, segment.to, centre) <= radius)
                found.push_back(segments_[i]);
        }
    }
    std::ranges::sort(found);
    found.erase(std::unique(found.begin(), found.end()), found.end());
    return found;
}

std::vector<SDTLinePoint> CDTSegmentGrid::FindNear(SGeoPoint centre, double radius, double reach) const {
    const std::span<const SGeoPoint> points = streets_.GetPoints();
    std::vector<SDTLinePoint> near;
    uint32_t last = std::numeric_limits<uint32_t>::max();
    uint32_t line = 0;
    const auto take = [&](uint32_t point, bool isConnected) {
        if (Distance(points[point], centre) > reach) return;
        near.push_back({points[point], isConnected ? line : ++line});
        last = point;
    };
    for (const uint32_t segment : FindSegments(centre, radius)) {
        const bool hasStart = streets_.IsConnected(segment);
        if (hasStart && last != segment - 1) take(segment - 1, false);
        take(segment, hasStart && last == segment - 1);
    }
    return near;
}
