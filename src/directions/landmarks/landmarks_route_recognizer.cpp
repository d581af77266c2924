/*
 * Builds landmark recognizers from the settings of a style and runs them over the items of a
 * route. The constructor pairs each setting with the network's sources of the same type: sources
 * with features are gathered into one recognizer for each kind, while sources without them lead to
 * recognizers that read network attributes. Recognize lets them all add to one list, from which
 * RemoveDuplicates drops landmarks of tables that are told twice close together.
 */
#include "directions/landmarks/landmarks_route_recognizer.h"

#include <algorithm>
#include <map>
#include <utility>

#include "directions/settings/style_number.h"
#include "framework/object/error.h"
#include "framework/util/error_report.h"

namespace {

// The distance of the source goes before that of the style. If neither gives one, the source
// cannot be used and this throws.
double GetThreshold(const CDirConfigLandmarkRecognizerI& configured, const CLandmarkSourceI& source) {
    if (source.miles > 0) return source.miles;
    if (!configured.distanceThreshold) ThrowNotSupportedException();
    return ReadStyleNumber(*configured.distanceThreshold, u"LandmarkRecognizer");
}

/// Several sources may share their features, such as one for maneuvers and one for the road between them.
uint32_t FindFirstSource(const std::vector<CLandmarkSourceI>& sources,
                         const CMyUnkPtr<CCommonDatabaseI>& features) {
    // Sources with the same features get the same number. If sources 0 and 2 share a table, both
    // answer 0, so a feature found through either has one key in RemoveDuplicates.
    return static_cast<uint32_t>(std::ranges::find(sources, features, &CLandmarkSourceI::features) -
                                 sources.begin());
}

/// A landmark of a table, and after how many of the route's items it is told.
struct TableLandmark {
    // Valid only for landmarks that carry a table number; the others lack these values.
    std::pair<uint32_t, uint32_t> GetFeature() const {
        return {item->data.GetUInt32(DataKey::landmarkTable).value(),
                item->data.GetUInt32(DataKey::landmarkFeature).value()};
    }
    bool IsGuidance() const { return item->maneuver == ManeuverCode::tableGuidanceLandmark; }

    // Points into the list of found landmarks, which must not grow or be reordered while this is
    // in use.
    CRouteItemI* item;
    uint32_t itemsBefore;
};

/// A landmark that was found twice around an item is told once: at the maneuver, else with the earlier item.
std::vector<CRouteItemI> RemoveDuplicates(const std::vector<CRouteItemI>& items,
                                          std::vector<CRouteItemI> found) {
    // The single pass below moves `next` only forward, so the landmarks must be in route order.
    SortItems(found);
    std::vector<TableLandmark> fromTables;
    uint32_t itemsBefore = 0;
    auto next = items.begin();
    for (CRouteItemI& landmark : found) {
        // Counts the items, attached ones aside, that the landmark does not precede. One between
        // the first and the second maneuver gets 1.
        for (; next != items.end() && !IsItemBefore(landmark, *next); ++next)
            itemsBefore += next->kind != ItemKind::attached;
        if (landmark.data.GetUInt32(DataKey::landmarkTable)) fromTables.push_back({&landmark, itemsBefore});
    }
    // Landmarks at maneuvers come first and so win over those beside the road. The partition is
    // stable, so within each kind the earlier one still wins.
    std::stable_partition(fromTables.begin(), fromTables.end(), std::mem_fn(&TableLandmark::IsGuidance));
    std::vector<CRouteItemI> kept;
    std::map<std::pair<uint32_t, uint32_t>, std::vector<uint32_t>> told;  // and after how many items
    for (const TableLandmark& landmark : fromTables) {
        std::vector<uint32_t>& places = told[landmark.GetFeature()];
        const bool isKnown = std::ranges::any_of(places, [&landmark](uint32_t place) {
            // Places at most one item apart count as the same telling. If one is kept at 3, those
            // at 2 and 4 are dropped and one at 5 is kept. Adding on both sides avoids subtracting
            // unsigned numbers.
            return landmark.itemsBefore <= place + 1 && place <= landmark.itemsBefore + 1;
        });
        if (isKnown) continue;
        places.push_back(landmark.itemsBefore);
        // Copied, not moved: the last loop still reads the table number of this item to leave it
        // out.
        kept.push_back(*landmark.item);
    }
    // Landmarks from attributes have no feature to compare, so all are kept. They follow those
    // from tables, so the result is not in route order.
    for (CRouteItemI& landmark : found)
        if (!landmark.data.GetUInt32(DataKey::landmarkTable)) kept.push_back(std::move(landmark));
    return kept;
}

}  // namespace

CLandmarksRouteRecognizerI::CLandmarksRouteRecognizerI(
    const std::vector<CDirConfigLandmarkRecognizerI>& configured, const CDirectionsNetworkI& network,
    CLngTokenFactoryIm& phrases) {
    const std::vector<CLandmarkSourceI>* sources = network.GetLandmarkSources();
    if (!sources) {
        if (!configured.empty())
            ReportError(u"LandmarkRecognizer",
                        u"This network tells landmarks by attributes only, such as LANDMARK_GUIDANCE_NAME");
        return;
    }
    std::vector<SLandmarkTable> guidance;
    std::vector<SLandmarkTable> passage;
    std::unique_ptr<CLandmarksRecognizerI> indexGuidance;
    std::unique_ptr<CLandmarksRecognizerI> indexPassage;
    for (const CDirConfigLandmarkRecognizerI& recognizer : configured) {
        const bool isGuidance = recognizer.type == LandmarkRecognizerType::guidance;
        for (const CLandmarkSourceI& source : *sources) {
            if (source.type != recognizer.type) continue;
            const CLngTokenPtr phrase = phrases.GetOptionalString(recognizer.phrase);
            // A source with features is used even without a phrase. One that relies on attributes
            // needs a phrase, and only the first of each kind counts.
            if (source.features)
                (isGuidance ? guidance : passage)
                    .push_back({FindFirstSource(*sources, source.features),
                                CLandmarkBrowser(source, GetThreshold(recognizer, source), network), phrase});
            else if (phrase && isGuidance && !indexGuidance)
                indexGuidance = std::make_unique<CIndexGuidanceLandmarksRecognizer>(network, phrase);
            else if (phrase && !isGuidance && !indexPassage)
                indexPassage = std::make_unique<CIndexPassageLandmarksRecognizer>(network, phrase);
        }
    }
    // Kinds without a source add no recognizer, so Recognize can return early when the list is
    // empty.
    if (!guidance.empty())
        recognizers_.push_back(std::make_unique<CGuidanceLandmarksRecognizer>(std::move(guidance)));
    if (!passage.empty())
        recognizers_.push_back(std::make_unique<CPassageLandmarksRecognizer>(std::move(passage)));
    if (indexGuidance) recognizers_.push_back(std::move(indexGuidance));
    if (indexPassage) recognizers_.push_back(std::move(indexPassage));
}

std::vector<CRouteItemI> CLandmarksRouteRecognizerI::Recognize(const CPathI& path,
                                                               const std::vector<CRouteItemI>& items,
                                                               std::vector<std::u16string>& names) const {
    if (recognizers_.empty() || path.elements.empty()) return {};
    const std::vector<SPathPosition> ends = FindItemEnds(items, path.GetElementCount());
    const SLandmarkRoute route{path, items, ends, names};
    std::vector<CRouteItemI> found;
    for (size_t item = 0; item < items.size(); ++item)
        if (items[item].kind != ItemKind::attached)
            for (const auto& recognizer : recognizers_)
                recognizer->Recognize(route, item, found);
    // Names of dropped landmarks stay in `names`, because the kept items refer to their names by
    // index.
    return RemoveDuplicates(items, std::move(found));
}
