/*
 * Makes attached items for landmarks that are stored as attributes of the network's elements. One
 * recognizer looks back from a maneuver over the stretch of the item before it, the other goes
 * through the stretch of the item itself. Both handle one item per call, append to the caller's
 * list and note the element that has the landmark in the item's data. They rely on `ends` matching
 * `items` index by index.
 */
#include "directions/landmarks/landmark_recognizer.h"
#include "framework/object/error.h"

namespace {

/// The last element that an item covers.
uint32_t GetLastElement(const SLandmarkRoute& route, size_t item) {
    return SPathSpan{route.items[item].position, route.ends[item]}.GetEnd().element;
}

}  // namespace

bool IsExplainedByLandmarks(const CRouteItemI& item) {
    // The test is a range, so it depends on the order of the enumerators: a kind inserted between
    // simple and fork would be included. Items that no recognizer made carry no kind and fail it.
    const std::optional<uint32_t> kind = item.data.GetUInt32(DataKey::recognizerKind);
    return kind && *kind >= static_cast<uint32_t>(RecognizerKind::simple) &&
           *kind <= static_cast<uint32_t>(RecognizerKind::fork);
}

// The position must lie on an element of the path, because the leg is read from there.
CRouteItemI MakeLandmark(const SLandmarkRoute& route, ManeuverCode kind, SPathPosition position,
                         const CLngTokenPtr& phrase) {
    return {.kind = ItemKind::attached,
            .position = position,
            .maneuver = kind,
            .leg = route.path.elements[position.element].leg,
            .phrase = phrase,
            .tag = TextTag::landmark};
}

CIndexGuidanceLandmarksRecognizer::CIndexGuidanceLandmarksRecognizer(const CDirectionsNetworkI& network,
                                                                     CLngTokenPtr phrase)
    : network_(network),
      phrase_(std::move(phrase)),
      name_(*RequireValid(network.FindAttribute(u"LANDMARK_GUIDANCE_NAME"))),
      prepositionIndex_(*RequireValid(network.FindAttribute(u"LANDMARK_GUIDANCE_PREPOSITION_INDEX"))) {}

void CIndexGuidanceLandmarksRecognizer::Recognize(const SLandmarkRoute& route, size_t item,
                                                  std::vector<CRouteItemI>& landmarks) {
    if (!IsExplainedByLandmarks(route.items[item])) return;
    const std::optional<uint32_t> element = FindElement(route, item);
    if (!element) return;
    // The landmark is placed at the maneuver, not where it was found. At the same position and
    // leg, attached items sort behind the maneuver.
    landmarks.push_back(
        MakeLandmark(route, ManeuverCode::guidanceLandmark, route.items[item].position, phrase_));
    landmarks.back().data.Set(DataKey::landmarkElement, *element);
}

/// The last element before the maneuver that has a landmark, if that one belongs to the maneuver.
std::optional<uint32_t> CIndexGuidanceLandmarksRecognizer::FindElement(const SLandmarkRoute& route,
                                                                       size_t item) const {
    // The search covers the stretch of the previous item, which the first item does not have.
    if (item == 0) return std::nullopt;
    const uint32_t first = route.items[item - 1].position.element;
    const uint32_t last = GetLastElement(route, item - 1);
    // Counts down without going below zero: from 2 to 4 it visits 4, 3 and 2, and it also ends
    // properly when `first` is 0.
    for (uint32_t element = last + 1; element-- > first;) {
        if (network_.GetString(element, name_).empty()) continue;
        const int32_t preposition = network_.GetLong(element, prepositionIndex_);
        // The value is compared with elements of the path. As an unsigned number, -1 becomes
        // larger than any real element, so on an element other than the last it fails the range
        // test below.
        const auto place = static_cast<uint32_t>(preposition);
        bool belongs = false;
        if (preposition == -1 && element == last) {
            // Without a place of its own, a landmark counts only on the last element before the
            // maneuver, and only if the route follows that element up to 1.0.
            belongs = route.path.elements[element].street.to == 1.0;
        } else if (place < first || place > last) {
            // The place may lie on the maneuver's item or on the one after it; for the last item
            // there is only itself. A place within the stretch before the maneuver does not belong
            // to it.
            const size_t lastItem = std::min(item + 1, route.items.size() - 1);
            belongs = place >= route.items[item].position.element && place <= GetLastElement(route, lastItem);
        }
        // The nearest element with a name decides. If its landmark does not belong to the
        // maneuver, those farther back are not tried.
        return belongs ? std::optional(element) : std::nullopt;
    }
    return std::nullopt;
}

CIndexPassageLandmarksRecognizer::CIndexPassageLandmarksRecognizer(const CDirectionsNetworkI& network,
                                                                   CLngTokenPtr phrase)
    : network_(network),
      phrase_(std::move(phrase)),
      names_(*RequireValid(network.FindAttribute(u"LANDMARK_PASSAGE_NAME"))),
      positions_(*RequireValid(network.FindAttribute(u"LANDMARK_PASSAGE_POSITION"))) {}

void CIndexPassageLandmarksRecognizer::Recognize(const SLandmarkRoute& route, size_t item,
                                                 std::vector<CRouteItemI>& landmarks) {
    const SPathPosition start = route.items[item].position;
    const SPathPosition end = route.ends[item];
    const CNetworkAttributeColl& attributes = network_.GetAttributes();
    for (uint32_t element = start.element; element <= end.element; ++element) {
        // Names and positions are matched by index. With three names and two positions, the third
        // name is ignored.
        const size_t count = std::min(attributes[names_].values->GetStringArray(element).size(),
                                      attributes[positions_].values->GetDoubleArray(element).size());
        for (size_t i = 0; i < count; ++i) {
            const SPathPosition position{element, attributes[positions_].values->GetDoubleArray(element)[i]};
            // The first and last elements may be covered only in part: for an item that starts at
            // 0.5 of an element, a landmark at 0.2 of it is left out.
            if (position < start || position > end) continue;
            landmarks.push_back(MakeLandmark(route, ManeuverCode::passageLandmark, position, phrase_));
            landmarks.back().data.Set(DataKey::landmarkElement, element);
            // An element can have several landmarks, so it takes the index as well to find the
            // right name.
            landmarks.back().data.Set(DataKey::landmarkIndex, static_cast<double>(i));
        }
    }
}
