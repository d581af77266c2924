#pragma once

#include <cstddef>
#include <vector>

#include "search/outline/shape_store.h"

/// Finds the lines of a store in the neighbourhood of a place. The store must outlive it.
///
/// Lines that follow each other in the store mostly lie together, as in the tables of streets. So it looks at
/// the extents of whole runs of points first.
class CDTLineFinder {
public:
    explicit CDTLineFinder(const CDTShapeStore& streets);

    const CDTShapeStore& GetStreets() const { return streets_; }
    /// The segments that pass within `radius`, in the order of the lines. Ends beyond `reach` are left out.
    std::vector<SDTLinePoint> FindNear(SGeoPoint centre, double radius, double reach) const;

private:
    static constexpr size_t kPointsPerRun = 64;

    const CDTShapeStore& streets_;
    std::vector<SGeoExtent> runs_;  ///< the extent of each, with the segments that lead to its points
};
