/*
 * Adds a result of no length where the route begins and at each junction between two legs. Each
 * tells whether it is the start or a continuation, a distance for closeness and, if one is near
 * enough, the element where the fact of a connection road next holds. That search needs both
 * lengths and the fact; without them the departure is still told.
 */
#include "directions/geometry/element_sums.h"
#include "directions/recognition/recognizer.h"

namespace {

constexpr double kDepartTowardMiles = 0.1;

class CDepartRecognizer final : public CRecognizerI {
public:
    explicit CDepartRecognizer(const SRecognizerSetup& setup)
        : network_(setup.network),
          facts_(setup.facts),
          length_(setup.network.FindAttribute(u"LENGTH")),
          connection_(setup.FindFact(RecognizerParam::factConnectionRoad)),
          towardMiles_(setup.GetNumber(RecognizerParam::departTowardThreshold, kDepartTowardMiles)) {
        if (length_ && connection_)
            closeMiles_ = setup.GetNumber(RecognizerParam::closePointsThreshold, kCloseMiles);
    }

    void Recognize(uint32_t junction, Results& results) override {
        // On an empty path junction 0 equals the element count, so nothing is added.
        if (junction == GetElementCount() || (junction > 0 && !IsBetweenLegs(junction))) return;
        const SPathPosition place{junction, 0.0};
        CRecognitionData& data = AddResult(results, place, place, LegIndex(junction));
        data.Set(DataKey::departKind, junction == 0 ? DepartKind::start : DepartKind::continuation);
        data.Set(DataKey::closeDistance, closeMiles_);
        if (const auto road = FindConnectionRoad(junction)) data.Set(DataKey::relatedElement, *road);
    }

private:
    /// The road towards which the route starts: where the fact FactConnectionRoad next holds, if that is
    /// near.
    std::optional<uint32_t> FindConnectionRoad(uint32_t junction) const {
        if (!length_ || !connection_) return std::nullopt;
        // The search starts one element on, so the result never points back to its own junction.
        const auto road = facts_.FindFirstOccurrence(junction + 1, *connection_);
        // A road on another leg does not count, however near it is.
        if (!road || LegIndex(*road) != LegIndex(junction)) return std::nullopt;
        const double miles = ForEachItemInSpan(network_, *length_, {{junction, 0.0}, {*road, 0.0}});
        if (IsLonger(miles, towardMiles_)) return std::nullopt;
        return road;
    }

    const CDirectionsNetworkI& network_;
    CFactsAccessI& facts_;
    std::optional<uint32_t> length_;
    std::optional<uint32_t> connection_;
    double towardMiles_;
    double closeMiles_ = kCloseMiles;
};

}  // namespace

RecognizerPtr CreateDepartRecognizer(const SRecognizerSetup& setup) {
    return std::make_unique<CDepartRecognizer>(setup);
}
