/*
 * Keeps the values of a result as numbers under a group and a key, and merges two results into
 * one. The entries stay sorted by group and key without duplicates, which Set maintains. In a
 * merge, a table decides for each key of the own group which value survives, while values already
 * in other groups are carried over.
 */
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
    // Converting a double outside the range of the integer is undefined, so such values give none.
    // Fractions are cut off, so -0.5 still gives 0. Written as a negation, the test also turns
    // away NaN.
    if (!value || !(*value > -1.0 && *value < kEnd)) return std::nullopt;
    return static_cast<uint32_t>(*value);
}

void CRecognitionData::Set(DataKey key, double value, uint32_t group) {
    // The place found is either the entry itself or the spot where a new one keeps the order.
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
    lose,
    takeFirst,   ///< even if the first result has none
    takeEither,  ///< that of the second result only if the first has none
    takeGreater,
    groupSecond,  ///< both: that of the second result goes into a group
    joinDoors,
};

constexpr Merge GetMerge(DataKey key) {
    using enum DataKey;
    switch (key) {
        case forkSide:
        case stopInfo:
        case relatedElement:
        case sequenceEnd:
        case startBearing:
        case departKind: return Merge::takeFirst;
        case roadClass:
        case department:
        case isTurningArc:
        case isElevation:
        case destination:
        case elevationCourse:
        case angleJunction:
        case closeDistance: return Merge::takeEither;
        // The result reaches as far as both did.
        case maneuverEnd:
        case sharpestTurn: return Merge::takeGreater;
        // Of two turns in a row, both are told.
        case recognizerKind:
        case angle:
        case doorJunction: return Merge::groupSecond;
        case doorAction: return Merge::joinDoors;
        // A key that is not listed vanishes in a merge, from both results.
        default: return Merge::lose;
    }
}

}  // namespace

CRecognitionData MergeRecognitionData(CRecognitionData first, const CRecognitionData& second,
                                      uint32_t group) {
    // Only the own group is thinned out; what earlier merges put into other groups stays.
    std::erase_if(first.entries_, [](const CRecognitionData::Entry& entry) {
        return entry.group == CRecognitionData::kOwnGroup && GetMerge(entry.key) == Merge::lose;
    });
    for (const CRecognitionData::Entry& entry : second.entries_) {
        const std::optional<double> known = first.GetDouble(entry.key, entry.group);
        if (entry.group != CRecognitionData::kOwnGroup) {
            // Where both results have the same key in the same group, the first keeps its value.
            if (!known) first.Set(entry.key, entry.value, entry.group);
            continue;
        }
        const Merge merge = GetMerge(entry.key);
        if (merge == Merge::lose || merge == Merge::takeFirst) continue;
        // For the rules left here, a value that the first lacks is taken over. With ends 5 and 8
        // the greater, 8, stays.
        if (!known || (merge == Merge::takeGreater && entry.value > *known)) {
            // When the first result has an angle of its own, that of the second goes into the
            // given group. If this is the own group, it is dropped so as not to overwrite the
            // first.
            first.Set(entry.key, entry.value);
        } else if (merge == Merge::groupSecond && group != CRecognitionData::kOwnGroup) {
            first.Set(entry.key, entry.value, group);
        } else if (merge == Merge::joinDoors) {
            // The bits of both actions are joined, and the first one is kept apart, since the sum
            // no longer tells which came first.
            first.Set(entry.key, *first.GetUInt32(entry.key) | *second.GetUInt32(entry.key));
            first.Set(DataKey::firstDoorAction, *known);
        }
    }
    return first;
}
