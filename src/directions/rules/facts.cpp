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
    if (CRoadGroupHlp(network).HasRoadGroups()) streets_.emplace(network, hasSides);
    if (hasSides && streets_ && network.FindAttribute(u"FROMAZIMUTH") && network.FindAttribute(u"TOAZIMUTH"))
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

// The facts.

void CFactsAccessI::AddAtElements(std::u16string_view name, std::function<bool(uint32_t)> holds) {
    const auto test = [holds = std::move(holds)](uint32_t element) {
        return holds(element) ? std::optional(SFactPlace{{element, 0.0}}) : std::nullopt;
    };
    facts_.push_back({std::u16string(name), false, CFactPositionsIm(test)});
}

void CFactsAccessI::AddRule(const CDirConfigFactI& fact, const CRuleEvaluatorFactory& rules) {
    CRule rule;
    try {
        rule = rules.CompileRule(fact.rule, nullptr, fact.id);
    } catch (const CException& caught) {
        ReportError(caught);
        return;
    }
    AddAtElements(fact.id, [this, rule](uint32_t element) {
        SRuleEvalContext context{.path = *path_, .pre = {}, .cur = {element, 0.0}};
        if (element > 0) context.pre = {element - 1, 0.0};
        return rule.Evaluate(context);
    });
}

void CFactsAccessI::AddNameChanges(const std::vector<CNameFields>& names) {
    for (const CNameFields& fields : names) {
        const std::optional<uint32_t> name = network_.FindAttribute(fields.name);
        if (!name) continue;
        return AddAtElements(u"NameChanged", [this, name = *name](uint32_t element) {
            return element > 0 && network_.GetString(element, name) != network_.GetString(element - 1, name);
        });
    }
}

void CFactsAccessI::AddIntersections() {
    const auto stored = network_.FindAttribute(u"TOSTATICVALENCY");
    const auto storedAtStart = network_.FindAttribute(u"FROMSTATICVALENCY");
    const auto counted = network_.FindAttribute(u"TOVALENCY");
    if (!streets_ || !((stored && storedAtStart) || (counted && network_.FindAttribute(u"FROMVALENCY"))))
        return;

    // How many ways lead on at the end of a street, or at the start of a part.
    const auto countWays = [=, this](const CMappedPathBrowser::Street& street, bool atEnd) {
        if (const auto valency = atEnd ? stored : storedAtStart)
            return network_.GetLong(street.number, *valency);
        if (!street.IsPart()) return network_.GetLong(street.number, *counted);
        return static_cast<int32_t>(network_.GetAdjacentElements(street.number, atEnd, false).size());
    };
    AddAtStreets(u"Intersection", [=, this](uint32_t number) -> std::optional<SFactPlace> {
        if (number == 0) return std::nullopt;
        const CMappedPathBrowser::Street& before = streets_->GetStreets()[number - 1];
        const CMappedPathBrowser::Street& after = streets_->GetStreets()[number];
        const bool isEnteringParts = after.IsPart() && !before.IsPart();
        const bool isJunction = isEnteringParts ? after.passesStart : before.passesEnd;
        if (!isJunction || countWays(isEnteringParts ? after : before, !isEnteringParts) < 2)
            return std::nullopt;
        SFactPlace place{{after.element, after.start}};
        if (before.IsPart()) place.before = before.number;
        if (before.IsPart() && after.IsPart()) place.after = after.number;
        return place;
    });
}

void CFactsAccessI::AddSides(std::u16string_view name) {
    using Side = CDirStopI::Side;
    std::function<bool(uint32_t)> holds;
    if (name == u"LeftIntersection")
        holds = [this](uint32_t street) { return street > 0 && sides_->GetRoads(street - 1).left > 0; };
    else if (name == u"RightIntersection")
        holds = [this](uint32_t street) { return street > 0 && sides_->GetRoads(street - 1).right > 0; };
    else if (name == u"LeftStreetSide")
        holds = [this](uint32_t street) { return sides_->GetSide(street) == Side::left; };
    else if (name == u"RightStreetSide")
        holds = [this](uint32_t street) { return sides_->GetSide(street) == Side::right; };
    else if (name == u"SideChanged")
        holds = [this](uint32_t street) {
            return street > 0 && sides_->GetSide(street) != sides_->GetSide(street - 1);
        };
    else
        return;

    AddAtStreets(name, [this, holds](uint32_t number) -> std::optional<SFactPlace> {
        if (!holds(number)) return std::nullopt;
        const CMappedPathBrowser::Street& street = streets_->GetStreets()[number];
        SFactPlace place{.position = {street.element, street.start},
                         .side = static_cast<uint32_t>(sides_->GetSide(number))};
        if (!street.IsPart()) return place;
        place.after = street.number;
        if (number > 0) place.before = streets_->GetStreets()[number - 1].number;
        return place;
    });
}

// Their places.

std::optional<uint32_t> CFactsAccessI::FindFact(std::u16string_view name) const {
    const auto fact = std::ranges::find(facts_, name, &Fact::name);
    if (fact == facts_.end()) return std::nullopt;
    return static_cast<uint32_t>(fact - facts_.begin());
}

void CFactsAccessI::Compute(const CPathI& path) {
    path_ = &path;
    if (streets_) streets_->SetPath(path);
    if (sides_) sides_->Compute(path, streets_->GetStreets());
    for (Fact& fact : facts_)
        fact.positions.Start(fact.isOfStreets ? static_cast<uint32_t>(streets_->GetStreets().size())
                                              : path.GetElementCount());
}

std::optional<SFactOccurrence> CFactsAccessI::GetOccurrence(uint32_t fact, uint32_t number) {
    const SFactPlace* place = facts_[fact].positions.Find(number);
    if (!place) return std::nullopt;
    return SFactOccurrence{fact, number, place->position};
}

std::optional<SFactOccurrence> CFactsAccessI::FindFirstOccurrence(uint32_t element, uint32_t fact) {
    return GetOccurrence(fact, facts_[fact].positions.FindFirst(element));
}

std::optional<SFactOccurrence> CFactsAccessI::NextOccurrence(const SFactOccurrence& occurrence) {
    return GetOccurrence(occurrence.fact, occurrence.number + 1);
}

std::optional<SFactOccurrence> CFactsAccessI::FindOccurrenceAt(SPathPosition place, uint32_t fact) {
    std::optional<SFactOccurrence> found = FindFirstOccurrence(place.element, fact);
    while (found && found->position.IsBefore(place))
        found = NextOccurrence(*found);
    return found && found->position.IsSame(place) ? found : std::nullopt;
}

std::optional<uint32_t> CFactsAccessI::GetFactData(const SFactOccurrence& occurrence, FactKey key) const {
    const SFactPlace& place = facts_[occurrence.fact].positions[occurrence.number];
    switch (key) {
        case FactKey::elementAfter: return place.after;
        case FactKey::elementBefore: return place.before;
        case FactKey::side: return place.side;
    }
    return std::nullopt;
}
