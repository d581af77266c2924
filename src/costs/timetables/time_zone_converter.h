#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <utility>

#include "costs/weights/weights.h"
#include "tables/descriptors/network_descriptor.h"
#include "tables/time_zones.h"

/// Tells how the local time of a level's edges and turns differs from universal time. Their zones are the
/// numbers of a weight, "TimeZoneID". A turn that has none lies in the zone of its first edge.
class CTimeZoneConverter {
public:
    using FirstEdgeOf = std::function<uint32_t(uint32_t turn)>;

    CTimeZoneConverter(std::shared_ptr<const CTimeZoneReader> zones, const CNetWeightInfoI& zoneIds,
                       FirstEdgeOf firstEdgeOf)
        : zones_(std::move(zones)),
          streetZones_(zoneIds.edge),
          turnZones_(zoneIds.turn),
          firstEdgeOf_(std::move(firstEdgeOf)) {}

    /// What has to be added to universal time. None where no zone is known, as on many edges that searches
    /// come over.
    std::optional<std::chrono::seconds> GetShift(STimeDomain::Element kind, uint32_t element) const;

private:
    std::optional<double> FindDays(const CWeightsEvalI& zoneIds, uint32_t element) const;

    std::shared_ptr<const CTimeZoneReader> zones_;
    CWeightsEvalI streetZones_;
    CWeightsEvalI turnZones_;
    FirstEdgeOf firstEdgeOf_;
};
