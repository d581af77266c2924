#include <algorithm>

#include "directions/recognition/recognizer.h"

namespace {

class CSimpleRecognizer final : public CRecognizerI {
public:
    explicit CSimpleRecognizer(const SRecognizerSetup& setup)
        : facts_(setup.facts),
          rule_(setup.CompileRule()),
          closeMiles_(setup.GetNumber(RecognizerParam::closePointsThreshold, kCloseMiles)) {}

    void Recognize(uint32_t junction, Results& results) override {
        if (junction == GetElementCount()) return;
        FindPlaces(junction);
        for (const double fraction : fractions_) {
            const SPathPosition place{junction, fraction};
            occurrences_.clear();
            SRuleEvalContext context{
                .path = GetPath(), .pre = {}, .cur = place, .occurrences = &occurrences_};
            if (junction > 0) context.pre = {junction - 1, 0.0};
            if (rule_.Evaluate(context)) AddTurn(place, results);
        }
    }

private:
    /// A rule may begin to hold at the start of an element, and wherever one of its facts does.
    void FindPlaces(uint32_t element) {
        fractions_.assign(1, 0.0);
        for (const uint32_t fact : rule_.GetFacts())
            for (auto occurrence = facts_.FindFirstOccurrence(element, fact);
                 occurrence && occurrence->position.element == element;
                 occurrence = facts_.NextOccurrence(*occurrence))
                fractions_.push_back(occurrence->position.fraction);
        std::ranges::sort(fractions_);
        fractions_.erase(std::unique(fractions_.begin(), fractions_.end()), fractions_.end());
    }

    void AddTurn(SPathPosition place, Results& results) const {
        CRecognitionData& data = AddResult(results, place, place, LegIndex(place.element));
        data.Set(DataKey::relatedElement, place.element);
        data.Set(DataKey::closeDistance, closeMiles_);
        data.Set(DataKey::recognizerKind, RecognizerKind::simple);
        // The first fact that knows the roads tells them.
        for (auto fact = occurrences_.rbegin(); fact != occurrences_.rend(); ++fact) {
            const auto after = facts_.GetFactData(*fact, FactKey::elementAfter);
            if (!after) continue;
            data.Set(DataKey::coveredRoad, *after);
            if (const auto before = facts_.GetFactData(*fact, FactKey::elementBefore))
                data.Set(DataKey::previousRoad, *before);
        }
    }

    CFactsAccessI& facts_;
    CRule rule_;
    double closeMiles_;
    std::vector<double> fractions_{};
    std::vector<SFactOccurrence> occurrences_{};
};

}  // namespace

RecognizerPtr CreateSimpleRecognizer(const SRecognizerSetup& setup) {
    return std::make_unique<CSimpleRecognizer>(setup);
}
