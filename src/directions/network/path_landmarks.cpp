#include "directions/network/path_landmarks.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace {

/// What a route drives of a street, and a stretch of that street.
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
    /// Where the route comes to the stretch, in fractions of what it drives.
    std::optional<double> FindStart() const {
        const double place = end_ > start_ ? from_ : to_;
        if (place < std::min(start_, end_) || place > std::max(start_, end_)) return std::nullopt;
        return end_ == start_ ? 0.0 : std::abs(place - start_) / std::abs(end_ - start_);
    }

private:
    static double Snap(double place, double end) { return std::abs(place - end) < 1e-6 ? end : place; }

    double start_;
    double end_;
    double from_;
    double to_;
};

struct Landmark {
    uint32_t element;
    double position;
    int32_t association;
    int32_t importance;
    std::u16string name;
    std::u16string preposition{};
    int32_t prepositionElement = -1;
};
struct Preposition {
    uint32_t element;
    std::u16string text;
};
using Prepositions = std::multimap<int32_t, Preposition>;  // by the association with their landmarks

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

/// Where a landmark lies on an element; none when it does not belong to that.
std::optional<double> FindPosition(LandmarkRecognizerType type, const DrivenStretch& stretch,
                                   const CPathElementI& element) {
    if (type == LandmarkRecognizerType::passage) return stretch.FindStart();
    return stretch.EndsWithRoute() ? std::optional(element.street.to) : std::nullopt;
}

/// The nearest one behind the landmark, which must come soon.
void AddPreposition(const Prepositions& prepositions, Landmark& landmark) {
    constexpr uint32_t kReach = 7;
    uint32_t nearest = landmark.element + kReach + 1;
    const auto [begin, end] = prepositions.equal_range(landmark.association);
    for (auto each = begin; each != end; ++each) {
        const auto& [element, text] = each->second;
        if (element <= landmark.element || element >= nearest) continue;
        nearest = element;
        landmark.preposition = text;
        landmark.prepositionElement = static_cast<int32_t>(element);
    }
}

/// The landmarks of one type that the rows of a table have for a path.
std::vector<Landmark> FindLandmarks(const std::vector<SLandmarkRecord>& records, LandmarkRecognizerType type,
                                    const CPathI& path, const ElementsByStreet& elements) {
    std::vector<Landmark> landmarks;
    Prepositions prepositions;
    for (const SLandmarkRecord& record : records) {
        const auto there = elements.find({record.stretch.level, record.stretch.street});
        if (there == elements.end() || (record.type && record.type != type)) continue;
        for (const uint32_t element : there->second) {
            const DrivenStretch stretch(path.elements[element], record.stretch);
            if (!record.type) {
                if (stretch.IsDriven()) prepositions.insert({record.association, {element, record.text}});
                continue;
            }
            if (const auto position = FindPosition(type, stretch, path.elements[element]))
                landmarks.push_back({.element = element,
                                     .position = *position,
                                     .association = record.association,
                                     .importance = record.importance,
                                     .name = record.text});
        }
    }
    for (Landmark& landmark : landmarks)
        AddPreposition(prepositions, landmark);
    return landmarks;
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
    static const SLandmarkLists kNone;
    if (!found_) found_ = ReadLandmarks();
    const auto found = found_->find(element);
    return found == found_->end() ? kNone : found->second;
}

CLandmarksCache::ByElement CLandmarksCache::ReadLandmarks() const {
    if (!path_ || tables_.empty()) return {};
    const ElementsByStreet elements = ListElements(*path_);
    std::vector<Landmark> landmarks;
    for (const std::shared_ptr<CLandmarkTable>& table : tables_)
        std::ranges::move(FindLandmarks(table->ReadRecords(*path_), type_, *path_, elements),
                          std::back_inserter(landmarks));
    std::ranges::stable_sort(landmarks, std::greater(), &Landmark::importance);
    ByElement lists;
    for (Landmark& landmark : landmarks) {
        SLandmarkLists& list = lists[landmark.element];
        list.names.push_back(std::move(landmark.name));
        list.positions.push_back(landmark.position);
        list.prepositions.push_back(std::move(landmark.preposition));
        list.prepositionElements.push_back(landmark.prepositionElement);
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
