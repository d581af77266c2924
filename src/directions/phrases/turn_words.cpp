/*
 * Makes the word that tells a turn. CTurnActionToken finds the angle at the current item, picks
 * the configured sector for it and evaluates the phrase of that sector. The angle comes from the
 * data of the recognizer if recorded there, and otherwise from the shape of the route. Without an
 * angle, the sectors for other and none remain. A sector found by an angle may also set the
 * maneuver type of the item.
 */
#include "directions/geometry/route_angles.h"
#include "directions/network/road_group.h"
#include "directions/phrases/phrase_choice.h"
#include "directions/phrases/token_lists.h"
#include "directions/phrases/told_maneuver.h"

namespace {

/// The place of the last item before this one that begins on another element, or the start of the route.
SPathPosition GetPreviousPlace(const STextGenContext& context) {
    const SPathPosition position = context.GetItem().position;
    // The test comes before the decrement, so the loop ends after item 0 without wrapping. With
    // items on elements 2, 5 and 5, the third skips the second and gets its place from the first.
    for (size_t i = context.item; i-- > 0;)
        if (context.items[i].position.element != position.element)
            return context.items[i].GetLastPlaceBefore(position);
    return {};
}

/// Tells how the route turns where an item begins.
class CTurnActionToken final : public CLngTokenI {
public:
    // FindStyleWord() chooses this word only for a configured token, so args.configured is not
    // null. network_ must stay declared before roads_, which is built from it.
    explicit CTurnActionToken(const STokenCreateArgs& args)
        : configured_(*args.configured),
          phrases_(configured_.sectors, args.factory),
          network_(args.setup.network),
          roads_(network_),
          shape_(args.factory.FindAttribute(u"SHAPE")) {}

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        const std::optional<double> angle = GetTurnAngle(request);
        if (!angle) return phrases_.Evaluate(FindSectorWithoutAngle(request.context), request, text);
        const CDirConfigSectorI* sector = configured_.FindSector(*angle);
        if (!sector) sector = configured_.FindSector(SectorSpan::other);
        // An earlier turn word of the same item may have noted its type already; the two are then
        // combined.
        if (sector && sector->maneuver) SetItemManeuverType(request.maneuver, *sector->maneuver);
        return phrases_.Evaluate(sector, request, text);
    }

private:
    /// None where the route has no direction.
    std::optional<double> GetTurnAngle(const STokenRequest& request) const {
        const STextGenContext& context = request.context;
        const CRouteItemI& item = context.GetItem();
        if (const std::optional<double> recorded = GetRecordedTurnAngle(request)) return recorded;
        const uint32_t element = item.position.element;
        // Leaving an elevator counts as going straight on, whatever the shape says. The first test
        // keeps element - 1 from wrapping.
        if (element > 0 && roads_.GetGroup(element - 1) == RoadClass::elevator) return 0.0;
        if (!shape_) return std::nullopt;
        const std::optional<double> near = item.data.GetDouble(DataKey::closeDistance);
        const std::optional<SRoutePoints> points =
            GetShapePointAtPosition(network_, *shape_, {GetPreviousPlace(context), context.GetItemEnd()},
                                    item.position, near.value_or(kCloseMiles));
        return points ? ComputeTurnAngle(*points, network_.GetDistance()) : std::nullopt;
    }

    /// The angle that the recognizer of the item measured. For a custom origin, that of another result that
    /// was merged into it.
    static std::optional<double> GetRecordedTurnAngle(const STokenRequest& request) {
        const CRecognitionData& data = request.context.GetItem().data;
        // An item without recognizer data does not fail even for a custom origin. Data that lacks
        // the named group does.
        if (data.IsEmpty() || request.origin.place != STokenOrigin::Place::custom)
            return data.GetDouble(DataKey::angle);
        const std::optional<double> angle = data.GetDouble(DataKey::angle, request.origin.custom);
        if (!angle) FailUnfit(u"eTFTTurnAngle");
        return angle;
    }

    const CDirConfigSectorI* FindSectorWithoutAngle(const STextGenContext& context) const {
        if (!shape_) return configured_.FindSector(SectorSpan::other);
        const auto start = ReadPointAtPosition(network_, *shape_, context.GetItem().position);
        const auto end = ReadPointAtPosition(network_, *shape_, context.GetItemEnd());
        // The sector none is left for an item whose ends coincide or cannot be read.
        const bool leadsSomewhere = start && end && *start != *end;
        return configured_.FindSector(leadsSomewhere ? SectorSpan::other : SectorSpan::none);
    }

    const CDirConfigTokenI& configured_;
    CSectorTable phrases_;
    const CDirectionsNetworkI& network_;
    CRoadGroupHlp roads_;
    std::optional<uint32_t> shape_;
};

}  // namespace

CLngTokenPtr MakeTurnWord(const STokenCreateArgs& args) {
    return std::make_shared<const CTurnActionToken>(args);
}
