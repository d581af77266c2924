#include "directions/rules/side_roads.h"

#include <cmath>

#include "directions/geometry/angle_attributes.h"
#include "directions/geometry/route_angles.h"

CSideValencyCalcIm::CSideValencyCalcIm(CDirectionsNetworkI& network)
    : network_(network), azimuths_(network), shape_(network.GetAttribute(u"SHAPE")) {}

SSideRoads CSideValencyCalcIm::Count(uint32_t before, uint32_t after) const {
    // Angles in whole degrees, clockwise from the street on which the route comes. So roads on its left have
    // smaller angles than the one that it takes, and those on its right have greater ones.
    const std::optional<double> back = azimuths_.GetToAzimuth(before);
    const auto getAngle = [&](uint32_t road) -> std::optional<int64_t> {
        const std::optional<double> azimuth = azimuths_.GetFromAzimuth(road);
        if (!azimuth || !back) return std::nullopt;
        return (std::lround(NormalizeAngle(*azimuth)) - std::lround(NormalizeAngle(*back)) + 360) % 360;
    };

    SSideRoads roads;
    const std::optional<int64_t> ahead = getAngle(after);
    if (!ahead) return roads;
    for (const auto& [road, junction] : network_.GetAdjacentElements(before, true, false)) {
        const std::optional<int64_t> angle = getAngle(road);
        if (!angle || network_.GetElement(road).IsSameStreet(network_.GetElement(after))) continue;
        const int64_t side = *angle == 0 || *angle == *ahead ? CompareShapes(before, road) : *angle - *ahead;
        if (side < 0) ++roads.left;
        if (side > 0) ++roads.right;
    }
    return roads;
}

/// The side of a road whose angle does not tell it, by its first metres: negative on the left, positive on
/// the right.
int CSideValencyCalcIm::CompareShapes(uint32_t before, uint32_t road) const {
    const CDirShapeI* from = network_.GetShape(before, shape_);
    const CDirShapeI* to = network_.GetShape(road, shape_);
    if (!from || !to) return 0;
    const std::optional<double> back = MeasureDirection(*from, ElementEnd::to, network_.GetDistance());
    const std::optional<double> ahead = MeasureDirection(*to, ElementEnd::from, network_.GetDistance());
    if (!back || !ahead) return 0;
    const int64_t turn = std::lround(ComputeTurnAngle(*back, *ahead)) % 360;
    return turn == 0 ? 0 : turn <= 180 ? 1 : -1;
}
