/*
 * Sorts a route item into the type of maneuver that a host draws, first by its maneuver code and
 * then, where that leaves it open, by angles, neighbouring roads or the item's own data. Angles
 * run clockwise with 0 for straight on, so values between 0 and 180 turn to the right. The
 * functions keep no state, and data that fits none of the cases ends as unknown.
 */
#include "directions/generator/maneuver_type.h"

#include <cmath>

#include "directions/geometry/route_angles.h"

namespace {

ManeuverType ClassifyTurnAngle(double angle) {
    // Comes before NormalizeAngle, which answers 0 for a value that is not finite and would so
    // make it straight.
    if (!std::isfinite(angle)) return ManeuverType::unknown;
    angle = NormalizeAngle(angle);
    if (angle <= 15 || angle >= 345) return ManeuverType::straight;
    // The bands on the right mirror those on the left about 180: 45 bears right and 315 bears
    // left, 110 is still turnRight and 250 already turnLeft.
    if (angle <= 45) return ManeuverType::bearRight;
    if (angle <= 110) return ManeuverType::turnRight;
    if (angle < 180) return ManeuverType::sharpRight;
    if (std::abs(angle - 180) < 1e-8) return ManeuverType::uTurn;
    if (angle < 250) return ManeuverType::sharpLeft;
    return angle < 315 ? ManeuverType::turnLeft : ManeuverType::bearLeft;
}

ManeuverType ClassifyComplexTurn(double first, double second) {
    // Straight on and an exact about-turn have no side, so a pair with one of them stays unknown.
    // A value that is not finite becomes 0 by NormalizeAngle and ends the same way. First 90 and
    // then 270 gives turnRightLeft.
    const auto isTurn = [](double angle) { return angle > 15 && angle < 345 && angle != 180; };
    first = NormalizeAngle(first);
    second = NormalizeAngle(second);
    if (!isTurn(first) || !isTurn(second)) return ManeuverType::unknown;
    if (first > 180) return second > 180 ? ManeuverType::turnLeftLeft : ManeuverType::turnLeftRight;
    return second > 180 ? ManeuverType::turnRightLeft : ManeuverType::turnRightRight;
}

/// Ramps are told by the roads that they connect.
ManeuverType ClassifyRamp(uint32_t ramp, double turnAngle, uint32_t elementCount,
                          const CRoadGroupHlp& roads) {
    if (ramp >= elementCount || roads.GetGroup(ramp) != RoadClass::ramp) return ClassifyTurnAngle(turnAngle);
    // Walks out both ways over adjoining ramps to the first other road or to the end of the path.
    // Highway, ramp, ramp, street puts before on the highway and after on the street, which is a
    // highwayExit.
    uint32_t before = ramp;
    while (before > 0 && roads.GetGroup(before) == RoadClass::ramp)
        --before;
    uint32_t after = ramp;
    while (after + 1 < elementCount && roads.GetGroup(after) == RoadClass::ramp)
        ++after;
    const bool leadsToHighway = roads.GetGroup(after) == RoadClass::highway;
    if (roads.GetGroup(before) == RoadClass::highway)
        return leadsToHighway ? ManeuverType::highwayChange : ManeuverType::highwayExit;
    return leadsToHighway ? ManeuverType::highwayMerge : ClassifyTurnAngle(turnAngle);
}

ManeuverType ClassifyFork(const CRouteItemI& item) {
    const std::optional<uint32_t> side = item.data.GetUInt32(DataKey::forkSide);
    if (!side) return ManeuverType::unknown;
    switch (static_cast<ForkSide>(*side)) {
        case ForkSide::center: return ManeuverType::forkCenter;
        case ForkSide::left: return ManeuverType::forkLeft;
        case ForkSide::right: return ManeuverType::forkRight;
    }
    // Reached by a number that matches none of the sides, since the cast does not check it.
    return ManeuverType::unknown;
}

ManeuverType ClassifyElevation(const CRouteItemI& item) {
    const auto road = item.data.GetUInt32(DataKey::roadClass);
    if (!road) return ManeuverType::unknown;
    switch (static_cast<RoadClass>(*road)) {
        case RoadClass::stairs: return ManeuverType::stairs;
        case RoadClass::escalator: return ManeuverType::escalator;
        case RoadClass::elevator: return ManeuverType::elevator;
        case RoadClass::pedestrianRamp: return ManeuverType::pedestrianRamp;
        default: return ManeuverType::unknown;
    }
}

}  // namespace

ManeuverType GetManeuverType(const CRouteItemI& item, double turnAngle, double secondAngle,
                             const CPathI& path, const CRoadGroupHlp& roads) {
    switch (item.maneuver) {
        case ManeuverCode::ramp:
            return ClassifyRamp(item.position.element, turnAngle, path.GetElementCount(), roads);
        case ManeuverCode::ferry: return ManeuverType::ferry;
        case ManeuverCode::turn: return ClassifyTurnAngle(turnAngle);
        case ManeuverCode::roundabout: return ManeuverType::roundabout;
        case ManeuverCode::complex: return ClassifyComplexTurn(turnAngle, secondAngle);
        case ManeuverCode::departure: return ManeuverType::depart;
        case ManeuverCode::arrival: return ManeuverType::stop;
        case ManeuverCode::fork: return ClassifyFork(item);
        case ManeuverCode::uTurn: return ManeuverType::uTurn;
        case ManeuverCode::tripItem: return ManeuverType::tripItem;
        case ManeuverCode::elevation: return ClassifyElevation(item);
        case ManeuverCode::passage: return ManeuverType::passage;
        default: return ManeuverType::unknown;
    }
}
