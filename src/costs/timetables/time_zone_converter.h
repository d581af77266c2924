#pragma once

#include <chrono>
#include <cstdint>
#include <memory>

#include "costs/weights/weights.h"
#include "tables/descriptors/network_descriptor.h"
#include "tables/time_zones.h"

/// Tells how the local time of a level's edges and turns differs from universal time. Their zones are the
/// numbers of a weight, "TimeZoneID".
class CTimeZoneConverter {
public:
    CTimeZoneConverter(std::shared_ptr<const CTimeZoneReader> zones, const CNetWeightInfoI& zoneIds)
        : zones_(std::move(zones)), streetZones_(zoneIds.edge), turnZones_(zoneIds.turn) {}

    /// What has to be added to universal time. Code -9 when the zone of the element is not known.
    std::chrono::seconds GetShift(STimeDomain::Element kind, uint32_t element) const;

private:
    std::shared_ptr<const CTimeZoneReader> zones_;
    CWeightsEvalI streetZones_;
    CWeightsEvalI turnZones_;
};
