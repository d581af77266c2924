#include "costs/timetables/time_zone_converter.h"

#include <cmath>

#include "framework/object/error.h"
#include "framework/util/truncate.h"

std::chrono::seconds CTimeZoneConverter::GetShift(STimeDomain::Element kind, uint32_t element) const {
    const bool isEdge = kind == STimeDomain::Element::edge;
    const CWeightsEvalI& zoneIds = isEdge ? streetZones_ : turnZones_;
    ThrowIfFalse(zoneIds != nullptr && kind != STimeDomain::Element::junction, kXJUnexpected);
    const double zoneId = zoneIds(isEdge ? element / 2 : element);
    const std::optional<uint32_t> zone =
        std::isnan(zoneId) ? std::nullopt
                           : zones_->FindZone(static_cast<uint32_t>(TruncateTo<int32_t>(zoneId)));
    ThrowIfFalse(zone.has_value(), kXJUnexpected);
    constexpr double kSecondsPerDay = 86400.0;
    return std::chrono::seconds(std::llround(*zones_->GetShift(*zone) * kSecondsPerDay));
}
