/*
 * Recognizes two turns that follow each other so closely that they can be told together.
 * Recognize() looks at one element at a time: the turns at its start and at its end must both
 * satisfy the rule, and its length must not exceed the threshold. The result keeps the first turn
 * in its own data and the second under a custom origin.
 */
#include "directions/geometry/turn_angle_calc.h"
#include "directions/recognition/recognizer.h"

namespace {

class CComplexRecognizer final : public CRecognizerI {
public:
    CComplexRecognizer(const SRecognizerSetup& setup, CRule rule, uint32_t origin)
        : network_(setup.network),
          turns_(setup.network),
          rule_(std::move(rule)),
          length_(setup.network.GetAttribute(u"LENGTH")),
          miles_(setup.GetNumber(RecognizerParam::distanceThreshold, 0.0)),
          origin_(origin) {}

    void Recognize(uint32_t junction, Results& results) override {
        const uint32_t second = junction + 1;
        // The first turn needs an element before it, the second needs one behind it, and no leg
        // may end between them.
        if (junction == 0 || second >= GetElementCount() || IsBetweenLegs(second)) return;
        if (IsLonger(network_.GetDouble(junction, length_), miles_) || !IsTurn(junction) || !IsTurn(second))
            return;
        CRecognitionData& data = AddResult(results, {junction, 0.0}, {second, 0.0}, LegIndex(junction));
        data.Set(DataKey::relatedElement, junction);
        data.Set(DataKey::recognizerKind, RecognizerKind::complex);
        data.SetAngle(GetAngle(junction), junction);
        // For junction 4, this is the angle from element 4 to 5, while the result's own angle is
        // that from 3 to 4. Turn words with this custom origin read it, and FindPlace() reads the
        // element stored below.
        data.Set(DataKey::angle, GetAngle(second), origin_);
        data.Set(DataKey::maneuverEnd, second, origin_);
    }

private:
    bool IsTurn(uint32_t junction) const {
        return rule_({.path = GetPath(), .pre = SPathPosition{junction - 1, 0.0}, .cur = {junction, 0.0}});
    }
    double GetAngle(uint32_t junction) const {
        // A turn without a known angle is recorded as straight on.
        return turns_.GetTurnBetween(junction - 1, junction).value_or(0.0);
    }

    const CDirectionsNetworkI& network_;
    CTurnAngleCalc turns_;
    CRule rule_;
    uint32_t length_;
    double miles_;     ///< between the turns at most
    uint32_t origin_;  ///< the group of the values that belong to the second turn
};

}  // namespace

RecognizerPtr CreateComplexRecognizer(const SRecognizerSetup& setup) {
    // Phrases may name it even where the recognizer is left out.
    const uint32_t origin = setup.origins.GetNumber(setup.FindText(RecognizerParam::origin));
    if (!setup.HasAttributes({u"LENGTH", u"TURNANGLE", u"SHAPE"})) return nullptr;
    CRule rule = setup.CompileRule();
    return rule ? std::make_unique<CComplexRecognizer>(setup, std::move(rule), origin) : nullptr;
}
