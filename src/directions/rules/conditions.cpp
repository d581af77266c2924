/*
 * Turns the name and the argument words of a condition into a callable that is asked about one
 * place of a route at a time. CreateCondition looks the name up in kConditions and hands the words
 * to the creator of that entry, which reads them once, so that unreadable words throw while the
 * rule is built and not while it runs. The callables keep the parsed values but refer to the
 * network and the facts, which must outlive them. Conditions on values share Attribute, which also
 * guards against places outside the path.
 */
#include "directions/rules/conditions.h"

#include <algorithm>

#include "directions/geometry/route_angles.h"
#include "directions/geometry/turn_angle_calc.h"
#include "directions/network/road_group.h"
#include "directions/rules/cross_roads.h"
#include "directions/settings/style_number.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"

namespace {

using Context = SRuleEvalContext;
using Arguments = std::span<const std::u16string_view>;

// `pre` may be empty, and an element number equal to the count lies just past the path: with 5
// elements, 4 passes and 5 does not.
bool IsOnPath(const Context& context, const std::optional<SPathPosition>& place) {
    return place && place->element < context.path.GetElementCount();
}

// Values of attributes.

/// A value in a rule, as a number or as a text, whichever its attribute has.
struct Literal {
    double number = 0.0;
    std::u16string text{};
};

// Named values are tried before plain numbers. A word that begins with `kelu` has to be a road
// class, and an unknown one throws instead of being tried as anything else. Source types come
// next, then True and False as 1 and 0, and the rest is left to ReadStyleInteger.
double ReadInteger(std::u16string_view word, std::u16string_view owner) {
    if (word.starts_with(u"kelu")) {
        RoadClass roadClass;
        if (!ReadWord(word, roadClass)) ThrowNotSupportedException();
        return static_cast<double>(roadClass);
    }
    if (SourceType source{}; ReadWord(word, source)) return static_cast<double>(source);
    if (StrEqualNoCase(word, u"True")) return 1;
    return StrEqualNoCase(word, u"False") ? 0 : ReadStyleInteger(word, owner);
}

/// An attribute that a rule looks at. Places outside the path have no value: nothing is equal to it, and
/// nothing differs from it.
class Attribute {
public:
    // The number and the type of the attribute are looked up once, so that evaluation needs no
    // search by name. The members are initialized in the order of their declaration, and `type_`
    // needs the two before it.
    Attribute(const SRuleSources& sources, std::u16string_view name)
        : network_(sources.network),
          attribute_(network_.GetAttribute(name)),
          type_(network_.GetAttributes()[attribute_].type) {
        if (type_ == AttributeType::shape) ThrowNotSupportedException();
    }

    bool IsText() const { return type_ == AttributeType::text; }

    /// `owner` is whose rule it is, for the message when the value cannot be read.
    Literal ReadLiteral(std::u16string_view word, std::u16string_view owner) const {
        // The literal owns its text, because the callable that keeps it is used after the words of
        // the rule were read.
        if (IsText()) return {.text = StrEqualNoCase(word, u"eNull") ? u"" : std::u16string(word)};
        return {.number = type_ == AttributeType::integer ? ReadInteger(word, owner)
                                                          : ReadStyleNumber(word, owner)};
    }

    // The place must be on the path and the attribute must not be a text; callers check both.
    double GetNumber(SPathPosition place) const {
        return type_ == AttributeType::integer ? network_.GetLong(place.element, attribute_)
                                               : network_.GetDouble(place.element, attribute_);
    }

    bool IsEqual(const Context& context, const std::optional<SPathPosition>& place,
                 const Literal& literal) const {
        if (!IsOnPath(context, place)) return false;
        return IsText() ? StrEqualNoCase(GetText(*place), literal.text) : GetNumber(*place) == literal.number;
    }

    /// Whether the value changes on the way to the current place.
    bool Changes(const Context& context) const {
        // Both places are read below, so both must exist. Where `pre` is empty, nothing has
        // changed.
        if (!IsOnPath(context, context.pre) || !IsOnPath(context, context.cur)) return false;
        return IsText() ? !StrEqualNoCase(GetText(*context.pre), GetText(context.cur))
                        : GetNumber(*context.pre) != GetNumber(context.cur);
    }

private:
    std::u16string_view GetText(SPathPosition place) const {
        return network_.GetString(place.element, attribute_);
    }

    const CDirectionsNetworkI& network_;
    uint32_t attribute_;
    AttributeType type_;
};

/// Whether one of the context's places has the value; with `mustChange`, only that one.
template <auto place, bool mustChange = false>
CRule CheckValue(Arguments arguments, const SRuleSources& sources) {
    const Attribute attribute(sources, arguments[0]);
    // `place` points to a member of the context, so one body serves four conditions. On the way
    // from 3 to 5, changedTo 5 and changedFrom 3 hold; with 5 at both places the value matches,
    // but Changes refuses it.
    return [attribute, value = attribute.ReadLiteral(arguments[1], sources.owner)](const Context& context) {
        return attribute.IsEqual(context, context.*place, value) &&
               (!mustChange || attribute.Changes(context));
    };
}

CRule CheckSource(Arguments arguments, const SRuleSources& sources) {
    // Puts the fixed attribute in front, where CheckValue expects it. The array may be local,
    // since CheckValue is done with the words when it returns.
    const std::u16string_view ofSource[] = {u"SOURCE_TYPE", arguments[0]};
    return CheckValue<&Context::cur>(ofSource, sources);
}

CRule CheckRange(Arguments arguments, const SRuleSources& sources) {
    const Attribute attribute(sources, arguments[0]);
    if (attribute.IsText()) ThrowNotSupportedException();
    const double least = attribute.ReadLiteral(arguments[1], sources.owner).number;
    const double most = attribute.ReadLiteral(arguments[2], sources.owner).number;
    // Limits such as 20 and 10 leave no number between them, so the rule is empty. Equal limits
    // still match their one value.
    if (least > most) return {};
    return [attribute, least, most](const Context& context) {
        if (!IsOnPath(context, context.cur)) return false;
        const double value = attribute.GetNumber(context.cur);
        return least <= value && value <= most;
    };
}

/// A stop ends what was before it, so nothing changes there.
CRule Changed(Arguments arguments, const SRuleSources& sources) {
    return [attribute = Attribute(sources, arguments[0])](const Context& context) {
        const auto& elements = context.path.elements;
        // Changes has to come first: it makes sure that `pre` has a value and that both elements
        // exist, which the indexing of the legs relies on.
        return attribute.Changes(context) &&
               elements[context.pre->element].leg == elements[context.cur.element].leg;
    };
}

// Junctions.

/// Whether the turn to the current place is within the limits, both alone and together with the elements
/// around it. The bend of the last element itself does not count.
CRule CheckTurnAngle(Arguments arguments, const SRuleSources& sources) {
    const int32_t least = ReadStyleInteger(arguments[0], sources.owner);
    const int32_t most = ReadStyleInteger(arguments[1], sources.owner);
    if (least < 0 || least > most) return {};
    sources.network.GetAttribute(u"CURVE_ANGLE");  // throws without it
    // One sum is tested twice. With `pre` on element 3 and the current place at the start of
    // element 4 of 10, the turn at 4 is tested first; then 3 and 5 are added to it, and the result
    // must be within the same limits.
    return [angles = CTurnAngleCalc(sources.network), least, most](const Context& context) {
        const auto& [path, pre, cur, data] = context;
        const uint32_t count = path.GetElementCount();
        int32_t turned = 0;
        const auto add = [&](uint32_t element) {
            if (element < count) turned = angles.AccumulateTurn(turned, element);
        };
        const auto isWithin = [&](uint32_t last) {
            // The bend is cut to a whole number like the sum that it is taken from: a sum of 95
            // and a bend of 10.7 give 85 before normalizing.
            const double turn =
                NormalizeAngle(turned - (last < count ? std::trunc(angles.GetCurveAngle(last)) : 0.0));
            return least <= turn && turn <= most;
        };

        // Without `pre` the sum begins at element 0, and `count` keeps the loop on the path when
        // the current place lies past its end.
        const uint32_t end = std::min(cur.AsStart().element + 1, count);
        for (uint32_t element = pre ? pre->element + 1 : 0; element < end; ++element)
            add(element);
        if (!isWithin(cur.element)) return false;
        // The second test needs two more elements after the current one: of 10 elements, 7 is
        // tested again, while 8 is accepted on the first test alone.
        if (cur.element + 2 >= count) return true;
        if (pre) add(pre->element);
        add(cur.element + 1);
        return isWithin(cur.element + 1);
    };
}

/// Whether a road crosses the route here, other than the one that crossed it at the junction before.
CRule CheckIntersection(Arguments arguments, const SRuleSources& sources) {
    // kConditions demands no arguments for this condition, so an empty list gets here; without a
    // class no road could match.
    if (arguments.empty()) return {};
    std::vector<RoadClass> classes;
    for (const std::u16string_view word : arguments)
        if (!ReadWord(word, classes.emplace_back())) ThrowNotSupportedException();
    // Looked up even if the Intersection fact is used instead, so the condition throws on a
    // network without this attribute.
    const uint32_t valency = sources.network.GetAttribute(u"FROMVALENCY");
    const std::optional<uint32_t> intersection =
        sources.facts ? sources.facts->FindFact(u"Intersection") : std::nullopt;

    return [=, &network = sources.network, facts = sources.facts, groups = CRoadGroupHlp(sources.network),
            roads = CCrossRoads(sources.network, classes)](const Context& context) {
        // FindName needs an element before the one it is asked about, so there is no earlier
        // crossing to compare with when `pre` is on element 0.
        if (!IsOnPath(context, context.pre) || context.pre->element == 0) return false;
        const uint32_t before = context.pre->element;
        const uint32_t element = context.cur.AsStart().element;
        if (element >= context.path.GetElementCount()) return false;

        const RoadClass from = groups.GetGroup(before);
        const RoadClass to = groups.GetGroup(element);
        // Getting on or off a ramp does not count, while going from one ramp to another still may.
        if (from != to && (from == RoadClass::ramp || to == RoadClass::ramp)) return false;
        // The fact decides if the style has it. Otherwise the valency at the start of the element
        // does, where 2 is enough and 1 is not.
        const bool isJunction =
            intersection ? facts->HoldsAt(context.cur, *intersection) : network.GetLong(element, valency) > 1;
        if (!isJunction) return false;
        const std::u16string_view name = roads.FindName(element);
        return !name.empty() && roads.FindName(before) != name;
    };
}

// Facts and results.

CRule CheckFact(Arguments arguments, const SRuleSources& sources) {
    // The context is taken by value because `cur` is moved in the copy. The fact is asked right
    // after `pre`, not at the current place: with `pre` on 3 and the current place on 6 it is
    // tested at 4, and without `pre` at 0.
    return [holds = CreateFactReference(arguments[0], sources)](Context context) {
        context.cur = {context.pre ? context.pre->element + 1 : 0, 0.0};
        return holds(context);
    };
}

struct KeyValue {
    std::u16string_view name;
    uint32_t bits;
};
constexpr KeyValue kYesNo[] = {{u"True", 1}, {u"False", 0}};
// CheckKey uses these values as bit masks, so a stored number with several bits set can match more
// than one word.
constexpr KeyValue kStopInfo[] = {{u"Depart", static_cast<uint32_t>(StopInfo::depart)},
                                  {u"Arrive", static_cast<uint32_t>(StopInfo::arrive)},
                                  {u"Header", static_cast<uint32_t>(StopInfo::header)},
                                  {u"Footer", static_cast<uint32_t>(StopInfo::footer)}};
constexpr KeyValue kDepartment[] = {{u"Start", static_cast<uint32_t>(DepartKind::start)},
                                    {u"Continue", static_cast<uint32_t>(DepartKind::continuation)}};
// A key with empty `values` takes no second word: Find has nothing to match it with and throws.
constexpr struct {
    std::u16string_view name;
    DataKey key;
    std::span<const KeyValue> values{};
} kKeys[] = {{u"keyIsTurningArc", DataKey::isTurningArc, kYesNo},
             {u"keyIsElevation", DataKey::isElevation, kYesNo},
             {u"keyDoorAction", DataKey::doorAction},
             {u"keyStopInfo", DataKey::stopInfo, kStopInfo},
             {u"keyDepartment", DataKey::departKind, kDepartment},
             {u"keyLastRoad", DataKey::isLastRoad},
             {u"keyDestination", DataKey::destination}};

/// The entry of a table; letter case counts.
const auto& Find(const auto& table, std::u16string_view name) {
    // The result refers into the table, which must live as long as it is used; the tables here are
    // constants that last for the whole program.
    for (const auto& entry : table)
        if (entry.name == name) return entry;
    ThrowNotSupportedException();
}

CRule CheckKey(Arguments arguments, const SRuleSources& sources) {
    const auto& key = Find(kKeys, arguments[0]);
    const uint32_t bits = arguments.size() > 1 ? Find(key.values, arguments[1]).bits : 0;
    // With the key alone it is enough that the data has a value for it, even 0.
    const bool isAny = arguments.size() == 1;
    // A mask of 0 shares no bit with any number, so `keyIsElevation False` gives an empty rule and
    // does not match a stored 0.
    if (!sources.isOfInstruction || (bits == 0 && !isAny)) return {};
    return [key = key.key, bits, isAny](const Context& context) {
        const std::optional<uint32_t> value = context.data ? context.data->GetUInt32(key) : std::nullopt;
        return value && (isAny || (*value & bits) != 0);
    };
}

// The argument count is a minimum: checkKey takes an optional word after its key, and
// checkIntersection a list of road classes. A new entry here reaches both CreateCondition and
// GetConditionWords.
constexpr struct {
    std::u16string_view name;
    size_t argumentCount;  ///< that it needs
    CRule (*create)(Arguments arguments, const SRuleSources& sources);
} kConditions[] = {
    {u"checkValue", 2, CheckValue<&Context::cur>},
    {u"checkPreValue", 2, CheckValue<&Context::pre>},
    {u"checkRange", 3, CheckRange},
    {u"changed", 1, Changed},
    {u"changedTo", 2, CheckValue<&Context::cur, true>},
    {u"changedFrom", 2, CheckValue<&Context::pre, true>},
    {u"checkTurnAngle", 2, CheckTurnAngle},
    {u"checkIntersection", 0, CheckIntersection},
    {u"checkFact", 1, CheckFact},
    {u"checkSource", 1, CheckSource},
    {u"checkKey", 1, CheckKey},
};

}  // namespace

CRule CreateCondition(std::u16string_view name, Arguments arguments, const SRuleSources& sources) {
    const auto& condition = Find(kConditions, name);
    // The creators index their arguments without looking at the size, so a list that is too short
    // must be stopped here.
    if (arguments.size() < condition.argumentCount) ThrowNotSupportedException();
    return condition.create(arguments, sources);
}

// Words can repeat: True and False come twice, because two keys share kYesNo.
std::vector<std::u16string_view> GetConditionWords() {
    std::vector<std::u16string_view> words;
    for (const auto& condition : kConditions)
        words.push_back(condition.name);
    for (const auto& key : kKeys) {
        words.push_back(key.name);
        for (const KeyValue& value : key.values)
            words.push_back(value.name);
    }
    return words;
}

CRule CreateFactReference(std::u16string_view fact, const SRuleSources& sources) {
    const std::optional<uint32_t> number = sources.facts ? sources.facts->FindFact(fact) : std::nullopt;
    if (!number) ThrowNotSupportedException();
    // The facts are held by reference and must outlive the rule. The number stays valid because
    // facts are only appended.
    return [&facts = *sources.facts, number = *number](const Context& context) {
        return facts.HoldsAt(context.cur, number);
    };
}
