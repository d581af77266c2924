#include "directions/rules/facts.h"

#include <algorithm>

#include "directions/rules/rule.h"
#include "framework/object/error.h"
#include "framework/util/error_report.h"

CFactsAccessI::CFactsAccessI(CDirectionsNetworkI& network, const CDirConfigStyleI& style,
                             const CRuleEvaluatorFactory& rules)
    : network_(network) {
    const bool hasSides =
        std::ranges::find(style.facts, u"SideChanged", &CDirConfigFactI::id) != style.facts.end();
    if (hasSides && network.GetAttributes().HaveAll({u"FROMAZIMUTH", u"TOAZIMUTH"}, u"SideChanged"))
        TryRun([&] { sides_.emplace(network); });

    for (const CDirConfigFactI& fact : style.facts) {
        if (FindFact(fact.id)) continue;
        if (!fact.rule.empty())
            AddRule(fact, rules);
        else if (fact.id == u"NameChanged")
            AddNameChanges(style.network.GetNamesSetup());
        else if (fact.id == u"Intersection")
            AddIntersections();
        else if (sides_)
            AddSides(fact.id);
        if (fact.rule.empty() && !FindFact(fact.id))
            ReportError(fact.id, u"There is no such fact, or the style lacks attributes that it needs");
    }
}

void CFactsAccessI::AddRule(const CDirConfigFactI& fact, const CRuleEvaluatorFactory& rules) {
    CRule rule;
    if (!TryOrTell({}, [&] { rule = rules.CompileRule(fact.rule, nullptr, fact.id); })) return;
    Add(fact.id, [this, rule](uint32_t element) {
        SRuleEvalContext context{.path = *path_, .pre = {}, .cur = {element, 0.0}};
        if (element > 0) context.pre = {element - 1, 0.0};
        return rule.Evaluate(context);
    });
}

void CFactsAccessI::AddNameChanges(const std::vector<CNameFields>& names) {
    for (const CNameFields& fields : names) {
        const std::optional<uint32_t> name = network_.FindAttribute(fields.name);
        if (!name) continue;
        return Add(u"NameChanged", [this, name = *name](uint32_t element) {
            return element > 0 && network_.GetString(element, name) != network_.GetString(element - 1, name);
        });
    }
}

/// An intersection is where at least two streets meet the one that the route leaves. Within a street there is
/// none, even if the route turns or stops there.
void CFactsAccessI::AddIntersections() {
    const auto stored = network_.FindAttribute(u"TOSTATICVALENCY");
    const auto storedAtStart = network_.FindAttribute(u"FROMSTATICVALENCY");
    if (!(stored && storedAtStart) &&
        !network_.GetAttributes().HaveAll({u"FROMVALENCY", u"TOVALENCY"}, u"Intersection"))
        return;
    const auto counted = network_.FindAttribute(u"TOVALENCY");
    Add(u"Intersection", [=, this](uint32_t element) {
        if (element == 0) return false;
        const bool reachesEnd = path_->elements[element - 1].street.to == 1.0;
        if (!reachesEnd && path_->elements[element].street.from != 0.0) return false;
        if (const auto& valency = reachesEnd ? stored : storedAtStart)
            return network_.GetLong(reachesEnd ? element - 1 : element, *valency) >= 2;
        return counted && network_.GetLong(element - 1, *counted) >= 2;
    });
}

void CFactsAccessI::AddSides(std::u16string_view name) {
    using Side = CDirStopI::Side;
    if (name == u"LeftIntersection")
        Add(name, [this](uint32_t street) { return street > 0 && sides_->GetRoads(street - 1).left > 0; });
    else if (name == u"RightIntersection")
        Add(name, [this](uint32_t street) { return street > 0 && sides_->GetRoads(street - 1).right > 0; });
    else if (name == u"LeftStreetSide")
        Add(name, [this](uint32_t street) { return sides_->GetSide(street) == Side::left; });
    else if (name == u"RightStreetSide")
        Add(name, [this](uint32_t street) { return sides_->GetSide(street) == Side::right; });
    else if (name == u"SideChanged")
        Add(name, [this](uint32_t street) {
            return street > 0 && sides_->GetSide(street) != sides_->GetSide(street - 1);
        });
}

std::optional<uint32_t> CFactsAccessI::FindFact(std::u16string_view name) const {
    const auto fact = std::ranges::find(facts_, name, &Fact::name);
    if (fact == facts_.end()) return std::nullopt;
    return static_cast<uint32_t>(fact - facts_.begin());
}

void CFactsAccessI::Compute(const CPathI& path) {
    path_ = &path;
    if (sides_) sides_->Compute(path);
    for (Fact& fact : facts_)
        fact.positions.Start(path.GetElementCount());
}
