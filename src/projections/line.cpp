/*
 * Measures a line once, then finds places on it and cuts parts from it by fractions of its length.
 * AddPart fills two lists side by side, the points and the length from the start up to each; these
 * lengths never fall, so places are found by binary search. GetLength turns a fraction into a
 * length and snaps it to a nearby point, on which GetPlace and Cut rely when they compare lengths
 * exactly. The free functions answer the plain cases at the ends without measuring.
 */
#include "projections/line.h"

#include <algorithm>
#include <cmath>

#include "framework/object/error.h"

CMeasuredLine::CMeasuredLine(const CPrjDistance& distance) : distance_(distance) {
    constexpr size_t kUsualPoints = 16;
    points_.reserve(kUsualPoints);
    lengths_.reserve(kUsualPoints);
}

void CMeasuredLine::AddPart(std::span<const SGeoPoint> points) {
    double length = lengths_.empty() ? 0.0 : lengths_.back();
    // Empty at the start of each part, so the gap to the part before adds nothing: the points on
    // both sides of it get the same length.
    std::optional<CPrjDistance::Prepared> last;
    for (const SGeoPoint point : points) {
        const CPrjDistance::Prepared prepared = distance_.Prepare(point);
        if (last) length += *RequireValid(distance_.Between(*last, prepared));
        last = prepared;
        points_.push_back(point);
        lengths_.push_back(length);
    }
}

double CMeasuredLine::GetLength(double fraction) const {
    constexpr double kRounding = 1e-14;
    const double whole = lengths_.back();
    const double length = whole * std::clamp(fraction, 0.0, 1.0);
    // With points at 0, 30 and 100, a length of 29.999999999999996 comes out as exactly 30.
    const auto next = std::ranges::lower_bound(lengths_, length - whole * kRounding);
    return next != lengths_.end() && *next <= length + whole * kRounding ? *next : length;
}

CMeasuredLine::SPlace CMeasuredLine::GetPlace(double fraction) const {
    const double length = GetLength(fraction);
    // With lengths 0, 10, 10 and 25, a length of 10 picks the first of the equal points, before
    // the gap. At length 0 the first search would give the first point, which ends no segment,
    // hence the second search. Either way the length at next - 1 is smaller than the one at next,
    // so the share below never divides by zero.
    const auto end = std::max(std::ranges::lower_bound(lengths_, length),
                              std::ranges::upper_bound(lengths_, 0.0));  // of the first segment with a length
    if (end == lengths_.end()) return {points_.back(), points_.size() - 1};
    const auto next = static_cast<size_t>(end - lengths_.begin());
    const double share = (length - lengths_[next - 1]) / (lengths_[next] - lengths_[next - 1]);
    const SGeoPoint from = points_[next - 1];
    const SGeoPoint to = points_[next];
    return {{std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share)}, next};
}

double CMeasuredLine::GetFraction(const SPlace& place) const {
    // The segment starts one point earlier, so next must be at least 1.
    const size_t start = place.next - 1;
    const double length = lengths_[start] + *RequireValid(distance_.Between(points_[start], place.point));
    return lengths_.back() > 0.0 ? std::min(length / lengths_.back(), 1.0) : 0.0;
}

std::vector<SGeoPoint> CMeasuredLine::Cut(double from, double to) const {
    const SPlace start = GetPlace(from);
    const SPlace end = GetPlace(to);
    const double length = GetLength(from);
    if (!(length < GetLength(to))) return {start.point, end.point};
    // The first point that lies truly behind the start. With lengths 0, 10, 10 and 25, a cut from
    // 0.4 finds index 3, and the point before it, at index 2, is the far side of the gap.
    const auto first = static_cast<size_t>(std::ranges::upper_bound(lengths_, length) - lengths_.begin());
    // Behind a gap, the part begins on the other side.
    std::vector<SGeoPoint> part{lengths_[first - 1] == length ? points_[first - 1] : start.point};
    part.insert(part.end(), points_.begin() + first, points_.begin() + end.next);
    part.push_back(end.point);
    return part;
}

CMeasuredLine::SPlace FindPlace(std::span<const SGeoPoint> line, double fraction,
                                const CPrjDistance& distance) {
    if (fraction >= 1.0) return {line.back(), line.size() - 1};
    if (fraction <= 0.0) {
        // Repeated first points are skipped, so that next ends the first segment that leads
        // elsewhere.
        const auto next = std::ranges::find_if(line, [&](SGeoPoint point) { return point != line.front(); });
        return {line.front(),
                next == line.end() ? line.size() - 1 : static_cast<size_t>(next - line.begin())};
    }
    CMeasuredLine measured(distance);
    measured.AddPart(line);
    return measured.GetPlace(fraction);
}

std::vector<SGeoPoint> CutLine(std::span<const SGeoPoint> line, double from, double to,
                               const CPrjDistance& distance) {
    if (line.empty()) ThrowNotSupportedException();
    if (from <= 0.0 && to >= 1.0) return {line.begin(), line.end()};
    CMeasuredLine measured(distance);
    measured.AddPart(line);
    return measured.Cut(from, to);
}
