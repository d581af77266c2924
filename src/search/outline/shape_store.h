#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/util/geo_extent.h"

/// A point of some lines.
struct SDTLinePoint {
    SGeoPoint place;
    bool isConnected;  ///< whether the line comes there from the point before
};

/// The lines of streets, such as those that an outline goes around.
class CDTShapeStore {
public:
    /// Makes room for so many lines.
    void Reserve(size_t lines);
    /// Answers the number of its first point.
    uint32_t AddLine(std::span<const SGeoPoint> points);

    std::span<const SGeoPoint> GetLine(uint32_t firstPoint) const;
    std::span<const SGeoPoint> GetPoints() const { return points_; }
    /// Whether a line leads from the point before to this one.
    bool IsConnected(size_t point) const { return !areLineStarts_[point]; }
    /// The largest distance between connected points.
    double GetLongestSegment() const { return longestSegment_; }

private:
    std::vector<SGeoPoint> points_;
    std::vector<bool> areLineStarts_;
    double longestSegment_ = 0.0;
};
