/*
 * Combines a new turn with the one already noted for an item by their sides alone, so bearLeft
 * followed by sharpRight becomes turnLeftRight.
 */
#include "directions/phrases/told_maneuver.h"

namespace {

enum class Side : uint8_t { none, left, right };

Side GetTurnSide(ManeuverType type) {
    switch (type) {
        case ManeuverType::bearLeft:
        case ManeuverType::turnLeft:
        case ManeuverType::sharpLeft: return Side::left;
        case ManeuverType::bearRight:
        case ManeuverType::turnRight:
        case ManeuverType::sharpRight: return Side::right;
        // The combined types have no side here either, so after turnLeftLeft a third turn replaces
        // what was noted instead of joining it.
        default: return Side::none;
    }
}

}  // namespace

void SetItemManeuverType(std::optional<ManeuverType>& told, ManeuverType type) {
    const Side first = told ? GetTurnSide(*told) : Side::none;
    const Side second = GetTurnSide(type);
    if (first != Side::none && second != Side::none) {
        if (first == Side::left)
            type = second == Side::left ? ManeuverType::turnLeftLeft : ManeuverType::turnLeftRight;
        else
            type = second == Side::left ? ManeuverType::turnRightLeft : ManeuverType::turnRightRight;
    }
    told = type;
}
