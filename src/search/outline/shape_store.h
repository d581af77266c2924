#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/util/geo_extent.h"

/// A point of some lines.
struct SDTLinePoint {
    SGeoPoint place;
    uint32_t line;  ///< neighbours with the same number are connected
};

/// The lines of the streets that an outline goes around.
class CDTShapeStore {
public:
    /// Makes room for so many lines.
    void Reserve(size_t lines);
    void AddLine(std::span<const SGeoPoint> points);
    /// A line that comes back to its first point.
    void AddRing(std::vector<SGeoPoint> points) {
        points.push_back(points.front());
        AddLine(points);
    }

    std::span<const SGeoPoint> GetPoints() const { return points_; }
    /// Whether a line leads from the point before to this one.
    bool IsConnected(size_t point) const { return !areLineStarts_[point]; }
    const SGeoExtent& GetExtent() const { return extent_; }
    /// The largest distance between connected points.
    double GetLongestSegment() const { return longestSegment_; }

private:
    std::vector<SGeoPoint> points_;
    std::vector<bool> areLineStarts_;
    SGeoExtent extent_;
    double longestSegment_ = 0.0;
};

/// Finds the segments of a store's lines in the neighbourhood of a place. The store must outlive it.
class CDTSegmentGrid {
public:
    explicit CDTSegmentGrid(const CDTShapeStore& streets);

    const CDTShapeStore& GetStreets() const { return streets_; }
    /// The segments that pass within `radius`, in the order of the lines. Ends beyond `reach` are left out.
    std::vector<SDTLinePoint> FindNear(SGeoPoint centre, double radius, double reach) const;

private:
    /// Segments have the numbers of the points where they end. A line's first point is one by itself.
    struct Segment {
        SGeoPoint from;
        SGeoPoint to;
    };

    Segment GetSegment(uint32_t segment) const;
    uint32_t ColumnOf(double x) const;
    uint32_t RowOf(double y) const;
    /// Calls `visit` with each cell through which a segment leads.
    template <class Visit>
    void VisitCells(const Segment& segment, Visit visit) const;
    /// Those that pass within a distance, in their order.
    std::vector<uint32_t> FindSegments(SGeoPoint centre, double radius) const;

    const CDTShapeStore& streets_;
    // The numbers of the segments, cell by cell and row by row. Cell i has those from cellStarts_[i] on.
    uint32_t cellsPerSide_;
    std::vector<uint32_t> cellStarts_;
    std::vector<uint32_t> segments_;
};
