/*
 * Reports forks at intersections where the route goes on along its road. The fact of an
 * intersection and a moderate turn are tested first, and only then are the branches judged,
 * counting those of one class. The result has no length and tells the side the route keeps to.
 */
#include "directions/recognition/fork.h"
#include "directions/recognition/recognizer.h"

namespace {

/// Whole degrees. A route that turns further does not follow its road.
constexpr int32_t kSharpestTurn = 60;

class CForkRecognizer final : public CRecognizerI {
public:
    CForkRecognizer(const SRecognizerSetup& setup, uint32_t intersection)
        : network_(setup.network),
          facts_(setup.facts),
          roadGroups_(setup.network),
          forks_(setup.network, CForkRecognize::Branches::ofOneKind),
          intersection_(intersection),
          turnAngle_(setup.network.GetAttribute(u"TURNANGLE")) {}

    void Recognize(uint32_t junction, Results& results) override {
        const SPathPosition place{junction, 0.0};
        // Junction 0 has no element before it, which the judgement of the fork needs.
        if (junction == 0 || !facts_.HoldsAt(place, intersection_) || !FollowsRoad(junction)) return;
        const std::optional<ForkSide> side = forks_.Recognize(junction - 1, junction);
        if (!side) return;
        CRecognitionData& data = AddResult(results, place, place, LegIndex(junction));
        data.Set(DataKey::forkSide, *side);
        data.Set(DataKey::recognizerKind, RecognizerKind::fork);
    }

private:
    bool FollowsRoad(uint32_t element) const {
        if (roadGroups_.GetGroup(element) == RoadClass::unknown) return false;
        const int32_t turn = network_.GetLong(element, turnAngle_);
        // Turns run clockwise round the circle, so 350 is a slight left and passes, as does 300,
        // while 90 and 299 do not.
        return turn <= kSharpestTurn || turn >= 360 - kSharpestTurn;
    }

    const CDirectionsNetworkI& network_;
    CFactsAccessI& facts_;
    CRoadGroupHlp roadGroups_;
    CForkRecognize forks_;
    uint32_t intersection_;
    uint32_t turnAngle_;
};

}  // namespace

RecognizerPtr CreateForkRecognizer(const SRecognizerSetup& setup) {
    const auto intersection = setup.GetFact(RecognizerParam::factIntersection);
    const auto classChange = setup.GetFact(RecognizerParam::factClassChange);
    // The constructor fetches TURNANGLE as a required attribute, so its presence is settled here.
    if (!intersection || !classChange || !setup.HasAttributes({u"TURNANGLE", u"ROADGROUP"})) return nullptr;
    return std::make_unique<CForkRecognizer>(setup, *intersection);
}
