#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/util/geo_extent.h"

/// The lines of the streets that an outline goes around.
class CDTShapeStore {
public:
    struct Point {
        SGeoPoint place;
        uint32_t line;  ///< neighbours with the same number are connected
    };

    void AddLine(std::span<const SGeoPoint> points);

    std::span<const Point> GetPoints() const { return points_; }
    const SGeoExtent& GetExtent() const { return extent_; }
    /// The largest distance between connected points.
    double GetLongestSegment() const { return longestSegment_; }

private:
    std::vector<Point> points_;
    uint32_t lineCount_ = 0;
    SGeoExtent extent_;
    double longestSegment_ = 0.0;
};

/// Finds the points of a store in the neighbourhood of a place. The store must outlive it.
class CDTPointGrid {
public:
    explicit CDTPointGrid(const CDTShapeStore& streets);

    const CDTShapeStore& GetStreets() const { return streets_; }
    /// Those no farther than `radius`, in the order of the lines.
    std::vector<CDTShapeStore::Point> FindNear(SGeoPoint centre, double radius) const;

private:
    uint32_t ColumnOf(double x) const;
    uint32_t RowOf(double y) const;

    const CDTShapeStore& streets_;
    // The numbers of the points, cell by cell and row by row. Cell i has those from cellStarts_[i] on.
    uint32_t cellsPerSide_;
    std::vector<uint32_t> cellStarts_;
    std::vector<uint32_t> points_;
};
