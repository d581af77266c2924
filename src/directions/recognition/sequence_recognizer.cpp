#include "directions/network/road_group.h"
#include "directions/recognition/recognizer.h"
#include "framework/object/error.h"

namespace {

class CSequenceRecognizer final : public CRecognizerI {
public:
    CSequenceRecognizer(const SRecognizerSetup& setup, uint32_t classChange, RoadClass roadClass)
        : facts_(setup.facts), roadGroups_(setup.network), classChange_(classChange), class_(roadClass) {}

    void Recognize(uint32_t junction, Results& results) override {
        const uint32_t count = GetElementCount();
        if (junction == count) return;
        if (ChangesAt(junction)) FindNext(junction);
        if (junction != start_) return;
        // A leg between two stops in the same place drives no part of the street.
        const SDirNetElement& street = GetPath().elements[junction].street;
        if (street.from == street.to) return;
        const uint32_t leg = LegIndex(junction);
        const SPathPosition place =
            end_ < count && LegIndex(end_) == leg ? SPathPosition{end_, 0.0} : SPathPosition{end_ - 1, 1.0};
        CRecognitionData& data = AddResult(results, {junction, 0.0}, place, leg);
        data.Set(DataKey::sequenceEnd, place.element);
        data.Set(DataKey::recognizerKind, RecognizerKind::sequence);
    }

private:
    /// Finds the sequence between a change and the next one. It may bridge streets of other classes.
    void FindNext(uint32_t change) {
        start_ = change;
        end_ = change + 1;
        while (end_ < GetElementCount() && !ChangesAt(end_))
            ++end_;
        // The fact may hold only where the route leaves the class.
        if (IsOfClass(change) || IsOfClass(end_ - 1))
            while (!IsOfClass(start_))
                ++start_;
        else
            start_ = end_;
    }
    bool IsOfClass(uint32_t element) const { return roadGroups_.GetGroup(element) == class_; }
    /// Legs always begin anew, as no fact tells a change between them.
    bool ChangesAt(uint32_t element) const {
        return element == 0 || IsBetweenLegs(element) || facts_.HoldsAt({element, 0.0}, classChange_);
    }

    CFactsAccessI& facts_;
    CRoadGroupHlp roadGroups_;
    uint32_t classChange_;
    RoadClass class_;
    // The ends of the last sequence that was found; the same place when there is none up to there.
    uint32_t start_ = 0;
    uint32_t end_ = 0;
};

}  // namespace

RecognizerPtr CreateSequenceRecognizer(const SRecognizerSetup& setup) {
    const auto classChange = setup.GetFact(RecognizerParam::factClassChange);
    if (!classChange || !setup.HasAttributes({u"ROADGROUP"})) return nullptr;
    if (!setup.settings.parameters.contains(RecognizerParam::classValue)) return nullptr;
    RoadClass roadClass;
    Require(ReadWord(setup.GetText(RecognizerParam::classValue), roadClass), kXJNotSupported,
            setup.settings.id,
            u"Nobody knows the ClassValue \"" + setup.GetText(RecognizerParam::classValue) + u"\"");
    return std::make_unique<CSequenceRecognizer>(setup, *classChange, roadClass);
}
