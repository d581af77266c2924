/*
 * Works out azimuths and turns along a route from the shapes of its elements. For a turn at a
 * position, CRouteWalks goes back and ahead from there over the lines of the path, and CShapeWalk
 * ends each walk at a given distance from the place. The three points found give two azimuths, and
 * ComputeTurnAngle makes the turn from their difference. A place that cannot be read, or points
 * too close to it, give an empty answer.
 */
#include "directions/geometry/route_angles.h"

#include <cmath>
#include <numeric>

#include "framework/object/error.h"
#include "projections/line.h"
#include "values/shapes/geometry.h"

namespace {

constexpr double kRounding = 1e-8;

bool AreOnePlace(SGeoPoint a, SGeoPoint b) {
    return std::abs(a.x - b.x) < kRounding && std::abs(a.y - b.y) < kRounding;
}

/// Takes rounding errors out of angles of whole degrees: a route that turns back turns by exactly 180.
double RoundTurn(double degrees) {
    constexpr double kDegreeRounding = 1e-5;
    const double whole = std::round(degrees);
    // Rounds before it normalizes: 359.999998 becomes 360 and then 0, so a way straight on does
    // not end up just below a full turn.
    return NormalizeAngle(std::abs(degrees - whole) < kDegreeRounding ? whole : degrees);
}

SGeoPoint Between(SGeoPoint from, SGeoPoint to, double share) {
    return {std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share)};
}

/// Whether two places are more than a millimetre apart.
bool AreApart(SGeoPoint a, SGeoPoint b, const CPrjDistance& distance) {
    // A distance that cannot be measured compares as not greater, so such places count as
    // together.
    return distance.Between(a, b) > kMillimetreMiles;
}

/// Follows a line away from a place, until a point is far enough from there or the line ends.
class CShapeWalk {
public:
    CShapeWalk(SGeoPoint start, double miles, const CPrjDistance& distance)
        : start_(start), miles_(miles), distance_(distance), farthest_(start), last_(start) {}

    /// True when the walk has come far enough.
    bool Visit(SGeoPoint point) {
        // Measured straight from the start, not along the line, so a winding road has to get away
        // from the place before the walk ends.
        double length = 0.0;
        if (!AreOnePlace(point, start_)) {
            const std::optional<double> measured = distance_.Between(point, start_);
            RequireValid(measured);
            length = *measured;
        }
        if (length >= miles_) {
            // Sets the point by its share between the last point and this one: the last at 3, this
            // at 8 and 5 asked for give 2 / 5 = 0.4. The divisor is above 0, since a walk goes on
            // only while the last length is below miles_.
            farthest_ = Between(last_, point, (miles_ - lastLength_) / (length - lastLength_));
            return true;
        }
        // If the line ends too soon, the farthest point seen counts and not the last one, which
        // may have bent back towards the start.
        if (length > farthestLength_) {
            farthest_ = point;
            farthestLength_ = length;
        }
        last_ = point;
        lastLength_ = length;
        return false;
    }
    SGeoPoint GetFarthest() const { return farthest_; }

private:
    SGeoPoint start_;
    double miles_;
    const CPrjDistance& distance_;
    SGeoPoint farthest_;
    double farthestLength_ = 0.0;
    SGeoPoint last_;
    double lastLength_ = 0.0;
};

class CRouteWalks {
public:
    // place_ stays empty when the element has no points. Both walks read it unchecked, so ask
    // GetPlace before them.
    CRouteWalks(const CDirectionsNetworkI& network, uint32_t shape, const SPathSpan& range,
                SPathPosition position, double miles)
        : network_(network), shape_(shape), range_(range), position_(position), miles_(miles) {
        const CDirShapeI* line = GetShape(position.element);
        if (!line) return;
        place_ = FindPlace(*line, position.fraction, network.GetLineMeasure());
        ahead_ = (*line)[place_->next];
    }

    const std::optional<CMeasuredLine::SPlace>& GetPlace() const { return place_; }

    SGeoPoint WalkAhead() const {
        CShapeWalk walk(place_->point, miles_, network_.GetDistance());
        // The next point of the line is tried even beyond the range, so a position at the end of
        // the range still gets a direction if its line goes on there.
        if (walk.Visit(ahead_) || position_ >= range_.to) return walk.GetFarthest();
        for (uint32_t element = position_.element; element <= range_.to.element; ++element) {
            const double end = element == range_.to.element ? range_.to.fraction : 1.0;
            // A range may end at the start of an element that is no longer on the path.
            const CDirShapeI* line = end > 0.0 ? GetShape(element) : nullptr;
            if (!line) continue;
            // The element of the place and the next one may touch it anyway, such as when it is
            // the joint between them, so the test starts two elements on. Answering the place
            // itself makes the AreApart test of the callers fail, and no points are given.
            if (element >= position_.element + 2 && ReturnsToStart(*line)) return place_->point;
            const CMeasuredLine::SPlace last = FindPlace(*line, end, network_.GetLineMeasure());
            for (size_t i = element == position_.element ? place_->next : 0; i < last.next; ++i)
                if (walk.Visit((*line)[i])) return walk.GetFarthest();
            if (walk.Visit(last.point)) return walk.GetFarthest();
        }
        return walk.GetFarthest();
    }
    SGeoPoint WalkBack() const {
        CShapeWalk walk(place_->point, miles_, network_.GetDistance());
        // Counts down to range_.from.element itself: the test compares before the decrement, so
        // element 0 is visited too and the body does not run with a wrapped number.
        for (uint32_t element = position_.element + 1; element-- > range_.from.element;) {
            const CDirShapeI* line = GetShape(element);
            if (!line) continue;
            if (element + 3 <= position_.element && ReturnsToStart(*line)) return place_->point;
            for (size_t i = element == position_.element ? place_->next : line->size(); i-- > 0;)
                if (walk.Visit((*line)[i])) return walk.GetFarthest();
        }
        return walk.GetFarthest();
    }

private:
    /// Null for an element without points.
    const CDirShapeI* GetShape(uint32_t element) const {
        const CDirShapeI* line = network_.GetShape(element, shape_);
        return line && !line->empty() ? line : nullptr;
    }
    /// Whether the route comes back to the place along this line. Then no direction is told.
    bool ReturnsToStart(const CDirShapeI& line) const {
        const auto isHere = [this](SGeoPoint end) {
            return !AreApart(end, place_->point, network_.GetDistance());
        };
        return isHere(line.front()) || isHere(line.back());
    }

    const CDirectionsNetworkI& network_;
    uint32_t shape_;
    SPathSpan range_;
    SPathPosition position_;
    double miles_;
    std::optional<CMeasuredLine::SPlace> place_{};
    SGeoPoint ahead_{};  ///< the point of the line that follows
};

}  // namespace

double NormalizeAngle(double degrees) {
    if (!std::isfinite(degrees)) return 0.0;
    double angle = std::fmod(degrees, 360.0);
    // fmod keeps the sign: -450 leaves -90, which becomes 270.
    if (angle < 0) angle += 360.0;
    // Rounding makes an angle just below 0 a whole turn.
    return angle < 360.0 ? angle : 0.0;
}

std::optional<double> ComputeAzimuth(SGeoPoint from, SGeoPoint to, const CPrjDistance& ground) {
    if (from == to) return std::nullopt;
    // Steps in x and in y can cover different ground, so x is scaled at the middle y of the two
    // places before the azimuth is taken.
    const double xScale = ground.GetXScale(std::midpoint(from.y, to.y));
    return Azimuth({}, {(to.x - from.x) * xScale, to.y - from.y});
}

double TurnToGround(double azimuth, double y, const CPrjDistance& ground) {
    const double radians = azimuth * kRadiansPerDegree;
    return Azimuth({}, {std::sin(radians) * ground.GetXScale(y), std::cos(radians)});
}

std::optional<double> ComputeTurnAngle(const SRoutePoints& way, const CPrjDistance& ground) {
    const auto& [before, at, after] = way;
    if (AreOnePlace(before, at) || AreOnePlace(at, after)) return std::nullopt;
    if (AreOnePlace(before, after)) return 180.0;
    // Neither azimuth can be empty, as ComputeAzimuth gives none just for equal points, and those
    // were turned away above.
    return ComputeTurnAngle(*ComputeAzimuth(at, before, ground), *ComputeAzimuth(at, after, ground));
}

double ComputeTurnAngle(double back, double ahead) {
    // back looks to where the route came from, so straight on is back + 180. Coming from the
    // south, back is 180: ahead 90 gives 90, to the right, and ahead 270 gives 270, to the left.
    return RoundTurn(ahead - back + 180.0);
}

std::optional<SGeoPoint> ReadPointAtPosition(const CDirectionsNetworkI& network, uint32_t shape,
                                             SPathPosition position) {
    const CDirShapeI* line = network.GetShape(position.element, shape);
    if (!line || line->empty()) return std::nullopt;
    return FindPlace(*line, position.fraction, network.GetLineMeasure()).point;
}

std::optional<double> ReadBearing(const CDirectionsNetworkI& network, uint32_t shape, SPathPosition from,
                                  SPathPosition to) {
    const std::optional<SGeoPoint> start = ReadPointAtPosition(network, shape, from);
    const std::optional<SGeoPoint> end = start ? ReadPointAtPosition(network, shape, to) : std::nullopt;
    const CPrjDistance& ground = network.GetDistance();
    return end && AreApart(*start, *end, ground) ? ComputeAzimuth(*start, *end, ground) : std::nullopt;
}

std::optional<SRoutePoints> GetShapePointAtPosition(const CDirectionsNetworkI& network, uint32_t shape,
                                                    const SPathSpan& range, SPathPosition position,
                                                    double miles) {
    std::optional<SRoutePoints> points;
    // Lines that cannot be read or measured have no angles.
    TryRun([&] {
        const CRouteWalks walks(network, shape, range, position, miles);
        if (!walks.GetPlace()) return;
        const SRoutePoints found{walks.WalkBack(), walks.GetPlace()->point, walks.WalkAhead()};
        const CPrjDistance& ground = network.GetDistance();
        // Filled in as the last step, so a walk that fails leaves points empty.
        if (AreApart(found.before, found.at, ground) && AreApart(found.at, found.after, ground))
            points = found;
    });
    return points;
}

std::optional<SPointsAhead> GetPointAhead(const CDirectionsNetworkI& network, uint32_t shape,
                                          const SPathSpan& range, SPathPosition position) {
    std::optional<SPointsAhead> points;
    TryRun([&] {
        // Walks ahead only, so it also answers at the start of a route, where nothing lies behind.
        const CRouteWalks walks(network, shape, range, position, 5 * kMilesPerMetre);
        if (!walks.GetPlace()) return;
        const SPointsAhead found{walks.GetPlace()->point, walks.WalkAhead()};
        if (AreApart(found.at, found.ahead, network.GetDistance())) points = found;
    });
    return points;
}
