#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "framework/util/geo_extent.h"

/// A side of a street, for who looks along the street as its record stores it. It also stands for a way to
/// drive: along the street on the right, against it on the left.
enum class StreetSide : uint32_t { left = 0, right = 1, unknown = 2 };

/// A place on a street.
struct CRtFlag {
    uint32_t record = 0;  ///< of the street, in the table of the lowest level
    float percent = 0;    ///< of the street's length
    SGeoPoint point{};
    StreetSide side = StreetSide::unknown;
    std::optional<double> heading{};  ///< of who drives there, in degrees clockwise from north
};

/// Where a route begins, ends or stops on its way.
struct CRtStop {
    std::optional<CRtFlag> flag{};  ///< nothing can be done with a stop without one
    uint32_t id = 0;
    std::u16string name{};
    double secondsThere = 0;
    bool keepsSide = false;         ///< the route comes and leaves on the flag's side of the street
    double milesStraightAhead = 0;  ///< before the route from here may turn off
    std::optional<double> time{};   ///< local, in days of the calendar of CMyDateTime
};
