#include "directions/network/path_landmarks.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace {

/// A stretch of a street, compared with the part of the street that a route drives.
class DrivenStretch {
public:
    DrivenStretch(const CPathElementI& element, const SStreetStretch& stretch)
        : start_(element.GetFromPosition()),
          end_(element.GetToPosition()),
          from_(Snap(stretch.from, start_)),
          to_(Snap(stretch.to, end_)) {}

    /// Whether the stretch leads to where the route leaves the street.
    bool EndsWithRoute() const { return to_ == end_ && (to_ - from_) * (end_ - start_) > 0; }
    bool IsDriven() const {
        return std::max(start_, end_) > std::min(from_, to_) && std::min(start_, end_) < std::max(from_, to_);
    }
    // Where the route comes to the stretch, in fractions of the part that it drives. FindStart knows no place
    // when the stretch begins outside of that part.
    std::optional<double> FindStart() const {
        const double place = end_ > start_ ? from_ : to_;
        if (place < std::min(start_, end_) || place > std::max(start_, end_)) return std::nullopt;
        return GetDriven(place);
    }
    double GetFirstDriven() const {
        const double place = end_ > start_ ? std::min(from_, to_) : std::max(from_, to_);
        return GetDriven(std::clamp(place, std::min(start_, end_), std::max(start_, end_)));
    }

private:
    double GetDriven(double place) const {
        return end_ == start_ ? 0.0 : std::abs(place - start_) / std::abs(end_ - start_);
    }
    static double Snap(double place, double end) { return std::abs(place - end) < 1e-6 ? end : place; }

    double start_;
    double end_;
    double from_;
    double to_;
};

struct Preposition {
    SPathPosition place;
    std::u16string text;
};
struct Landmark {
    SPathPosition place;
    int32_t association;
    int32_t importance;
    std::u16string name;
    std::optional<Preposition> preposition{};
};
/// By the association with their landmarks, and by element.
using Prepositions = std::multimap<std::pair<int32_t, uint32_t>, Preposition>;

/// The elements of a path by the levels and the numbers of their streets.
using ElementsByStreet = std::map<std::pair<uint32_t, uint32_t>, std::vector<uint32_t>>;

ElementsByStreet ListElements(const CPathI& path) {
    ElementsByStreet elements;
    for (uint32_t element = 0; element < path.GetElementCount(); ++element) {
        const SDirNetElement& street = path.elements[element].street;
        elements[{street.level, street.number}].push_back(element);
    }
    return elements;
}

/// How far along an element a landmark lies; none when it does not belong to the element.
std::optional<double> FindPosition(LandmarkRecognizerType type, const DrivenStretch& stretch) {
    if (type == LandmarkRecognizerType::passage) return stretch.FindStart();
    return stretch.EndsWithRoute() ? std::optional(1.0) : std::nullopt;
}

/// Gives a landmark the next preposition that belongs to it, at most kReach elements further on.
void AddPreposition(const Prepositions& prepositions, Landmark& landmark) {
    constexpr uint32_t kReach = 7;
    const uint32_t element = landmark.place.element;
    const auto nearest = prepositions.lower_bound({landmark.association, element + 1});
    if (nearest == prepositions.end()) return;
    const auto [association, where] = nearest->first;
    if (association == landmark.association && where <= element + kReach)
        landmark.preposition = nearest->second;
}

/// The landmarks of one type that a table has for a path.
std::vector<Landmark> FindLandmarks(CLandmarkTable& table, LandmarkRecognizerType type, const CPathI& path) {
    const ElementsByStreet elements = ListElements(path);
    std::vector<Landmark> landmarks;
    Prepositions prepositions;
    for (const SLandmarkRecord& record : table.ReadRecords(path)) {
        const auto there = elements.find({record.stretch.level, record.stretch.street});
        if (there == elements.end() || (record.type && record.type != type)) continue;
        for (const uint32_t element : there->second) {
            const DrivenStretch stretch(path.elements[element], record.stretch);
            if (!record.type) {
                if (stretch.IsDriven())
                    prepositions.insert(
                        {{record.association, element}, {{element, stretch.GetFirstDriven()}, record.text}});
                continue;
            }
            if (const auto position = FindPosition(type, stretch))
                landmarks.push_back({.place = {element, *position},
                                     .association = record.association,
                                     .importance = record.importance,
                                     .name = record.text});
        }
    }
    for (Landmark& landmark : landmarks)
        AddPreposition(prepositions, landmark);
    return landmarks;
}

/// Adds the landmarks of the undivided path. One that the divided path has, too, is not repeated, but may get
/// its preposition from there if that belongs to a street of an upper level: how soon streets of the lowest
/// level follow each other, the divided path knows better.
void AddUndivided(std::vector<Landmark> added, const CUndividedPath& path, std::vector<Landmark>& landmarks) {
    constexpr double kRounding = 0.1;  // of places, which each level has in fractions of its own streets
    const auto along = [](const SPathPosition& place) { return place.element + place.fraction; };
    std::map<std::pair<std::u16string, double>, size_t> known;
    for (size_t i = 0; i < landmarks.size(); ++i)
        known.insert({{landmarks[i].name, along(landmarks[i].place)}, i});
    for (Landmark& landmark : added) {
        landmark.place = path.FindDivided(landmark.place);
        bool isListedAbove = false;
        if (auto& preposition = landmark.preposition) {
            isListedAbove = path.path.elements[preposition->place.element].street.level > 0;
            preposition->place = path.FindDivided(preposition->place);
        }
        const double place = along(landmark.place);
        const auto same = known.lower_bound({landmark.name, place - kRounding});
        if (same == known.end() || same->first > std::pair(landmark.name, place + kRounding))
            landmarks.push_back(std::move(landmark));
        else if (isListedAbove && !landmarks[same->second].preposition)
            landmarks[same->second].preposition = std::move(landmark.preposition);
    }
}

}  // namespace

CLandmarksCache::CLandmarksCache(const std::vector<CLandmarksSetupI>& setup, LandmarkRecognizerType type)
    : type_(type) {
    for (const CLandmarksSetupI& source : setup)
        if (source.type == type) tables_.push_back(source.table);
}

void CLandmarksCache::Bind(const CPathI& path) {
    path_ = &path;
    found_.reset();
}

void CLandmarksCache::Reset() {
    path_ = nullptr;
    found_.reset();
    for (const std::shared_ptr<CLandmarkTable>& table : tables_)
        table->Reset();
}

const SLandmarkLists& CLandmarksCache::Find(uint32_t element) {
    static const auto& kNone = *new SLandmarkLists;
    if (!found_) found_ = ReadLandmarks();
    const auto found = found_->find(element);
    return found == found_->end() ? kNone : found->second;
}

CLandmarksCache::ByElement CLandmarksCache::ReadLandmarks() const {
    if (!path_ || tables_.empty()) return {};
    std::vector<Landmark> landmarks;
    for (const std::shared_ptr<CLandmarkTable>& table : tables_) {
        std::vector<Landmark> found = FindLandmarks(*table, type_, *path_);
        if (const auto& undivided = path_->undivided)
            AddUndivided(FindLandmarks(*table, type_, undivided->path), *undivided, found);
        std::ranges::move(found, std::back_inserter(landmarks));
    }
    std::ranges::stable_sort(landmarks, std::greater(), &Landmark::importance);
    ByElement lists;
    for (Landmark& landmark : landmarks) {
        const auto& [element, fraction] = landmark.place;
        SLandmarkLists& list = lists[element];
        list.names.push_back(std::move(landmark.name));
        // Guidance landmarks lie at the end of what is driven, and have their positions on the whole street.
        list.positions.push_back(
            type_ == LandmarkRecognizerType::guidance ? path_->elements[element].street.to : fraction);
        const auto& preposition = landmark.preposition;
        list.prepositions.push_back(preposition ? preposition->text : std::u16string());
        list.prepositionElements.push_back(preposition ? static_cast<int32_t>(preposition->place.element)
                                                       : -1);
    }
    return lists;
}

std::u16string_view CLandmarksEvaluator::GetString(uint32_t element) {
    const std::span<const std::u16string> texts = GetStringArray(element);
    return texts.empty() ? std::u16string_view() : texts.front();
}

std::span<const std::u16string> CLandmarksEvaluator::GetStringArray(uint32_t element) {
    return landmarks_->Find(element).*texts_;
}

double CLandmarksEvaluator::GetDouble(uint32_t element) {
    const std::span<const double> positions = GetDoubleArray(element);
    return positions.empty() ? 0.0 : positions.front();
}

std::span<const double> CLandmarksEvaluator::GetDoubleArray(uint32_t element) {
    return landmarks_->Find(element).positions;
}
