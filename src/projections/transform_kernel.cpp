/*
 * Converts points and extents in place between degrees from Greenwich and the coordinates of a
 * system. TransformKernel visits the kernel in its variant: forward runs Project and then
 * ToSystem, the way back runs FromSystem and then Unproject. Extents pass through ConvertExtent,
 * which settles empty, non-finite and single-point ones before the box path. Between the two
 * steps, coordinates are in degrees for a geographic kernel and in miles for a projected one.
 */
#include "projections/transform_kernel.h"

#include <cmath>

namespace {

bool IsFinite(const SGeoPoint& point) {
    return std::isfinite(point.x) && std::isfinite(point.y);
}

SGeoPoint TopLeft(const SGeoExtent& extent) {
    return {extent.left, extent.top};
}
SGeoPoint BottomRight(const SGeoExtent& extent) {
    return {extent.right, extent.bottom};
}
SGeoExtent Between(const SGeoPoint& topLeft, const SGeoPoint& bottomRight) {
    return {topLeft.x, topLeft.y, bottomRight.x, bottomRight.y};
}
bool IsFinite(const SGeoExtent& extent) {
    return IsFinite(TopLeft(extent)) && IsFinite(BottomRight(extent));
}

void ShiftLongitudes(SGeoExtent& extent, double by) {
    if (by == 0.0) return;
    extent.left += by;
    extent.right += by;
    WrapExtentLongitudes(extent);
}

/// Converts an extent as a point when it is one.
template <class ConvertPoints, class ConvertBox>
bool ConvertExtent(SGeoExtent& extent, ConvertPoints convertPoints, ConvertBox convertBox) {
    // Tested before finiteness, so an empty extent counts as converted whatever its corners hold.
    if (extent.IsEmpty()) return true;
    if (!IsFinite(extent)) return false;
    SGeoPoint point = TopLeft(extent);
    if (point != BottomRight(extent)) return convertBox() && IsFinite(extent);
    const bool converted = convertPoints(std::span(&point, 1));
    // Written back after a failure too; the extent then holds what the point conversion left
    // behind.
    extent = Between(point, point);
    return converted;
}

}  // namespace

void GeographicKernel::Project(SGeoPoint& point) const {
    if (primeMeridian_ != 0.0) point.x = WrapLongitude(point.x - primeMeridian_);
}

void GeographicKernel::Project(SGeoExtent& extent) const {
    ShiftLongitudes(extent, -primeMeridian_);
}

bool GeographicKernel::Unproject(SGeoPoint& point) const {
    // Phrased as a negated "within range" so that NaN, for which every comparison is false, is
    // refused as well. The test comes before the shift, so a refused point stays unchanged.
    if (!(std::abs(point.x) <= 180.0 && std::abs(point.y) <= 90.0)) return false;
    if (primeMeridian_ != 0.0) point.x = WrapLongitude(point.x + primeMeridian_);
    return true;
}

bool GeographicKernel::Unproject(SGeoExtent& extent) const {
    if (!IsGeoExtentInRange(extent)) return false;
    ShiftLongitudes(extent, primeMeridian_);
    return true;
}

SGeoPoint GeographicKernel::ToSystem(const SGeoPoint& point) const {
    if (unit_.code == kDegree) return point;
    // Goes through radians: 90 degrees in grads are 90 * 0.01745... / 0.01570... = 100.
    return {point.x * kRadiansPerDegreeUnit / unit_.factor, point.y * kRadiansPerDegreeUnit / unit_.factor};
}

SGeoPoint GeographicKernel::FromSystem(const SGeoPoint& point) const {
    if (unit_.code == kDegree) return point;
    return {point.x * unit_.factor / kRadiansPerDegreeUnit, point.y * unit_.factor / kRadiansPerDegreeUnit};
}

MapFrame::MapFrame(double centralMeridian, double falseEasting, double falseNorthing, const SUnitInfo& unit)
    : centralMeridian_(centralMeridian),
      falseOrigin_{falseEasting / kMetresPerMile, falseNorthing / kMetresPerMile},
      unit_(unit) {}

SGeoPoint MapFrame::ToSystem(const SGeoPoint& miles) const {
    // The origin is added while everything is still in miles. A false easting of 500000 metres is
    // kept as about 310.685, so x = 0 becomes 500000 again when the unit is the metre.
    const SGeoPoint point{miles.x + falseOrigin_.x, miles.y + falseOrigin_.y};
    if (unit_.code == kMile) return point;
    return {point.x * kMetresPerMile / unit_.factor, point.y * kMetresPerMile / unit_.factor};
}

SGeoPoint MapFrame::FromSystem(const SGeoPoint& point) const {
    SGeoPoint miles = point;
    if (unit_.code != kMile)
        miles = {point.x * unit_.factor / kMetresPerMile, point.y * unit_.factor / kMetresPerMile};
    return {miles.x - falseOrigin_.x, miles.y - falseOrigin_.y};
}

bool TransformKernel::ForwardPoints(std::span<SGeoPoint> points) const {
    return std::visit(
        [points](const auto& kernel) {
            bool converted = true;
            for (SGeoPoint& point : points) {
                const bool isNumber = IsFinite(point);
                // A point that is no number skips Project but not ToSystem. It makes the whole
                // answer false, while the points after it are still converted.
                if (isNumber) kernel.Project(point);
                point = kernel.ToSystem(point);
                converted = isNumber && IsFinite(point) && converted;
            }
            return converted;
        },
        kernel_);
}

bool TransformKernel::InversePoints(std::span<SGeoPoint> points) const {
    return std::visit(
        [points](const auto& kernel) {
            bool converted = true;
            for (SGeoPoint& point : points) {
                point = kernel.FromSystem(point);
                // The order of the operands matters: `converted` stands first so that one failure
                // stops Unproject for the rest, and the first IsFinite keeps NaN and infinity out
                // of Unproject.
                converted = converted && IsFinite(point) && kernel.Unproject(point) && IsFinite(point);
            }
            return converted;
        },
        kernel_);
}

bool TransformKernel::ForwardExtent(SGeoExtent& extent) const {
    const auto convertBox = [&](const auto& kernel) {
        kernel.Project(extent);
        // ToSystem only scales and shifts, so two corners are enough here, while Project needs the
        // extent as a whole.
        extent = Between(kernel.ToSystem(TopLeft(extent)), kernel.ToSystem(BottomRight(extent)));
        return true;
    };
    return ConvertExtent(
        extent, [this](std::span<SGeoPoint> point) { return ForwardPoints(point); },
        [&] { return std::visit(convertBox, kernel_); });
}

bool TransformKernel::InverseExtent(SGeoExtent& extent) const {
    const auto convertBox = [&](const auto& kernel) {
        extent = Between(kernel.FromSystem(TopLeft(extent)), kernel.FromSystem(BottomRight(extent)));
        return kernel.Unproject(extent);
    };
    return ConvertExtent(
        extent, [this](std::span<SGeoPoint> point) { return InversePoints(point); },
        [&] { return std::visit(convertBox, kernel_); });
}
