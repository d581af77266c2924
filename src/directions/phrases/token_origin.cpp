/*
 * Finds the place on the route that a word speaks of, in two stages. When a phrase is compiled,
 * ReadTokenOrigin() turns the parameters of the style into an STokenOrigin with the help of the
 * word tables. When the word is evaluated, FindOriginElement() applies that origin to the current
 * item and gives the number of a street element or a junction, or none where there is no such
 * place.
 */
#include "directions/phrases/token_origin.h"

#include "framework/object/error.h"

namespace {

using Place = STokenOrigin::Place;

/// None for a custom origin that the item does not have.
std::optional<SPathPosition> FindPlace(const STextGenContext& context, const STokenOrigin& origin) {
    const CRouteItemI& item = context.GetItem();
    if (origin.place == Place::end) return context.GetItemEnd();
    if (origin.place != Place::custom) return item.position;
    // Recognizers store this under the number of their origin, as CComplexRecognizer does for its
    // second turn. The place is the start of the stored element.
    const std::optional<uint32_t> element = item.data.GetUInt32(DataKey::maneuverEnd, origin.custom);
    return element ? std::optional(SPathPosition{*element, 0.0}) : std::nullopt;
}

/// None for a place within a street.
std::optional<uint32_t> FindJunction(CDirectionsNetworkI& network, const CPathI& path, SPathPosition place) {
    const auto [next, fraction] = place.AsStart();
    if (fraction != 0.0) return std::nullopt;
    // A route that stops within a street has two elements that meet there without a junction.
    if (next < path.GetElementCount() && path.elements[next].street.from == 0.0)
        return network.GetEdgeJunctions(next).from;
    // This also serves the end of the route: with 5 elements and next at 5, the test above fails,
    // and element 4 gives its last junction if the route follows it to its end.
    if (next > 0 && next <= path.GetElementCount() && path.elements[next - 1].street.to == 1.0)
        return network.GetEdgeJunctions(next - 1).to;
    return std::nullopt;
}

/// Keeps the value when the token has no such parameter.
template <class Value>
void ReadParameter(const STokenCreateArgs& args, TokenParam parameter, Value& value) {
    const std::u16string* word = args.GetConfigured().FindParameter(parameter);
    if (word && !ReadWord(*word, value))
        args.FailWithout(std::u16string(GetWord(parameter)).append(u" \"").append(*word).append(u"\""));
}

}  // namespace

// The parameter is not read; its type alone selects the table. There is no word for natural or
// systemKey; ReadTokenOrigin() sets the latter when the style gives a system key.
WordTable<Place> GetWords(Place) {
    static constexpr Word<Place> kWords[] = {
        {u"eOTBegin", Place::begin}, {u"eOTEnd", Place::end}, {u"eCustom", Place::custom}};
    return kWords;
}

WordTable<OriginPosition> GetWords(OriginPosition) {
    static constexpr Word<OriginPosition> kWords[] = {{u"ePTPrevious", OriginPosition::previous},
                                                      {u"ePTCurrent", OriginPosition::current}};
    return kWords;
}

WordTable<OriginElement> GetWords(OriginElement) {
    static constexpr Word<OriginElement> kWords[] = {{u"keluNETEdge", OriginElement::street},
                                                     {u"keluNETJunction", OriginElement::junction}};
    return kWords;
}

WordTable<DataKey> GetWords(DataKey) {
    static constexpr Word<DataKey> kWords[] = {{u"eSKTDepartment", DataKey::department},
                                               {u"eSKTDestination", DataKey::destination},
                                               {u"eSKTDoorPosition", DataKey::doorJunction}};
    return kWords;
}

std::optional<uint32_t> FindOriginElement(CDirectionsNetworkI& network, const STokenRequest& request) {
    const CRouteItemI& item = request.context.GetItem();
    const STokenOrigin& origin = request.origin;
    const CPathI& path = request.context.path;
    // What the recognizer recorded is returned as it is; isPrevious and isJunction have no effect
    // on it.
    if (origin.place == Place::systemKey) return item.data.GetUInt32(origin.systemKey);
    std::optional<SPathPosition> place = FindPlace(request.context, origin);
    if (!place) return std::nullopt;
    // The comparison sees the element before it is lowered: {3, 0.0} becomes {2, 0.0}, while
    // element 0 gives none before the wrapped number could be used.
    if (origin.isPrevious && place->element-- == 0) return std::nullopt;
    if (origin.isJunction) return FindJunction(network, path, *place);
    const uint32_t element =
        origin.place == Place::natural ? item.maneuverEndRoad.value_or(place->element) : place->element;
    return element < path.GetElementCount() ? std::optional(element) : std::nullopt;
}

STokenOrigin ReadTokenOrigin(const STokenCreateArgs& args) {
    STokenOrigin origin;
    // Value initialization picks the first enumerator, street here and current for the position
    // below. The order of both enums thus sets what holds when the style is silent.
    OriginElement element{};
    ReadParameter(args, TokenParam::elementType, element);
    origin.isJunction = element == OriginElement::junction;
    if (args.GetConfigured().FindParameter(TokenParam::systemKey)) {
        origin.place = Place::systemKey;
        ReadParameter(args, TokenParam::systemKey, origin.systemKey);
        return origin;
    }
    const std::u16string* name = args.GetConfigured().FindParameter(TokenParam::origin);
    // Custom names are tried first, so a custom origin named like a built-in word hides that word.
    if (const auto number = name ? args.setup.origins.Find(*name) : std::nullopt) {
        origin.place = Place::custom;
        origin.custom = *number;
    } else {
        ReadParameter(args, TokenParam::origin, origin.place);
    }
    OriginPosition position{};
    ReadParameter(args, TokenParam::position, position);
    origin.isPrevious = position == OriginPosition::previous;
    return origin;
}
