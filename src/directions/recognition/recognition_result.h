#pragma once

#include <cstdint>

#include "directions/path/path_position.h"
#include "directions/recognition/recognition_data.h"

/// A situation that a recognizer found on a route, such as a turn or a stop.
struct CRecognitionResult {
    uint32_t recognizer = 0;  ///< the number of its name
    SPathPosition start{};
    SPathPosition end{};  ///< the same place for what happens at one point
    uint32_t leg = 0;
    CRecognitionData data{};
};
