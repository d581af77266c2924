#include "directions/generator/item_times.h"

namespace {

size_t GetStopIndex(const CRouteItemI& item) {
    return item.kind == ItemKind::arrival ? size_t{item.leg} + 1 : item.leg;
}

STripTime Delay(STripTime time, double days) {
    time.time += days;
    return time;
}

/// How long the driver stays at the stops of a place, in days.
double GetStay(SPathPosition position, const CPathI& path, const CTripPlan& plan) {
    if (position.fraction != 0.0) return 0.0;
    const uint32_t first = position.element > 0 ? path.elements[position.element - 1].leg + 1 : 0;
    double stay = 0.0;
    for (uint32_t stop = first; stop <= path.elements[position.element].leg; ++stop)
        stay += plan.stops[stop].stay;
    return stay;
}

/// How long a rest or a night at a place lasts, in days: the time there without the stays at its stops.
double GetPause(SPathPosition position, const CPathI& path, const CTripPlan& plan) {
    return plan.GetDepartureAt(position).time - plan.GetArrivalAt(position).time -
           GetStay(position, path, plan);
}

/// A break follows the stay at a stop. Only a rest at the first stop is told before that stay, which belongs
/// to the departure.
SItemTimes GetBreakTimes(const CRouteItemI& item, const CPathI& path, const CTripPlan& plan) {
    const STripTime arrival = plan.GetArrivalAt(item.position);
    const bool isBeforeStay = item.kind == ItemKind::restBreak && item.position == SPathPosition{};
    const STripTime start = isBeforeStay ? arrival : Delay(arrival, GetStay(item.position, path, plan));
    return {start, Delay(start, GetPause(item.position, path, plan))};
}

/// The times of a stop, in the time zone of the route there. A rest at a stop comes before the departure, a
/// night after it.
SItemTimes GetStopTimes(const CRouteItemI& item, const CPathI& path, const CTripPlan& plan) {
    const size_t stop = GetStopIndex(item);
    if (stop >= plan.stops.size()) return {};
    STripTime arrival{plan.stops[stop].arrival.time, plan.GetArrivalAt(item.position).utcShift};
    if (item.kind == ItemKind::departure && plan.HasRestAt(item.position))
        arrival = Delay(arrival, GetPause(item.position, path, plan));
    const STripTime departure = Delay(arrival, plan.stops[stop].stay);
    return {IncludesStop(item) ? arrival : departure, departure};
}

}  // namespace

SItemTimes GetItemTimes(const CRouteItemI& item, SPathPosition end, const CPathI& path,
                        const CTripPlan& plan) {
    switch (item.kind) {
        case ItemKind::departure:
        case ItemKind::arrival: return GetStopTimes(item, path, plan);
        case ItemKind::dayEnd:
        case ItemKind::restBreak: return GetBreakTimes(item, path, plan);
        default: {
            const STripTime departure = plan.GetDepartureAt(item.position);
            // The arrival at the same place would be before a pause there.
            const bool takesNoTime = item.kind == ItemKind::dayHeader || item.position == end;
            return {departure, takesNoTime ? departure : plan.GetArrivalAt(end)};
        }
    }
}

std::optional<STripTime> GetAttachedItemTime(const CRouteItemI& item, const CTripPlan& plan) {
    if (item.data.GetUInt32(DataKey::isAtLegEnd).value_or(0) == 0) return plan.GetDepartureAt(item.position);
    const size_t stop = size_t{item.leg} + 1;
    if (stop >= plan.stops.size()) return std::nullopt;
    return STripTime{plan.stops[stop].arrival.time, item.data.GetDouble(DataKey::timeZoneShift)};
}

const CDirStopI* FindStop(const CRouteItemI& item, const CPathI& path) {
    if (item.kind != ItemKind::departure && item.kind != ItemKind::arrival) return nullptr;
    const size_t stop = GetStopIndex(item);
    return stop < path.stops.size() ? &path.stops[stop] : nullptr;
}

bool IncludesStop(const CRouteItemI& item) {
    return item.kind == ItemKind::arrival || (item.kind == ItemKind::departure && item.leg == 0);
}
