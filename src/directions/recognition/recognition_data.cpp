#include "directions/recognition/recognition_data.h"

#include <algorithm>
#include <tuple>

std::optional<double> CRecognitionData::GetDouble(DataKey key, uint32_t group) const {
    const auto found = std::ranges::find_if(
        entries_, [&](const Entry& entry) { return entry.group == group && entry.key == key; });
    if (found == entries_.end()) return std::nullopt;
    return found->value;
}

std::optional<uint32_t> CRecognitionData::GetUInt32(DataKey key, uint32_t group) const {
    const std::optional<double> value = GetDouble(key, group);
    constexpr double kEnd = 4294967296.0;
    if (!value || !(*value > -1.0 && *value < kEnd)) return std::nullopt;
    return static_cast<uint32_t>(*value);
}

void CRecognitionData::Set(DataKey key, double value, uint32_t group) {
    const auto place = std::ranges::lower_bound(entries_, std::tuple(group, key), {}, [](const Entry& entry) {
        return std::tuple(entry.group, entry.key);
    });
    if (place != entries_.end() && place->group == group && place->key == key)
        place->value = value;
    else
        entries_.insert(place, {group, key, value});
}

namespace {

/// What becomes of a value when two results become one.
enum class Merge : uint8_t {
    takeFirst,   ///< also where the first result has none
    takeEither,  ///< that of the first result before that of the second
    takeGreater,
    groupSecond,  ///< that of the first result stays, that of the second one goes into its group
    joinDoors,
};

struct MergeRule {
    DataKey key;
    Merge merge;
};

/// Values that are not listed are lost.
constexpr MergeRule kMergeRules[] = {
    {DataKey::forkSide, Merge::takeFirst},
    {DataKey::stopInfo, Merge::takeFirst},
    {DataKey::relatedElement, Merge::takeFirst},
    {DataKey::sequenceEnd, Merge::takeFirst},
    {DataKey::startBearing, Merge::takeFirst},
    {DataKey::departKind, Merge::takeFirst},
    {DataKey::roadClass, Merge::takeEither},
    {DataKey::department, Merge::takeEither},
    {DataKey::isTurningArc, Merge::takeEither},
    {DataKey::isElevation, Merge::takeEither},
    {DataKey::destination, Merge::takeEither},
    {DataKey::elevationCourse, Merge::takeEither},
    {DataKey::closeDistance, Merge::takeEither},
    // The result reaches as far as both did.
    {DataKey::maneuverEnd, Merge::takeGreater},
    {DataKey::sharpestTurn, Merge::takeGreater},
    // Of two turns in a row, both are told.
    {DataKey::recognizerKind, Merge::groupSecond},
    {DataKey::angle, Merge::groupSecond},
    {DataKey::doorJunction, Merge::groupSecond},
    {DataKey::doorAction, Merge::joinDoors},
};

}  // namespace

CRecognitionData MergeRecognitionData(const CRecognitionData& first, const CRecognitionData& second,
                                      uint32_t group) {
    CRecognitionData merged;
    for (const CRecognitionData* data : {&second, &first})
        for (const CRecognitionData::Entry& entry : data->entries_)
            if (entry.group != CRecognitionData::kOwnGroup) merged.Set(entry.key, entry.value, entry.group);

    for (const auto& [key, merge] : kMergeRules) {
        const std::optional<double> a = first.GetDouble(key);
        const std::optional<double> b = second.GetDouble(key);
        if (!a && (!b || merge == Merge::takeFirst)) continue;
        if (!a || !b || merge == Merge::takeFirst || merge == Merge::takeEither) {
            merged.Set(key, a ? *a : *b);
            continue;
        }
        switch (merge) {
            case Merge::takeGreater: merged.Set(key, std::max(*a, *b)); break;
            case Merge::joinDoors:
                merged.Set(key, *first.GetUInt32(key) | *second.GetUInt32(key));
                merged.Set(DataKey::firstDoorAction, *a);
                break;
            default:
                merged.Set(key, *a);
                if (group != CRecognitionData::kOwnGroup) merged.Set(key, *b, group);
        }
    }
    return merged;
}
