/*
 * Looks up the zone number of an edge or a turn among a weight's numbers and converts the shift of
 * that zone from days to whole seconds.
 */
#include "costs/timetables/time_zone_converter.h"

#include <cmath>
#include <limits>

#include "framework/object/error.h"
#include "framework/text/date_time.h"
#include "framework/util/truncate.h"

std::optional<double> CTimeZoneConverter::FindDays(const CWeightsEvalI& zoneIds, uint32_t element) const {
    // A weight that is absent and an element without a number both end as NaN, so one test covers
    // them.
    const double zoneId = zoneIds ? zoneIds(element) : std::numeric_limits<double>::quiet_NaN();
    if (std::isnan(zoneId)) return std::nullopt;
    return zones_->GetShift(static_cast<uint32_t>(TruncateTo<int32_t>(zoneId)));
}

std::optional<std::chrono::seconds> CTimeZoneConverter::GetShift(STimeDomain::Element kind,
                                                                 uint32_t element) const {
    Require(kind != STimeDomain::Element::junction, kXJUnexpected);
    const bool isTurn = kind == STimeDomain::Element::turn;
    std::optional<double> days = isTurn ? FindDays(turnZones_, element) : std::nullopt;
    // Zones are stored by street, hence the halved edge number.
    if (!days) days = FindDays(streetZones_, (isTurn ? firstEdgeOf_(element) : element) / 2);
    if (!days) return std::nullopt;
    // Rounded, because a fraction such as 5/24 of a day is not exact in binary and cutting it off
    // could lose a second.
    return std::chrono::seconds(std::llround(*days * kSecondsPerDay));
}
