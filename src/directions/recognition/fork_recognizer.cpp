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
          forks_(setup.network, setup.names, CForkRecognize::Branches::ofOneKind),
          intersection_(intersection),
          turnAngle_(setup.network.GetAttribute(u"TURNANGLE")) {}

    void Recognize(uint32_t junction, Results& results) override {
        if (junction == 0 || junction == GetElementCount()) return;
        for (auto place = facts_.FindFirstOccurrence(junction, intersection_);
             place && place->position.element == junction; place = facts_.NextOccurrence(*place)) {
            // Inside an element, the intersection knows the parts that meet there.
            const uint32_t before = facts_.GetFactData(*place, FactKey::elementBefore).value_or(junction - 1);
            const uint32_t after = facts_.GetFactData(*place, FactKey::elementAfter).value_or(junction);
            if (!FollowsRoad(before, after)) continue;
            const std::optional<ForkSide> side = forks_.Recognize(before, after);
            if (!side) continue;
            CRecognitionData& data = AddResult(results, place->position, place->position, LegIndex(junction));
            data.Set(DataKey::forkSide, *side);
            data.Set(DataKey::recognizerKind, RecognizerKind::fork);
        }
    }

private:
    bool FollowsRoad(uint32_t before, uint32_t after) const {
        if (roadGroups_.GetGroup(after) == RoadClass::unknown) return false;
        const int32_t turn = after < GetElementCount()
                                 ? network_.GetLong(after, turnAngle_)
                                 : static_cast<int32_t>(forks_.GetTurnAngle(before, after));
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
    const auto intersection = setup.facts.FindFact(setup.GetText(RecognizerParam::factIntersection));
    const auto classChange = setup.facts.FindFact(setup.GetText(RecognizerParam::factClassChange));
    if (!intersection || !classChange || !setup.HasAttributes({u"TURNANGLE", u"ROADGROUP"})) return nullptr;
    return std::make_unique<CForkRecognizer>(setup, *intersection);
}
