#pragma once

#include <cstddef>
#include <vector>

#include "search/outline/shape_store.h"

/// Finds lines in the neighbourhood of a place. They must outlive it.
///
/// Lines that follow each other mostly lie together, as in the tables of streets. So it looks at the extents
/// of whole runs of lines first.
class CDTLineFinder {
public:
    explicit CDTLineFinder(const SDTLines& lines);

    /// The largest distance between connected points.
    double GetLongestSegment() const { return longestSegment_; }
    /// The segments that pass within `radius`, in the order of the lines. Ends beyond `reach` are left out.
    std::vector<SDTLinePoint> FindNear(SGeoPoint centre, double radius, double reach) const;

private:
    struct SRun {
        SGeoExtent extent{};
        size_t end = 0;  ///< of its lines
    };

    const SDTLines& lines_;
    std::vector<SRun> runs_;
    double longestSegment_ = 0.0;
};
