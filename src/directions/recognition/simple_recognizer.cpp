/*
 * Reports the junctions where a configured rule holds, each as a single point. The factory
 * compiles the rule once, and the recognizer evaluates it with the elements before and behind the
 * junction.
 */
#include "directions/recognition/recognizer.h"

namespace {

class CSimpleRecognizer final : public CRecognizerI {
public:
    CSimpleRecognizer(const SRecognizerSetup& setup, CRule rule)
        : rule_(std::move(rule)),
          closeMiles_(setup.GetNumber(RecognizerParam::closePointsThreshold, kCloseMiles)) {}

    void Recognize(uint32_t junction, Results& results) override {
        if (junction == GetElementCount()) return;
        const SPathPosition place{junction, 0.0};
        SRuleEvalContext context{.path = GetPath(), .pre = {}, .cur = place};
        // At junction 0 there is no element before, and the subtraction would wrap around.
        if (junction > 0) context.pre = {junction - 1, 0.0};
        if (!rule_(context)) return;
        CRecognitionData& data = AddResult(results, place, place, LegIndex(junction));
        data.Set(DataKey::relatedElement, junction);
        data.Set(DataKey::closeDistance, closeMiles_);
        data.Set(DataKey::recognizerKind, RecognizerKind::simple);
    }

private:
    CRule rule_;
    double closeMiles_;
};

}  // namespace

RecognizerPtr CreateSimpleRecognizer(const SRecognizerSetup& setup) {
    CRule rule = setup.CompileRule();
    // A rule that failed to compile is empty, and null makes the set leave the recognizer out.
    return rule ? std::make_unique<CSimpleRecognizer>(setup, std::move(rule)) : nullptr;
}
