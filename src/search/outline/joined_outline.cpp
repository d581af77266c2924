#include "search/outline/joined_outline.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <utility>

#include "search/outline/ring_geometry.h"

namespace {

/// A straight part of one ring, from which the other ring may lead away to the outside. Both often run along
/// the same streets, so what is no farther apart than `rounding` is at the same place.
class Stretch {
public:
    Stretch(SGeoPoint from, SGeoPoint to, double rounding)
        : from_(from), to_(to), rounding_(rounding), extent_(ExtentOf(std::array{from, to})) {}

    /// Whether nothing within an extent comes near.
    bool IsBeside(const SGeoExtent& extent) const {
        return extent.right < extent_.left - rounding_ || extent.left > extent_.right + rounding_ ||
               extent.top < extent_.bottom - rounding_ || extent.bottom > extent_.top + rounding_;
    }
    /// Where a segment of the other ring leads away to the left, or in any direction from the end of the
    /// stretch. Not at the end of the segment: the next one begins there.
    std::optional<SGeoPoint> FindBranch(SGeoPoint start, SGeoPoint end) const {
        if (IsBeside(ExtentOf(std::array{start, end}))) return std::nullopt;
        if (Distance(to_, end) > rounding_ && PointSegmentDistance(start, end, to_) <= rounding_) return to_;
        const bool leadsLeft =
            RightOfWay(from_, to_, end) < 0.0 && PointSegmentDistance(from_, to_, end) > rounding_;
        if (!leadsLeft) return std::nullopt;
        if (PointSegmentDistance(from_, to_, start) <= rounding_) return start;
        const double before = RightOfWay(start, end, from_);
        const double after = RightOfWay(start, end, to_);
        if (RightOfWay(from_, to_, start) <= 0.0 || before >= 0.0 || after <= 0.0) return std::nullopt;
        const double part = before / (before - after);
        return SGeoPoint{from_.x + (to_.x - from_.x) * part, from_.y + (to_.y - from_.y) * part};
    }
    /// The angle from the way back clockwise to another: the less, the farther that one leads left.
    double GetTurn(SGeoPoint place, SGeoPoint next) const {
        constexpr double kMargin = 1e-6;  // the way back itself comes last, whatever the rounding
        return ClockwiseTurn(TurnBy(Azimuth(to_, from_), kMargin), Azimuth(place, next));
    }

private:
    SGeoPoint from_;
    SGeoPoint to_;
    double rounding_;
    SGeoExtent extent_;
};

/// Goes around two rings: along one of them, and wherever the other one leads farther left, on along that
/// one.
class OuterWalk {
public:
    OuterWalk(std::vector<SGeoPoint> a, std::vector<SGeoPoint> b, SGeoPoint start)
        : ring_(std::move(a)), other_(std::move(b)) {
        constexpr double kRounding = 1e-8;  // of the rings' size
        const auto distanceOf = [&](SGeoPoint point) { return Distance(start, point); };
        rounding_ = kRounding * distanceOf(*std::ranges::max_element(ring_, {}, distanceOf));
        for (std::vector<SGeoPoint>* ring : {&ring_, &other_}) {
            // A shorter step has no direction. A tiny ring may lose all its points.
            KeepPoints(*ring, [&](SGeoPoint, SGeoPoint point, SGeoPoint after) {
                return Distance(point, after) > 2 * rounding_;
            });
            std::rotate(ring->begin(), std::ranges::max_element(*ring, {}, distanceOf), ring->end());
        }
        // The farthest point is certain to lie outside. The way comes there from beyond.
        if (!other_.empty() && distanceOf(other_[0]) > distanceOf(ring_[0])) std::swap(ring_, other_);
        ringRuns_ = FindRuns(ring_);
        otherRuns_ = FindRuns(other_);
        place_ = {2 * ring_[0].x - start.x, 2 * ring_[0].y - start.y};
    }

    /// Answers the next point at which the way bends.
    SGeoPoint Step() {
        const SGeoPoint ahead = ring_[next_];
        const Stretch stretch(place_, ahead, rounding_);
        next_ = Following(ring_, next_);
        SGeoPoint place = ahead;
        std::pair least{Distance(place_, ahead), stretch.GetTurn(ahead, ring_[next_])};
        std::optional<size_t> nextOfOther;
        for (size_t i = 0; i < other_.size(); ++i) {
            // Most of the other ring is far away.
            if (i % kPointsPerRun == 0 && stretch.IsBeside(otherRuns_[i / kPointsPerRun])) {
                i += kPointsPerRun - 1;
                continue;
            }
            const size_t end = Following(other_, i);
            const std::optional<SGeoPoint> branch = stretch.FindBranch(other_[i], other_[end]);
            if (!branch || IsSame(*branch, place_)) continue;
            const std::pair found{Distance(place_, *branch), stretch.GetTurn(*branch, other_[end])};
            if (found >= least) continue;
            least = found;
            place = *branch;
            nextOfOther = end;
        }
        if (nextOfOther) {
            std::swap(ring_, other_);
            std::swap(ringRuns_, otherRuns_);
            next_ = *nextOfOther;
        }
        return place_ = place;
    }
    bool IsSame(SGeoPoint a, SGeoPoint b) const { return Distance(a, b) <= rounding_; }

private:
    static size_t Following(const std::vector<SGeoPoint>& ring, size_t point) {
        return point + 1 < ring.size() ? point + 1 : 0;
    }

    static constexpr size_t kPointsPerRun = 32;

    /// The extents of the segments that begin at each so many points.
    static std::vector<SGeoExtent> FindRuns(const std::vector<SGeoPoint>& ring) {
        std::vector<SGeoExtent> runs;
        for (size_t begin = 0; begin < ring.size(); begin += kPointsPerRun) {
            const size_t count = std::min(kPointsPerRun + 1, ring.size() - begin);
            runs.push_back(ExtentOf(std::span(ring).subspan(begin, count)));
        }
        if (!runs.empty()) ExtendBounds(runs.back(), std::span(ring).first(1));
        return runs;
    }

    std::vector<SGeoPoint> ring_;  ///< along which the way leads at present
    std::vector<SGeoPoint> other_;
    std::vector<SGeoExtent> ringRuns_;
    std::vector<SGeoExtent> otherRuns_;
    double rounding_;
    SGeoPoint place_;
    size_t next_ = 0;  ///< the point of the ring to which the way leads
};

}  // namespace

std::vector<SGeoPoint> JoinOutlines(const std::vector<SGeoPoint>& outline,
                                    const std::vector<SGeoPoint>& other, SGeoPoint start) {
    OuterWalk walk(outline, other, start);
    std::vector<SGeoPoint> joined{walk.Step()};
    // Should rounding ever lead the way astray, it would not come back.
    const size_t most = 2 * (outline.size() + other.size());
    while (joined.size() < most) {
        const SGeoPoint place = walk.Step();
        if (walk.IsSame(place, joined[0])) return joined;
        joined.push_back(place);
    }
    return outline;
}
