#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "directions/path/path.h"
#include "directions/path/path_position.h"
#include "directions/recognition/recognition_data.h"
#include "directions/settings/vocabulary.h"

class CLngTokenI;

/// What an item tells. Most of these numbers are visible to hosts.
enum class ItemKind : uint32_t {
    maneuver = 1,
    // Nothing makes items of these two kinds, but hosts have types for them, and they have a place in the
    // order of items.
    hostType2 = 3,
    hostType3 = 4,
    dayEnd = 5,
    dayHeader = 6,
    restBreak = 7,
    arrival = 8,
    departure = 9,
    attached = 10,  ///< an event or a landmark, told with the item before it
    passage = 12,
};

/// What kind of maneuver an item is. GetManeuverType derives from it what hosts see.
enum class ManeuverCode : uint32_t {
    ramp = 0,
    ferry = 1,
    turn = 3,
    roundabout = 4,
    complex = 6,  ///< two turns in a row
    event = 20,
    departure = 21,
    arrival = 22,
    fork = 23,
    uTurn = 24,
    tripItem = 25,
    elevation = 26,
    passage = 27,
    // Landmarks beside the road and at maneuvers, from tables and from attributes of the network.
    tablePassageLandmark = 30,
    tableGuidanceLandmark = 31,
    passageLandmark = 32,
    guidanceLandmark = 33,
};

/// What a line of an item's text is. These numbers are visible to hosts.
enum class TextTag : uint32_t {
    maneuver = 0,
    departure = 1,
    arrival = 2,
    length = 3,
    time = 4,
    instruction = 5,
    tripItem = 6,
    timeWindow = 7,
    violationTime = 8,
    waitTime = 9,
    stayTime = 10,
    eta = 11,
    cumulativeLength = 12,
    street = 13,
    otherNames = 14,
    crossStreet = 15,
    exit = 16,
    branch = 17,
    toward = 18,
    landmark = 20,
};

/// Something that happens along a route and is worth a line of directions.
struct CRouteItemI {
    ItemKind kind = ItemKind::maneuver;
    SPathPosition position{};
    ManeuverCode maneuver = ManeuverCode::turn;
    uint32_t leg = 0;
    std::shared_ptr<const CLngTokenI> phrase{};        ///< null without one
    std::shared_ptr<const CLngTokenI> bypassPhrase{};  ///< replaces the phrase "Drive" of the style
    TextTag tag = TextTag::maneuver;
    std::optional<uint32_t> maneuverEndRoad{};  ///< an element of the path
    CRecognitionData data{};                    ///< what a recognizer found out; empty if none made the item

    /// Where the maneuver ends, such as at the second of two turns, if that is before the next item. Else
    /// where it begins.
    SPathPosition GetLastPlaceBefore(SPathPosition next) const {
        const SPathPosition end{maneuverEndRoad.value_or(position.element), 0.0};
        return position < end && end < next ? end : position;
    }
};

/// The order of items along a route: at one place by their legs, then by their kinds.
bool IsItemBefore(const CRouteItemI& item, const CRouteItemI& other);
void SortItems(std::vector<CRouteItemI>& items);

/// The end of each item: the start of the next one that is not attached, or the end of the path.
std::vector<SPathPosition> FindItemEnds(const std::vector<CRouteItemI>& items, uint32_t elementCount);
