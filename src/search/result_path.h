#pragma once

#include <cstdint>
#include <optional>
#include <vector>

/// When a part of a route is driven. Times are days of the calendar of CMyDateTime, in UTC.
struct SDrivingTime {
    double start;
    float seconds;
};

/// A part of a directed edge that a route drives.
struct SResultPathElement {
    uint32_t edge = 0;
    uint32_t level = 0;
    uint32_t leg = 0;  ///< 0 from the first stop to the second
    float from = 0;    ///< in percent of the edge's length from where it is entered
    float to = 100;
    float cost = 0;          ///< from the start of the route to the end of this part
    bool isAvoided = false;  ///< driven although the edge is to be avoided
    std::optional<SDrivingTime> time{};
};

using CResultPath = std::vector<SResultPathElement>;
