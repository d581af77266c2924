#pragma once

#include <span>
#include <vector>

#include "projections/distance.h"

/// A line as it is driven: places on it are told by fractions of its length, from 0 to 1, and what lies
/// beyond is an end. Neither gaps between its parts nor repeated points have a length. Where the map has a
/// seam, the points must lie beside each other, see CPrjDistance::Beside.
class CMeasuredLine {
public:
    explicit CMeasuredLine(const CPrjDistance& distance);

    /// Goes on with points that are not joined to those before. kXJUnspecified for a length that cannot be
    /// measured.
    void AddPart(std::span<const SGeoPoint> points);

    // The line must have points.

    struct SPlace {
        SGeoPoint point;
        size_t next;  ///< the number of the point that ends its segment: the first one, where two meet
    };
    SPlace GetPlace(double fraction) const;
    /// Where a place on a segment lies on the whole line.
    double GetFraction(const SPlace& place) const;
    /// The part between two places, with both, even where they are one.
    std::vector<SGeoPoint> Cut(double from, double to) const;

private:
    /// The length up to a place. What only rounding keeps from a point is at that point.
    double GetLength(double fraction) const;

    CPrjDistance distance_;
    std::vector<SGeoPoint> points_{};
    std::vector<double> lengths_{};  ///< from the start to each point
};

// The same for a line in one part, which is only measured where that is needed.

/// The line must have points.
CMeasuredLine::SPlace FindPlace(std::span<const SGeoPoint> line, double fraction,
                                const CPrjDistance& distance);
/// CNotSupportedException for a line without points.
std::vector<SGeoPoint> CutLine(std::span<const SGeoPoint> line, double from, double to,
                               const CPrjDistance& distance);
