/*
 * Reports named junctions that the route passes, with whether it enters or leaves a building there
 * or merely passes. The door is looked up first, and without one nothing is added. The action
 * comes from comparing the building names of the elements on both sides. Where two legs meet, the
 * door is told twice, once for each leg.
 */
#include "directions/recognition/recognizer.h"

namespace {

class CDoorTransitionRecognizer final : public CRecognizerI {
public:
    explicit CDoorTransitionRecognizer(const SRecognizerSetup& setup)
        : network_(setup.network),
          name_(setup.network.GetAttribute(u"NAME")),
          building_(setup.network.FindAttribute(setup.GetText(RecognizerParam::buildingNameAttribute))) {}

    void Recognize(uint32_t junction, Results& results) override {
        const std::optional<uint32_t> door = FindDoor(junction);
        if (!door) return;
        const auto add = [&](DoorTransition action, uint32_t leg) {
            const SPathPosition place = GetPlace(junction);
            CRecognitionData& data = AddResult(results, place, place, leg);
            data.Set(DataKey::doorAction, action);
            data.Set(DataKey::doorJunction, *door);
            if (IsOnLastRoad(junction)) data.Set(DataKey::isLastRoad, 1);
        };
        // The first result belongs to the leg of the element that leads here. If element 4 ends
        // leg 0 and junction 5 lies between legs, leg 0 gets the real action and leg 1 a plain
        // pass.
        const uint32_t leg = LegIndex(junction == 0 ? 0 : junction - 1);
        add(GetAction(junction), leg);
        if (IsBetweenLegs(junction)) add(DoorTransition::pass, leg + 1);
    }

private:
    /// A door is a junction with a name. It counts when the route passes the junction itself.
    std::optional<uint32_t> FindDoor(uint32_t junction) const {
        // Without this an empty path would count as its own end, and the index of its last element
        // would wrap around.
        const uint32_t count = GetElementCount();
        if (count == 0) return std::nullopt;
        const bool isAtEnd = junction == count;
        const uint32_t element = isAtEnd ? junction - 1 : junction;
        const SDirNetElement& street = GetPath().elements[element].street;
        // A route that starts or stops part way along a street does not reach the junction there,
        // so a street from 0.3 has no door at its beginning.
        if (isAtEnd ? street.to != 1.0 : street.from != 0.0) return std::nullopt;
        const auto [from, to] = network_.GetEdgeJunctions(element);
        const uint32_t door = isAtEnd ? to : from;
        if (network_.GetString(door, name_).empty()) return std::nullopt;
        return door;
    }

    DoorTransition GetAction(uint32_t junction) const {
        // At both ends of the path one neighbour is absent, so there is nothing to compare.
        if (junction == 0 || junction == GetElementCount()) return DoorTransition::pass;
        const bool wasInside = IsInBuilding(junction - 1);
        if (wasInside == IsInBuilding(junction)) return DoorTransition::pass;
        return wasInside ? DoorTransition::exit : DoorTransition::enter;
    }
    // Without the attribute all elements count as outside, and each door becomes a pass.
    bool IsInBuilding(uint32_t element) const {
        return building_ && !network_.GetString(element, *building_).empty();
    }
    bool IsOnLastRoad(uint32_t junction) const {
        const uint32_t count = GetElementCount();
        if (junction + 1 >= count) return junction == count;
        return LegIndex(junction) != 0 && LegIndex(junction + 1) != 0;
    }

    CDirectionsNetworkI& network_;
    uint32_t name_;
    std::optional<uint32_t> building_;
};

}  // namespace

RecognizerPtr CreateDoorTransitionRecognizer(const SRecognizerSetup& setup) {
    return std::make_unique<CDoorTransitionRecognizer>(setup);
}
