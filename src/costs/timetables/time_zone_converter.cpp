#include "costs/timetables/time_zone_converter.h"

#include <cmath>
#include <limits>

#include "framework/object/error.h"
#include "framework/text/date_time.h"
#include "framework/util/truncate.h"

std::optional<uint32_t> CTimeZoneConverter::FindZone(const CWeightsEvalI& zoneIds, uint32_t element) const {
    const double zoneId = zoneIds ? zoneIds(element) : std::numeric_limits<double>::quiet_NaN();
    if (std::isnan(zoneId)) return std::nullopt;
    return zones_->FindZone(static_cast<uint32_t>(TruncateTo<int32_t>(zoneId)));
}

std::optional<std::chrono::seconds> CTimeZoneConverter::GetShift(STimeDomain::Element kind,
                                                                 uint32_t element) const {
    Require(kind != STimeDomain::Element::junction, kXJUnexpected);
    const bool isTurn = kind == STimeDomain::Element::turn;
    std::optional<uint32_t> zone = isTurn ? FindZone(turnZones_, element) : std::nullopt;
    if (!zone) zone = FindZone(streetZones_, (isTurn ? firstEdgeOf_(element) : element) / 2);
    if (!zone) return std::nullopt;
    return std::chrono::seconds(std::llround(*zones_->GetShift(*zone) * kSecondsPerDay));
}
