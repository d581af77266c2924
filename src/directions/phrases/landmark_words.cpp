/*
 * Makes the words that tell the name of a landmark and its preposition. A landmark comes either
 * from the network, where a `CLandmarkReader` finds its texts by element and index, or from a
 * table, whose names lie in the context. The maneuver code of the item tells which, and the item's
 * data hold the keys to look up.
 */
#include "directions/phrases/token_lists.h"
#include "framework/object/error.h"

namespace {

/// Reads what the network says of landmarks: of those at maneuvers in one attribute, of those that the route
/// passes in another.
class CLandmarkReader {
public:
    // Both attributes are looked up here, when the word is made, and only their indices are kept
    // for evaluation.
    CLandmarkReader(const CDirectionsNetworkI& network, std::u16string_view guidance,
                    std::u16string_view passage)
        : network_(network),
          guidance_(*RequireValid(network.FindAttribute(guidance))),
          passage_(*RequireValid(network.FindAttribute(passage))) {}

    // Meant for items that `IsFromNetwork` accepts: each maneuver other than `guidanceLandmark` is
    // read as a passage.
    std::u16string_view Read(const CRouteItemI& item) const {
        const uint32_t element = GetValue(item, DataKey::landmarkElement);
        if (item.maneuver == ManeuverCode::guidanceLandmark) return network_.GetString(element, guidance_);
        // A road can have several landmarks along it, so a passage needs an index as well. With
        // three texts, index 2 gives the last one and index 3 an empty text.
        const uint32_t index = GetValue(item, DataKey::landmarkIndex);
        const auto texts = network_.GetAttributes()[passage_].values->GetStringArray(element);
        return index < texts.size() ? std::u16string_view(texts[index]) : std::u16string_view();
    }

    static uint32_t GetValue(const CRouteItemI& item, DataKey key) {
        const std::optional<uint32_t> value = item.data.GetUInt32(key);
        // This must not return, as the value is dereferenced next. An item without the key cannot
        // be described by a landmark word.
        if (!value) FailUnfit(u"#LandmarkName");
        return *value;
    }

private:
    // The tokens hold copies of the reader, and each copy refers to this network, which must
    // outlive them.
    const CDirectionsNetworkI& network_;
    uint32_t guidance_;
    uint32_t passage_;
};

// Separates the landmarks of the network from those of tables, whose items carry other keys.
// `Read` would fail on an item without `landmarkElement`.
bool IsFromNetwork(const CRouteItemI& item) {
    return item.maneuver == ManeuverCode::guidanceLandmark || item.maneuver == ManeuverCode::passageLandmark;
}

CLngTokenPtr MakeLandmarkName(const STokenCreateArgs& args) {
    const CLandmarkReader names(args.setup.network, u"LANDMARK_GUIDANCE_NAME", u"LANDMARK_PASSAGE_NAME");
    return MakeToken([names](const STokenRequest& request, std::u16string& text) {
        const STextGenContext& context = request.context;
        const CRouteItemI& item = context.GetItem();
        // In the other case `landmarkName` is an index into the names of the context, and it must
        // be present.
        if (IsFromNetwork(item))
            text += names.Read(item);
        else
            text += context.landmarkNames[CLandmarkReader::GetValue(item, DataKey::landmarkName)];
    });
}

/// The preposition that the network has for a landmark. Without one, "BY" for a landmark that the route
/// passes and "NEAR" for one at a maneuver.
CLngTokenPtr MakeLandmarkPreposition(const STokenCreateArgs& args) {
    const CLandmarkReader prepositions(args.setup.network, u"LANDMARK_GUIDANCE_PREPOSITION",
                                       u"LANDMARK_PASSAGE_PREPOSITION");
    return MakeToken([prepositions](const STokenRequest& request, std::u16string& text) {
        const CRouteItemI& item = request.context.GetItem();
        const size_t start = text.size();
        // Table landmarks have no preposition of their own and go straight to the defaults.
        if (IsFromNetwork(item)) text += prepositions.Read(item);
        // An empty preposition adds nothing, so a network landmark without one also reaches the
        // defaults.
        if (text.size() > start) return;
        switch (item.maneuver) {
            case ManeuverCode::guidanceLandmark:
            case ManeuverCode::tableGuidanceLandmark: text += u"NEAR"; break;
            case ManeuverCode::passageLandmark:
            case ManeuverCode::tablePassageLandmark: text += u"BY"; break;
            // An item that is no landmark gets no preposition, and no error either.
            default: break;
        }
    });
}

constexpr STokenKeyword kWords[] = {
    {u"LandmarkName", MakeLandmarkName},
    {u"LandmarkPreposition", MakeLandmarkPreposition},
};

}  // namespace

TokenKeywords GetLandmarkWords() {
    return kWords;
}
