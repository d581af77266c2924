/*
 * Builds a test for each usable fact of a style and answers questions about the path last given to
 * Compute. The constructor takes the test from the fact's own rule if it has one, and otherwise
 * from kFacts by name. The tests refer to members of the object, so one build serves path after
 * path. Compute has to run before any question, as it sets the path and clears earlier answers;
 * the tests run later, when a question needs them.
 */
#include "directions/rules/facts.h"

#include <algorithm>

#include "directions/rules/rule.h"
#include "framework/object/error.h"
#include "framework/util/error_report.h"

namespace {

using Test = CFactPositionsIm::Test;
using Sides = CStreetSideCalcIm;
using Side = CDirStopI::Side;

struct Sources {
    CDirectionsNetworkI& network;
    const Sides* sides;         ///< null when nobody asks, or the network cannot tell
    // A reference to the pointer and not a copy: the pointer is still null while the tests are
    // built, and they must see what Compute stores later.
    const CPathI* const& path;  ///< the one of the last Compute
};

Test TellNameChanges(const Sources& sources) {
    return [&network = sources.network, name = sources.network.GetAttribute(u"NAME")](uint32_t element) {
        return element > 0 && network.GetString(element, name) != network.GetString(element - 1, name);
    };
}

/// An intersection is where at least two streets meet the one that the route leaves. Within a street there is
/// none, even if the route turns or stops there.
Test TellIntersections(const Sources& sources) {
    const CDirectionsNetworkI& network = sources.network;
    const auto stored = network.FindAttribute(u"TOSTATICVALENCY");
    const auto storedAtStart = network.FindAttribute(u"FROMSTATICVALENCY");
    if (!(stored && storedAtStart) &&
        !network.GetAttributes().HaveAll({u"FROMVALENCY", u"TOVALENCY"}, u"Intersection"))
        return {};
    const auto counted = network.FindAttribute(u"TOVALENCY");
    return [=, &network, &path = sources.path](uint32_t element) {
        if (element == 0) return false;
        // The end of the street before decides if the route reaches it, otherwise the start of the
        // next one; if neither is reached, the elements meet within a street. With element 3
        // driven to 1.0 and its TOSTATICVALENCY at 2, the fact holds at element 4.
        const bool reachesEnd = path->elements[element - 1].street.to == 1.0;
        if (!reachesEnd && path->elements[element].street.from != 0.0) return false;
        if (const auto& valency = reachesEnd ? stored : storedAtStart)
            return network.GetLong(reachesEnd ? element - 1 : element, *valency) >= 2;
        return counted && network.GetLong(element - 1, *counted) >= 2;
    };
}

template <bool (*holds)(const Sides& sides, uint32_t street)>
Test TellFromSides(const Sources& sources) {
    if (!sources.sides) return {};
    return [&sides = *sources.sides](uint32_t street) { return holds(sides, street); };
}
bool ChangesSide(const Sides& sides, uint32_t street) {
    return street > 0 && sides.GetSide(street) != sides.GetSide(street - 1);
}
bool IsOnLeft(const Sides& sides, uint32_t street) {
    return sides.GetSide(street) == Side::left;
}
bool IsOnRight(const Sides& sides, uint32_t street) {
    return sides.GetSide(street) == Side::right;
}
bool HasRoadOnLeft(const Sides& sides, uint32_t street) {
    // The roads are read from the element before, so the first element has none.
    return street > 0 && sides.GetRoads(street - 1).left > 0;
}
bool HasRoadOnRight(const Sides& sides, uint32_t street) {
    return street > 0 && sides.GetRoads(street - 1).right > 0;
}

/// The facts that a style names without a rule.
constexpr struct {
    std::u16string_view name;
    Test (*create)(const Sources& sources);  ///< answers nothing where the network cannot tell
} kFacts[] = {
    {u"NameChanged", TellNameChanges},
    {u"Intersection", TellIntersections},
    {u"SideChanged", TellFromSides<ChangesSide>},
    {u"LeftStreetSide", TellFromSides<IsOnLeft>},
    {u"RightStreetSide", TellFromSides<IsOnRight>},
    {u"LeftIntersection", TellFromSides<HasRoadOnLeft>},
    {u"RightIntersection", TellFromSides<HasRoadOnRight>},
};

Test CreateFact(std::u16string_view name, const Sources& sources) {
    for (const auto& fact : kFacts)
        if (fact.name == name) return fact.create(sources);
    return {};
}

}  // namespace

CFactsAccessI::CFactsAccessI(CDirectionsNetworkI& network, const std::vector<CDirConfigFactI>& configured) {
    // Only SideChanged brings in the sides; LeftStreetSide and its like get no test without it.
    const bool hasSides =
        std::ranges::find(configured, u"SideChanged", &CDirConfigFactI::id) != configured.end();
    if (hasSides && network.GetAttributes().HaveAll({u"FROMAZIMUTH", u"TOAZIMUTH"}, u"SideChanged"))
        TryRun([&] { sides_.emplace(network); });

    // Has to follow the setup of `sides_`, whose address it takes.
    const Sources sources{network, sides_ ? &*sides_ : nullptr, path_};
    for (const CDirConfigFactI& fact : configured) {
        // The first usable entry of a name wins; one that could not be added does not block a
        // later one.
        if (FindFact(fact.id)) continue;
        if (!fact.rule.empty())
            AddRule(fact, network);
        else if (Test holds = CreateFact(fact.id, sources))
            Add(fact.id, std::move(holds));
        else
            ReportError(fact.id, u"This fact needs a rule, or attributes that the style lacks");
    }
}

void CFactsAccessI::AddRule(const CDirConfigFactI& fact, CDirectionsNetworkI& network) {
    CRule rule;
    if (!TryOrTell({}, [&] { rule = CompileRule(fact.rule, {.network = network, .owner = fact.id}); }))
        return;
    // `this` is captured to read `path_` anew at each call. The place before is the start of the
    // previous element, so for element 4 the rule sees 3 and 4.
    Add(fact.id, [this, rule = std::move(rule)](uint32_t element) {
        SRuleEvalContext context{.path = *path_, .pre = {}, .cur = {element, 0.0}};
        if (element > 0) context.pre = {element - 1, 0.0};
        return rule(context);
    });
}

std::optional<uint32_t> CFactsAccessI::FindFact(std::u16string_view name) const {
    const auto fact = std::ranges::find(facts_, name, &Fact::name);
    if (fact == facts_.end()) return std::nullopt;
    return static_cast<uint32_t>(fact - facts_.begin());
}

void CFactsAccessI::Compute(const CPathI& path) {
    // Only the address is kept, so the path must live as long as questions are asked about it.
    path_ = &path;
    if (sides_) sides_->Compute(path);
    for (Fact& fact : facts_)
        fact.positions.Start(path.GetElementCount());
}
