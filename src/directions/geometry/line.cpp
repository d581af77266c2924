/*
 * Finds places on a line by their share of its length and cuts out the part between two of them.
 * The segments are measured first, a fraction is then turned into a segment and a share of it, and
 * the cut joins both places with the points of the line that lie between.
 */
#include "directions/geometry/line.h"

#include <cmath>
#include <numeric>
#include <vector>

#include "framework/object/error.h"

namespace {

/// A place on a line: on the way from the point with a number to the next one.
struct SLengthPoint {
    SGeoPoint point;
    size_t segment;
    double fraction;  ///< of the segment
};

std::vector<double> MeasureSegments(std::span<const SGeoPoint> line, const CPrjDistance& distance) {
    std::vector<double> lengths;
    for (size_t i = 1; i < line.size(); ++i) {
        const std::optional<double> length = distance.Between(line[i - 1], line[i]);
        RequireValid(length);
        lengths.push_back(*length);
    }
    return lengths;
}

// The line must not be empty. Lengths of 2, 3 and 5 with fraction 0.5 aim at 5, the end of the
// second segment: the answer is the third point, with segment 1 and share 1.
SLengthPoint Locate(std::span<const SGeoPoint> line, const std::vector<double>& lengths, double fraction) {
    if (fraction <= 0.0 || lengths.empty()) return {line.front(), 0, 0.0};
    const size_t last = lengths.size() - 1;
    if (fraction >= 1.0) return {line.back(), last, 1.0};
    const double target = fraction * std::accumulate(lengths.begin(), lengths.end(), 0.0);
    double start = 0.0;
    size_t segment = 0;
    while (segment < last && start + lengths[segment] < target)
        start += lengths[segment++];
    // A point of the line is the end of a segment, not the start of the next one.
    if (target >= start + lengths[segment]) return {line[segment + 1], segment, 1.0};
    // The segment's length is above 0 here, as the target lies before its end and not before its
    // start.
    const double share = (target - start) / lengths[segment];
    const SGeoPoint from = line[segment];
    const SGeoPoint to = line[segment + 1];
    return {{std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share)}, segment, share};
}

}  // namespace

CDirShapeI CutLine(std::span<const SGeoPoint> line, double from, double to, const CPrjDistance& distance) {
    if (line.empty()) ThrowNotSupportedException();
    if (from == 0.0 && to == 1.0) return {line.begin(), line.end()};
    const std::vector<double> lengths = MeasureSegments(line, distance);
    const SLengthPoint start = Locate(line, lengths, from);
    const SLengthPoint end = Locate(line, lengths, to);
    CDirShapeI part{start.point};
    // A start with share 1 is already the point after its segment, so copying begins one point
    // later, or that point would be there twice. An end with share 0 likewise leaves out the point
    // it lies on.
    for (size_t i = start.segment + (start.fraction == 1.0 ? 2 : 1);
         i + (end.fraction == 0.0 ? 1 : 0) <= end.segment; ++i)
        part.push_back(line[i]);
    part.push_back(end.point);
    return part;
}

SGeoPoint GetPointAt(std::span<const SGeoPoint> line, double fraction, const CPrjDistance& distance) {
    if (fraction <= 0.0 || line.size() == 1) return line.front();
    if (fraction >= 1.0) return line.back();
    return Locate(line, MeasureSegments(line, distance), fraction).point;
}
