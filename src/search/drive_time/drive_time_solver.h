#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "costs/turns/turn_weights.h"
#include "framework/object/ui_context.h"
#include "network/source/data_source.h"
#include "search/drive_time/drive_time_wave.h"
#include "search/drive_time/zone_dump.h"
#include "search/outline/zone_outline.h"
#include "search/stop_position.h"

/// Asks what can be reached from a place, or from where it can be reached.
struct CDTInputsI {
    SStopPosition start{};
    std::vector<float> limits{};  ///< in the unit of the impedance, ascending
    uint32_t sectorCount = kUsualSectorCount;
    bool usesUpperLevels = true;
    bool leavesStart = true;  ///< false: drivers come to the start
};

/// What lies within one limit.
struct CDTZoneInfoI {
    std::vector<SGeoPoint> outline;  ///< clockwise; the last point is joined to the first
    CDTZoneDump streets;
};

/// When the search for a zone goes on in the next higher level.
struct SDTLevelParams {
    uint32_t exitsMin = 5;
    uint32_t areaMin = 10000;  ///< junctions reached so far
    float areaMax = 40000;     ///< junctions that the zone would have if the search stayed
    float costMax = 0.85F;     ///< the part of the limit that may have been spent; later the search stays
};

/// Finds the areas that can be reached within limits. It keeps what it has read of the network for the next
/// request, so another solver is needed when values of edges have changed.
class CDriveTimeSolver {
public:
    /// The network must outlive this. The impedance is the weight that has the limits.
    CDriveTimeSolver(CStreetsNetDataSourceI& network, SSearchSettings settings,
                     const SDTLevelParams& params = {})
        : network_(network),
          settings_(std::move(settings)),
          params_(params),
          levels_(network.GetLevelCount()) {}

    /// A zone for each limit. None when the limits do not ascend from above 0, or when nothing can be
    /// reached. Throws CUserException when the host wants to stop, and kXJMissing when the impedance is
    /// missing.
    std::optional<std::vector<CDTZoneInfoI>> Solve(const CDTInputsI& inputs, XJ::CProgressIndI& progress,
                                                   CGenericBrkI& breaker);

private:
    CSearchLevel& GetLevel(uint32_t index);
    void RunDriveTimeLevels(const CDTInputsI& inputs, std::vector<CDTZoneDump>& dumps,
                            XJ::CProgressIndI& progress, CGenericBrkI& breaker);
    void LeaveLargeZones(CDTWave& wave, const std::vector<float>& limits) const;

    CStreetsNetDataSourceI& network_;
    SSearchSettings settings_;
    SDTLevelParams params_;
    std::vector<std::unique_ptr<CSearchLevel>> levels_;  ///< null until a search comes there
};
