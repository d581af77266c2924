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
        if (junction == count || !IsOfClass(junction) || !BeginsAt(junction)) return;
        // A leg between two stops in the same place drives no part of the street.
        const SDirNetElement& street = GetPath().elements[junction].street;
        if (street.from == street.to) return;
        uint32_t end = junction + 1;
        while (end < count && IsOfClass(end) && !BeginsAt(end))
            ++end;
        const uint32_t leg = LegIndex(junction);
        const SPathPosition place =
            end < count && LegIndex(end) == leg ? SPathPosition{end, 0.0} : SPathPosition{end - 1, 1.0};
        CRecognitionData& data = AddResult(results, {junction, 0.0}, place, leg);
        data.Set(DataKey::sequenceEnd, place.element);
        data.Set(DataKey::recognizerKind, RecognizerKind::sequence);
    }

private:
    bool IsOfClass(uint32_t element) const { return roadGroups_.GetGroup(element) == class_; }
    /// Whether a sequence may begin with an element of the class. Legs always begin one, as no fact tells a
    /// change between them.
    bool BeginsAt(uint32_t element) const {
        if (element == 0 || IsBetweenLegs(element) || ChangesAt(element)) return true;
        if (IsOfClass(element - 1)) return false;
        // The fact may hold only where the route leaves the class.
        while (element < GetElementCount() && IsOfClass(element))
            ++element;
        return element == GetElementCount() || IsBetweenLegs(element) || ChangesAt(element);
    }
    bool ChangesAt(uint32_t element) const { return facts_.HoldsAt({element, 0.0}, classChange_); }

    CFactsAccessI& facts_;
    CRoadGroupHlp roadGroups_;
    uint32_t classChange_;
    RoadClass class_;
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
