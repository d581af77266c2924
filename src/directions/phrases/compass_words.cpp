/*
 * Makes the word that tells a compass direction. The token measures the bearing of the stretch
 * that an item covers, finds the configured sector that holds it and evaluates the phrase of that
 * sector. The attributes are looked up once, when the token is made.
 */
#include "directions/geometry/route_angles.h"
#include "directions/phrases/phrase_choice.h"
#include "directions/phrases/token_lists.h"
#include "framework/object/error.h"

namespace {

// The phrases are chosen by azimuth, so a configuration with another type or feed is refused while
// the phrase is compiled.
const CDirConfigTokenI& GetSectors(const STokenCreateArgs& args) {
    const CDirConfigTokenI& configured = args.GetConfigured();
    if (configured.type != TokenType::sector || configured.feed != TokenFeed::azimuth)
        args.FailWithout(u"sectors of azimuths");
    return configured;
}

/// "#Azimuth": the direction in which an item leads, such as "north". Empty on a road whose name has a
/// direction.
class CWorldPartToken final : public CLngTokenI {
public:
    // The members depend on their order of declaration: `configured_` must be set before
    // `phrases_`, and `network_` before `nameDirection_`.
    explicit CWorldPartToken(const STokenCreateArgs& args)
        : configured_(GetSectors(args)),
          phrases_(configured_.sectors, args.factory),
          network_(args.setup.network),
          shape_(args.factory.FindAttribute(u"SHAPE")),
          nameDirection_(network_.FindAttribute(u"NAME_DIRECTION")) {}

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        const std::optional<double> azimuth = GetAzimuth(request.context);
        // Without an azimuth the token writes nothing and still returns true. Otherwise the result
        // is that of the sector's phrase.
        return !azimuth || phrases_.Evaluate(configured_.FindSector(*azimuth), request, text);
    }

private:
    std::optional<double> GetAzimuth(const STextGenContext& context) const {
        const CRouteItemI& item = context.GetItem();
        if (!shape_ || HasDirectionInName(item)) return std::nullopt;
        const SPathPosition end = context.GetItemEnd();
        SPathPosition start = item.position;
        // The stretch begins at the start of the road in `sequenceEnd` if that lies before the end
        // of the item. Otherwise it begins at the item's own position.
        if (const std::optional<uint32_t> road = item.data.GetUInt32(DataKey::sequenceEnd))
            if (const SPathPosition roadStart{*road, 0.0}; roadStart < end) start = roadStart;
        return ReadBearing(network_, *shape_, start, end);
    }
    bool HasDirectionInName(const CRouteItemI& item) const {
        // The road that the maneuver ends on decides, and the item's own road only when there is
        // none.
        const uint32_t road = item.maneuverEndRoad.value_or(item.position.element);
        return nameDirection_ && !network_.GetString(road, *nameDirection_).empty();
    }

    const CDirConfigTokenI& configured_;
    CSectorTable phrases_;
    const CDirectionsNetworkI& network_;
    std::optional<uint32_t> shape_;
    std::optional<uint32_t> nameDirection_;
};

constexpr STokenKeyword kWords[] = {{u"Azimuth", MakeWord<CWorldPartToken>}};

}  // namespace

TokenKeywords GetCompassWords() {
    return kWords;
}
