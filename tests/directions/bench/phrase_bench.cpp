/*
 * Prepares a route through a drawn town so that a phrase can be written out as text for one of its
 * items. The constructor drives the route, computes the facts, plans the trip and derives the
 * items, in that order, since each step reads the path. Write then compiles a phrase and generates
 * its text from a context that MakeContext fills for the item.
 */
#include "directions/bench/phrase_bench.h"

#include <stdexcept>

#include "directions/geometry/element_sums.h"
#include "platform/utf8.h"

namespace bench {

namespace {

// Coordinates are in miles, so the 0.8697 km of West Road become about 0.54. The route goes west,
// north and east, which makes two right turns.
const std::map<char, SGeoPoint> kJunctions{
    {'A', {0.5, 0}}, {'B', {0, 0}}, {'C', {0, 0.8697 / 1.60933}}, {'D', {0.5, 0.8697 / 1.60933}}};
// One street with a value is enough for the whole town to have the attribute; the other streets
// read it as 0 or empty.
const std::vector<Street> kStreets{{"AB", u"Low Street", {{u"ALT_NAME", std::u16string()}}},
                                   {"BC", u"West Road", {{u"ROAD_SPLIT_ID", -1}}},
                                   {"CD", u"Mid Street"}};

// Each leg gives a departure, a turn at the start of each further street, and an arrival. "AB BC
// CD" gives four items, at {0, 0}, {1, 0}, {2, 0} and {2, 1}; "AB / BC" gives a departure and an
// arrival for each street.
std::vector<CRouteItemI> MakeItems(const CPathI& path) {
    std::vector<CRouteItemI> items;
    const auto add = [&](ItemKind kind, ManeuverCode maneuver, SPathPosition position) {
        items.push_back({.kind = kind,
                         .position = position,
                         .maneuver = maneuver,
                         .leg = path.elements[position.element].leg});
    };
    const uint32_t count = path.GetElementCount();
    for (uint32_t i = 0; i < count; ++i) {
        const bool departs = i == 0 || path.elements[i - 1].leg != path.elements[i].leg;
        if (departs)
            add(ItemKind::departure, ManeuverCode::departure, {i, 0.0});
        else
            add(ItemKind::maneuver, ManeuverCode::turn, {i, 0.0});
        if (i + 1 == count || path.elements[i + 1].leg != path.elements[i].leg)
            add(ItemKind::arrival, ManeuverCode::arrival, {i, 1.0});
    }
    return items;
}

// The phrases are keys that the constructor fills in language.strings. Angles in the gaps, such as
// 10 or 180, are left to the last sector.
CDirConfigTokenI MakeTurnWord() {
    using enum ManeuverType;
    return {.type = TokenType::sector,
            .feed = TokenFeed::turnAngle,
            .sectors = {{SectorSpan::range, 20, 160, turnRight, u"sRight"},
                        {SectorSpan::range, 200, 340, turnLeft, u"sLeft"},
                        {.span = SectorSpan::none, .phrase = u"sOn"},
                        {.span = SectorSpan::other, .maneuver = straight, .phrase = u"sOn"}}};
}

}  // namespace

CDirConfigTokenI MakePositionWord(const std::map<TokenParam, std::u16string>& parameters) {
    CDirConfigTokenI word{.type = TokenType::position, .feed = TokenFeed::position};
    for (const auto& [key, value] : parameters)
        word.parameters[static_cast<uint32_t>(key)] = value;
    return word;
}

PhraseBench::PhraseBench() : PhraseBench(kJunctions, kStreets, "AB BC CD") {}

PhraseBench::PhraseBench(const std::map<char, SGeoPoint>& junctions, std::vector<Street> streets,
                         std::string_view route)
    : town(junctions, std::move(streets)) {
    const CPathI& path = town.Drive(route);
    facts.Compute(path);
    plan = PlanTrip(path, town, tripSettings);
    items = MakeItems(path);
    style.tokens[u"TurnWord"] = MakeTurnWord();
    language.strings = {{u"sRight", u"{Turn right}"}, {u"sLeft", u"{Turn left}"}, {u"sOn", u"{Continue}"}};
}

std::string PhraseBench::Write(std::u16string_view phrase, size_t item) {
    return Write(phrase, MakeContext(item));
}

// Each call compiles the phrase anew, but maneuver is a member, so whatever is set in it carries
// over to the next text.
std::string PhraseBench::Write(std::u16string_view phrase, const STextGenContext& context) {
    const CLngTokenPtr compiled = factory.CompileText(phrase);
    if (!compiled) throw std::logic_error("a phrase with a faulty syntax: " + platform::ToUtf8(phrase));
    return platform::ToUtf8(GenerateString(*compiled, context, maneuver));
}

STextGenContext PhraseBench::MakeContext(size_t item) {
    const CPathI& path = town.GetPath();
    // Kept in a member because the context is given itemEnds_, not a local that ends with this
    // call. A later call for another item fills it again.
    itemEnds_ = FindItemEnds(items, path.GetElementCount());
    const SPathPosition start = items[item].position;
    const SPathPosition end = itemEnds_[item];
    const SPathPosition routeEnd{path.GetElementCount() - 1, 1.0};
    // Sums LENGTH between two positions, where {} is the start of the route. For item 1 of the
    // default route, milesBefore is 0.5 and totalMiles about 1.54.
    const auto measure = [&](SPathPosition from, SPathPosition to) {
        return ForEachItemInSpan(town, town.FindAttribute(u"LENGTH").value(), {from, to});
    };
    STextGenContext context{.path = path,
                            .plan = plan,
                            .tripSettings = tripSettings,
                            .items = items,
                            .itemEnds = itemEnds_,
                            .landmarkNames = landmarkNames,
                            .timeFormats = timeFormats,
                            .item = item,
                            .startTime = plan.GetArrivalAt(start).time,
                            .endTime = plan.GetArrivalAt(end).time,
                            .milesBefore = measure({}, start),
                            .miles = measure(start, end),
                            .totalMiles = measure({}, routeEnd)};
    // Leg n runs from stop n to stop n + 1, so arriving on leg 0 takes stop 1. Turns have no stop.
    if (items[item].kind == ItemKind::departure) context.stop = &path.stops[items[item].leg];
    if (items[item].kind == ItemKind::arrival) context.stop = &path.stops[items[item].leg + 1];
    return context;
}

}  // namespace bench
