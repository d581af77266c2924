#include <algorithm>
#include <cmath>

#include "projections/catalogue.h"
#include "projections/map_projections.h"
#include "projections/unit.h"

namespace {

/// The parallels of every 5 degrees: their length, and their distance from the equator. The row before the
/// equator mirrors the one behind it, so that each row from the equator on has a neighbour on both sides.
struct Parallel {
    double length;
    double distance;
};
constexpr Parallel kParallels[] = {
    {0.9986, -0.062}, {1.0, 0.0},       {0.9986, 0.062},  {0.9954, 0.124},  {0.99, 0.186},
    {0.9822, 0.248},  {0.973, 0.31},    {0.96, 0.372},    {0.9427, 0.434},  {0.9216, 0.4958},
    {0.8962, 0.5571}, {0.8679, 0.6176}, {0.835, 0.6769},  {0.7986, 0.7346}, {0.7597, 0.7903},
    {0.7186, 0.8435}, {0.6732, 0.8936}, {0.6213, 0.9394}, {0.5722, 0.9761}, {0.5322, 1.0},
};
constexpr int kLastRow = 17;  ///< the last one with a neighbour on both sides

constexpr const Parallel& Row(int row) {
    return kParallels[row + 1];
}

constexpr double kLongitudeFactor = 0.8487;
constexpr double kLatitudeFactor = 1.3523;

/// A place in the table: a row and the way from it to the next one, 0 to 1.
struct Position {
    int row;
    double part;
};

Position FindLatitude(double latitude) {
    const double rows = std::abs(latitude) * 0.2;
    const int row = static_cast<int>(std::clamp(std::floor(rows - 1e-10), 0.0, double{kLastRow}));
    return {row, rows - row};
}

/// The parabola through a row and its neighbours.
double Interpolate(double Parallel::*column, const Position& at) {
    const double before = Row(at.row - 1).*column;
    const double here = Row(at.row).*column;
    const double after = Row(at.row + 1).*column;
    return ((after - here - here + before) * at.part + (after - before)) * (at.part * 0.5) + here;
}

/// The same parabola solved for the position.
Position FindDistance(double distance) {
    int row = kLastRow;
    while (row > 0 && Row(row).distance > distance)
        --row;
    const double before = Row(row - 1).distance;
    const double here = Row(row).distance;
    const double after = Row(row + 1).distance;
    const double slope = after - before;
    const double bend = after - here - here + before;
    const double rest = 2.0 * (distance - here);
    return {row, 2.0 * rest / (slope + std::sqrt(slope * slope + 4.0 * bend * rest))};
}

/// The points of a box that come out farthest up, down, left and right. Parallels grow shorter towards the
/// poles: on the way to the map a side lies farthest out next to the equator, on the way back farthest from
/// it.
struct Outermost {
    SGeoPoint top;
    SGeoPoint bottom;
    SGeoPoint left;
    SGeoPoint right;

    Outermost(const SGeoExtent& box, bool towardsEquator)
        : top{0.0, box.top}, bottom{0.0, box.bottom}, left{box.left, 0.0}, right{box.right, 0.0} {
        double outer = std::clamp(0.0, box.bottom, box.top);
        double inner = std::abs(box.bottom) > std::abs(box.top) ? box.bottom : box.top;
        if (!towardsEquator) std::swap(outer, inner);
        left.y = box.left <= 0.0 ? outer : inner;
        right.y = box.right >= 0.0 ? outer : inner;
    }
};

}  // namespace

Robinson::Robinson(const SSpheroidRow& spheroid) {
    const double radius = spheroid.semiMajorAxis / kMetresPerMile;
    milesPerLongitude_ = kRadiansPerDegree * kLongitudeFactor * radius;
    poleDistance_ = radius * kLatitudeFactor;
}

void Robinson::Forward(SGeoPoint& point) const {
    const Position at = FindLatitude(point.y);
    point.x *= Interpolate(&Parallel::length, at) * milesPerLongitude_;
    point.y =
        point.y == 0.0 ? 0.0 : std::copysign(Interpolate(&Parallel::distance, at) * poleDistance_, point.y);
}

bool Robinson::Inverse(SGeoPoint& point) const {
    // A pole may come back from another unit a little beyond itself.
    constexpr double kBeyondPole = 1.0 + 1e-12;
    const double distance = std::abs(point.y) / poleDistance_;
    if (!(distance <= kBeyondPole) || !(std::abs(point.x) * kLongitudeFactor / 180.0 <= milesPerLongitude_))
        return false;
    const Position at = FindDistance(std::min(distance, 1.0));
    point.x /= Interpolate(&Parallel::length, at) * milesPerLongitude_;
    point.y = std::copysign((at.row + at.part) * 5.0, point.y);
    return true;
}

void Robinson::ForwardBox(SGeoExtent& extent) const {
    Outermost points(extent, true);
    for (SGeoPoint* point : {&points.top, &points.bottom, &points.left, &points.right})
        Forward(*point);
    extent = {points.left.x, points.top.y, points.right.x, points.bottom.y};
}

bool Robinson::InverseBox(SGeoExtent& extent) const {
    Outermost points(extent, false);
    for (SGeoPoint* point : {&points.top, &points.bottom, &points.left, &points.right})
        if (!Inverse(*point)) return false;
    // The corners of a box can lie beside the map.
    extent = {std::max(points.left.x, -180.0), points.top.y, std::min(points.right.x, 180.0),
              points.bottom.y};
    return extent.left <= extent.right;
}
