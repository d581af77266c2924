#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/files/core_file.h"
#include "network/source/data_source.h"
#include "search/result_path.h"

/// A part of a street that a route drives, named as the dataset names streets.
struct CResultSegmentI {
    uint32_t record = 0;
    uint32_t level = 0;
    uint16_t leg = 0;         ///< 0 from the first stop to the second
    bool isReversed = false;  ///< driven against the street as its record stores it
    float from = 0;           ///< in percent of the street's length, as it is driven
    float to = 0;
    float cost = 0;                      ///< from the start of the leg to the end of the segment
    std::optional<SDrivingTime> time{};  ///< local
};

/// A route as hosts keep it.
struct CResultRouteI {
    /// The route along a path. `timeZoneShift` is the local time less UTC, in days.
    static CResultRouteI Build(const CResultPath& path, CStreetsNetDataSourceI& network,
                               double timeZoneShift);

    /// Writes the route in the form in which hosts store it, without times.
    void Save(XJ::CCoreSaveArcI& archive) const;
    /// Reads a stored route, and no more. False when it is no route or ends too early; the segments that are
    /// complete are there all the same.
    bool Load(XJ::CCoreLoadArcI& archive);

    std::vector<CResultSegmentI> segments{};
};
