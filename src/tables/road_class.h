#pragma once

#include <cstdint>

/// Kinds of roads. Datasets and styles know the numbers.
enum class RoadClass : int32_t {
    unknown = -1,
    ramp = 0,
    ferry = 1,
    highway = 2,
    street = 3,  ///< also every road that no filter of a dataset selects
    roundabout = 4,
    majorRoad = 6,
    walkway = 10,
    turningArc = 11,
    stairs = 12,
    escalator = 13,
    elevator = 14,
    pedestrianRamp = 15,
};
