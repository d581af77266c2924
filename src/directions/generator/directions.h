#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "directions/items/route_item.h"
#include "directions/network/attribute.h"
#include "directions/times/trip_plan.h"

// Driving directions as the engine hands them out. Lengths are in the unit that the host chose, durations in
// minutes, times in days of CMyDateTime.

/// How much directions tell.
enum class OutputMode : uint32_t {
    all = 0,
    ordinary = 1,
    brief = 2,          ///< without lines for street names
    withoutShapes = 4,  ///< but with events
    summary = 5,        ///< no items
};

/// A text in pieces that say what they are.
struct CLngTextI {
    struct Line {
        std::u16string text;
        TextTag tag;
    };
    std::vector<Line> lines{};
    std::optional<ManeuverType> maneuver{};  ///< if the phrases name one
};

/// An event or a landmark on the way to the next item.
struct CDirSubItemI {
    CLngTextI text{};
    SGeoPoint point{};
    std::optional<STripTime> time{};
};

/// Where an item lies on the path. Ends are in percent of the element.
struct CDirNetworkInfoI {
    uint32_t fromElement;
    double fromPercent;
    uint32_t toElement;
    double toPercent;
};

struct CDirItemI {
    static constexpr uint32_t kNoLeg = 0xFFFFFFFF;

    uint32_t leg = kNoLeg;
    ItemKind kind = ItemKind::maneuver;
    double length = 0.0;
    double cumulativeLength = 0.0;  ///< before the item
    double fullMinutes = 0.0;       ///< with the time at its stop, or of a break
    double travelMinutes = 0.0;
    std::optional<STripTime> start{};
    std::optional<STripTime> end{};

    CLngTextI text{};
    std::u16string endRoadName{};
    ManeuverType maneuver = ManeuverType::unknown;
    std::optional<SGeoPoint> point{};
    // In degrees; 0 where unknown.
    double turnAngle = 0.0;
    double azimuth = 0.0;         ///< the direction from the start of the item to its end
    double startBearing = 0.0;    ///< the direction in which it begins
    double generalBearing = 0.0;  ///< the azimuth from the end of its roundabout, if it has one

    std::optional<CDirShapeI> shape{};
    SGeoExtent extent{};  ///< of the shape
    std::optional<CDirNetworkInfoI> network{};
    std::vector<CDirSubItemI> subItems{};
};

struct CDirectionsI {
    std::vector<CDirItemI> items{};
    std::optional<SGeoExtent> extent{};
    double totalLength = 0.0;
    double tripMinutes = 0.0;    ///< from the start to the end, with all stays and breaks
    double travelMinutes = 0.0;  ///< of driving alone
    std::optional<STripTime> start{};
    std::optional<STripTime> end{};
    std::optional<CLngTextI> text{};  ///< none when the style has no summary
};
