/*
 * Builds distance measures for a sphere or a plane and applies them to points, lines and
 * rectangles. A radius of 0 stands for the plane; the scales turn coordinates into degrees or map
 * lengths, and the width of the world is held in scaled x. Measuring takes two steps: Prepare
 * scales a point and, on a sphere, turns it into radians with the cosine of its latitude, then
 * Between compares two such points. InMiles rescales what InUnits returns, and BelowMap shrinks
 * the result of InMiles.
 */
#include "projections/distance.h"

#include <numbers>

#include "projections/coordinate_system.h"

CPrjDistance CPrjDistance::OnSphere(double radius, double degreesPerUnit) {
    CPrjDistance distance;
    distance.radius_ = radius;
    distance.xScale_ = distance.yScale_ = degreesPerUnit;
    // In degrees, because x is scaled to degrees first. With 0.9 degrees to a unit, Repeat shifts
    // by 360 / 0.9 = 400 units.
    distance.worldWidth_ = 360.0;
    return distance;
}

CPrjDistance CPrjDistance::InPlane(double xScale, double yScale, double worldWidth) {
    CPrjDistance distance;
    distance.xScale_ = xScale;
    distance.yScale_ = yScale;
    distance.worldWidth_ = worldWidth;
    return distance;
}

CPrjDistance CPrjDistance::InUnits(const CProjectionI& system) {
    return system.GetTransform().GetDistance();
}

CPrjDistance CPrjDistance::InMiles(const CProjectionI& system) {
    const double milesPerUnit = GetMilesPerUnit(system).value_or(1.0);
    CPrjDistance distance = InUnits(system);
    // With a radius of 1 / factor, the factor within milesPerUnit cancels out and the semi-major
    // axis in miles remains.
    if (system.IsGeographic())
        return OnSphere(distance.radius_ * milesPerUnit,
                        system.GetTransform().GetUnit().factor / kRadiansPerDegreeUnit);
    // The width of the world has to grow along with x, since Between compares it with scaled
    // differences. An infinite width stays infinite.
    return InPlane(distance.xScale_ * milesPerUnit, distance.yScale_ * milesPerUnit,
                   distance.worldWidth_ * milesPerUnit);
}

CPrjDistance CPrjDistance::OnMap(const CProjectionI& system, double trueParallel) {
    if (!system.IsGeographic()) return {};
    const EquidistantCylindrical map(system.GetDatum()->GetSpheroid(), trueParallel);
    const double degreesPerUnit = system.GetTransform().GetUnit().factor / kRadiansPerDegreeUnit;
    return InPlane(map.MilesPerLongitude() * degreesPerUnit, map.MilesPerLatitude() * degreesPerUnit,
                   map.MilesPerLongitude() * 360.0);
}

CPrjDistance CPrjDistance::BelowMap(const CProjectionI& system, double trueParallel) {
    // Nowhere is the map more compressed than along the equator.
    CPrjDistance distance = InMiles(system);
    // With a true parallel of 60 degrees the map draws the equator at half its length, so the
    // radius is halved too.
    distance.radius_ *= std::cos(trueParallel * kRadiansPerDegree);
    return distance;
}

CPrjDistance::SSpot CPrjDistance::GetSpot(const SGeoPoint& point) const {
    const auto [x, y, cosine] = Prepare(point);
    if (radius_ == 0.0) return {x, y, 0.0};
    return {radius_ * cosine * std::cos(x), radius_ * cosine * std::sin(x), radius_ * std::sin(y)};
}

std::optional<double> CPrjDistance::Along(std::span<const SGeoPoint> line) const {
    if (line.empty()) return 0.0;
    double length = 0.0;
    Prepared last = Prepare(line[0]);
    for (const SGeoPoint& point : line.subspan(1)) {
        const Prepared next = Prepare(point);
        const std::optional<double> step = Between(last, next);
        // One step that cannot be measured voids the whole length; a partial sum is not returned.
        if (!step) return {};
        length += *step;
        last = next;
    }
    return length;
}

SGeoExtent CPrjDistance::Around(const SGeoPoint& point, double distance) const {
    double width = distance;
    double height = distance;
    if (radius_ != 0.0) {
        const double angle = distance / radius_;
        // A circle is widest where meridians touch it, on the side of the nearer pole.
        const double sine = std::sin(std::min(angle, std::numbers::pi / 2)) / Prepare(point).cosine;
        // A sine of 1 or more means that the circle reaches a pole and with it all longitudes. The
        // angle is held at a quarter turn because the sine would fall again beyond it. At latitude
        // 60 an angle of 10 degrees gives 0.174 / 0.5 = 0.347, so the width is about 20.3 degrees
        // to each side and the height 10.
        width = (sine < 1.0 ? std::asin(sine) : std::numbers::pi) / kRadiansPerDegree;
        height = angle / kRadiansPerDegree;
    }
    width /= xScale_;
    height /= yScale_;
    return {point.x - width, point.y + height, point.x + width, point.y - height};
}

std::vector<SGeoExtent> CPrjDistance::Repeat(const SGeoExtent& extent) const {
    std::vector<SGeoExtent> extents{extent};
    if (!std::isfinite(worldWidth_)) return extents;
    const double width = worldWidth_ / xScale_;
    // An extent from 170 to 190 degrees also comes as -190 to -170, which finds a place stored at
    // -175.
    for (const double shift : {width, -width})
        extents.push_back({extent.left + shift, extent.top, extent.right + shift, extent.bottom});
    return extents;
}

std::optional<double> GetMilesPerUnit(const CProjectionI& system) {
    const std::optional<SUnitInfo> unit = system.GetUnit();
    if (!unit) return {};
    if (unit->code == kMile) return 1.0;
    if (!unit->IsAngular()) return unit->factor / kMetresPerMile;
    // The factor is in radians here, so its product with the semi-major axis is the length of one
    // unit along the equator, in metres.
    return unit->factor * system.GetDatum()->GetSpheroid().semiMajorAxis * (1.0 / kMetresPerMile);
}
