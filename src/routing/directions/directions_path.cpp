#include "routing/directions/directions_path.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "framework/object/error.h"
#include "framework/text/date_time.h"
#include "routing/directions/street_divider.h"

namespace {

using Side = CDirStopI::Side;

bool HasStreet(CStreetsNetDataSourceI& network, const CResultSegmentI& segment) {
    return segment.level < network.GetLevelCount() &&
           TryRun([&] { network.GetLevel(segment.level).GetRecordEdge(segment.record, true); });
}

CPathElementI MakeElement(const CResultSegmentI& segment) {
    const auto getFraction = [](float percent) { return std::clamp(percent / 100.0, 0.0, 1.0); };
    CPathElementI element{.street = {.isAlong = !segment.isReversed,
                                     .level = segment.level,
                                     .number = segment.record,
                                     .from = getFraction(segment.from),
                                     .to = getFraction(segment.to)},
                          .leg = segment.leg};
    RequireFound(element.street.from <= element.street.to);
    if (segment.time) {
        element.time = segment.time->start;
        element.seconds = segment.time->seconds;
    }
    return element;
}

/// The side on which a driver finds a place. It is not known when the route ends on another street.
Side GetSide(const CRtFlag& flag, const CPathElementI* element) {
    const bool isOnStreet = !element || (element->street.level == 0 && element->street.number == flag.record);
    if (flag.side == StreetSide::unknown || !isOnStreet) return Side::none;
    const bool isAlong = !element || element->street.isAlong;
    return (flag.side == StreetSide::right) == isAlong ? Side::right : Side::left;
}

bool IsTouched(const CPathElementI& element) {
    return element.street.from == element.street.to;
}

/// The streets that a route drives. A leg may merely touch one where it begins or ends; this is left out,
/// unless the leg has nothing else.
std::vector<CPathElementI> ReadElements(const CResultRouteI& route, size_t stops,
                                        CStreetsNetDataSourceI& network) {
    std::vector<CPathElementI> elements;
    uint32_t leg = 0;
    for (const CResultSegmentI& segment : route.segments) {
        const bool isInOrder = std::exchange(leg, segment.leg) <= segment.leg;
        RequireFound(isInOrder && leg + 1 < stops && HasStreet(network, segment));
        const CPathElementI element = MakeElement(segment);
        const bool goesOn = !elements.empty() && elements.back().leg == leg;
        if (goesOn && IsTouched(element)) continue;
        if (goesOn && IsTouched(elements.back())) elements.pop_back();
        elements.push_back(element);
    }
    return elements;
}

SDirNetElement StayAt(SDirNetElement street, double place) {
    street.from = street.to = place;
    return street;
}

/// Whoever comes to a stop that keeps its side passes it on the right. Where it would lie on the left of the
/// last street, he turns round for it at the end of that one. Routes leave this out, as they drive nothing
/// behind the turn.
std::optional<CPathElementI> FindTurnForStop(const CRtStop& stop, CPathElementI last) {
    if (!stop.keepsSide || !stop.flag || GetSide(*stop.flag, &last) != Side::left) return std::nullopt;
    last.street.isAlong = !last.street.isAlong;
    last.street = StayAt(last.street, 1.0 - last.street.to);
    if (last.time) *last.time += *std::exchange(last.seconds, 0.0) * kDaysPerSecond;
    return last;
}

/// A leg between two stops in one place drives nothing, and the search takes any street and direction there.
/// The driver stands as he came. Only where the second stop alone keeps to its side, he has to turn for it.
bool IsIdle(const CPathElementI& element, std::span<const CRtStop> stops) {
    const bool mayTurn = stops[element.leg + 1].keepsSide && !stops[element.leg].keepsSide;
    return IsTouched(element) && !mayTurn;
}

/// At the start of a route, the driver stands as he will go on, unless he keeps to the side of the first
/// stop.
void PlaceStart(std::span<const CRtStop> stops, std::vector<CPathElementI>& elements) {
    const auto first = std::ranges::find_if_not(
        elements, [stops](const CPathElementI& element) { return IsIdle(element, stops); });
    if (stops.front().keepsSide || first == elements.end()) return;
    for (auto element = elements.begin(); element != first; ++element)
        element->street = StayAt(first->street, first->street.from);
}

/// The path without its stops, with the turns for them.
CPathI ReadStreets(std::span<const CRtStop> stops, const CResultRouteI& route,
                   CStreetsNetDataSourceI& network, std::u16string_view timeWeight) {
    CStreetDivider divider(network, timeWeight);
    const std::vector<CPathElementI> elements = ReadElements(route, stops.size(), network);
    for (size_t i = 0; i < elements.size(); ++i) {
        CPathElementI element = elements[i];
        // Whoever keeps to the side of the first stop has come there.
        if (i == 0 && IsTouched(element)) element = FindTurnForStop(stops[0], element).value_or(element);
        if (i > 0 && IsIdle(element, stops)) {
            const SDirNetElement& last = divider.GetLast().street;
            element.street = StayAt(last, last.to);
        }
        divider.Add(element);
        const bool endsLeg = i + 1 == elements.size() || elements[i + 1].leg != element.leg;
        if (!endsLeg) continue;
        const auto turn = FindTurnForStop(stops[element.leg + 1], divider.GetLast());
        if (turn) divider.Add(*turn);
    }
    CPathI path = divider.Finish();
    PlaceStart(stops, path.elements);
    return path;
}

CDirStopI MakeStop(const CRtStop& stop, const CPathElementI* element) {
    if (!stop.flag) ThrowNotSupportedException();
    return {.name = stop.name,
            .staySeconds = stop.secondsThere,
            .fixedTime = stop.time,
            .location = stop.flag->point,
            .side = GetSide(*stop.flag, element)};
}

}  // namespace

CPathI BuildDirectionsPath(std::span<const CRtStop> stops, const CResultRouteI& route,
                           CStreetsNetDataSourceI& network, std::u16string_view timeWeight) {
    CPathI path = ReadStreets(stops, route, network, timeWeight);
    // The first stop is seen from where the route begins, each other one from where its leg ends.
    auto next = path.elements.begin();
    for (size_t stop = 0; stop < stops.size(); ++stop) {
        while (next != path.elements.end() && next->leg < stop)
            ++next;
        const CPathElementI* element = nullptr;
        if (!path.elements.empty()) element = next == path.elements.begin() ? &*next : &*(next - 1);
        path.stops.push_back(MakeStop(stops[stop], element));
        // All lies around the first one, also beyond the seam of a map.
        path.stops.back().location =
            network.GetDataset().distance.Beside(*path.stops.back().location, *path.stops.front().location);
    }
    return path;
}
