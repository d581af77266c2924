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

/// What an item tells, in the order of items at one place.
enum class ItemKind : uint8_t {
    restBreak,
    departure,
    passage,
    arrival,
    dayEnd,
    dayHeader,
    maneuver,
    attached,  ///< an event or a landmark, told with the item before it
};

/// What kind of maneuver an item is. GetManeuverType derives from it what hosts see.
enum class ManeuverCode : uint8_t {
    ramp,
    ferry,
    turn,
    roundabout,
    complex,  ///< two turns in a row
    event,
    departure,
    arrival,
    fork,
    uTurn,
    tripItem,
    elevation,
    passage,
    // Landmarks beside the road and at maneuvers, from tables and from attributes of the network.
    tablePassageLandmark,
    tableGuidanceLandmark,
    passageLandmark,
    guidanceLandmark,
};

/// What a line of an item's text is.
enum class TextTag : uint8_t {
    maneuver,
    departure,
    arrival,
    length,
    time,
    instruction,
    tripItem,
    timeWindow,
    violationTime,
    waitTime,
    stayTime,
    eta,
    cumulativeLength,
    street,
    otherNames,
    crossStreet,
    exit,
    branch,
    toward,
    landmark,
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
