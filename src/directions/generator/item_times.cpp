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
    if (position.element == 0 || position.fraction != 0.0) return 0.0;
    const uint32_t before = path.elements[position.element - 1].leg;
    double stay = 0.0;
    for (uint32_t stop = path.elements[position.element].leg; stop > before; --stop)
        stay += plan.stops[stop].stay;
    return stay;
}

/// In the time zone of the route there.
SItemTimes GetStopTimes(const CRouteItemI& item, const CTripPlan& plan) {
    const size_t stop = GetStopIndex(item);
    if (stop >= plan.stops.size()) return {};
    const std::optional<STripTime> place = plan.GetArrivalAt(item.position);
    const STripTime arrival{plan.stops[stop].arrival.time, place ? place->utcShift : std::nullopt};
    const STripTime departure = Delay(arrival, plan.stops[stop].stay);
    return {IncludesStop(item) ? arrival : departure, departure};
}

/// A break begins when the driver has done with the stop.
SItemTimes GetBreakTimes(SPathPosition position, const CPathI& path, const CTripPlan& plan) {
    SItemTimes times{plan.GetArrivalAt(position), plan.GetDepartureAt(position)};
    if (times.start) times.start = Delay(*times.start, GetStay(position, path, plan));
    return times;
}

}  // namespace

SItemTimes GetItemTimes(const CRouteItemI& item, SPathPosition end, const CPathI& path,
                        const CTripPlan& plan) {
    switch (item.kind) {
        case ItemKind::departure:
        case ItemKind::arrival: return GetStopTimes(item, plan);
        case ItemKind::dayEnd:
        case ItemKind::restBreak: return GetBreakTimes(item.position, path, plan);
        case ItemKind::dayHeader: {
            const std::optional<STripTime> departure = plan.GetDepartureAt(item.position);
            return {departure, departure};
        }
        default: return {plan.GetDepartureAt(item.position), plan.GetArrivalAt(end)};
    }
}

std::optional<STripTime> GetAttachedItemTime(const CRouteItemI& item, const CTripPlan& plan) {
    if (!item.data || item.data->GetUInt32(DataKey::isAtLegEnd).value_or(0) == 0)
        return plan.GetDepartureAt(item.position);
    const size_t stop = size_t{item.leg} + 1;
    if (stop >= plan.stops.size()) return std::nullopt;
    return STripTime{plan.stops[stop].arrival.time, item.data->GetDouble(DataKey::timeZoneShift)};
}

const CDirStopI* FindStop(const CRouteItemI& item, const CPathI& path) {
    if (item.kind != ItemKind::departure && item.kind != ItemKind::arrival) return nullptr;
    const size_t stop = GetStopIndex(item);
    return stop < path.stops.size() ? &path.stops[stop] : nullptr;
}

bool IncludesStop(const CRouteItemI& item) {
    return item.kind == ItemKind::arrival || (item.kind == ItemKind::departure && item.leg == 0);
}
