#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "framework/util/geo_extent.h"

/// A side of a street, seen in the direction in which its record stores it. It also stands for a direction of
/// driving: right is along the street, left against it.
enum class StreetSide : uint32_t { left = 0, right = 1, unknown = 2 };

/// A place on a street.
struct CRtFlag {
    uint32_t record = 0;  ///< of the street, in the table of the lowest level
    float percent = 0;    ///< of the street's length
    SGeoPoint point{};
    StreetSide side = StreetSide::unknown;
    std::optional<double> heading{};  ///< of a driver there, in degrees clockwise from north
};

/// Where a route begins, ends or stops on its way.
struct CRtStop {
    std::optional<CRtFlag> flag{};  ///< nothing can be done with a stop that has none
    uint32_t id = 0;
    std::u16string name{};
    double secondsThere = 0;
    bool keepsSide = false;         ///< the route comes and leaves on the flag's side of the street
    double milesStraightAhead = 0;  ///< to drive before the route from here may turn off
    std::optional<double> time{};   ///< local, in days of the calendar of CMyDateTime
};
