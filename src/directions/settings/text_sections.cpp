/*
 * Reads the sections of a style that concern texts and the network: tokens, formatting and
 * attributes with plugins. The public functions at the end find the subsections or children and
 * hand them to the helpers above, each of which opens a Scope or runs inside one, so that messages
 * carry the path. Faults have three outcomes: some are only reported, some cost a single case or
 * group through TryRead, and the others are thrown and end the section. Where a map is filled, a
 * later entry replaces an earlier one with the same key, and ReadChildren reports the repetition.
 */
#include <algorithm>

#include "directions/settings/style_number.h"
#include "directions/settings/style_sections.h"
#include "framework/util/error_report.h"
#include "platform/number.h"

namespace {

using Scope = CDirConfigDOMParserIm::Scope;

// Only reports, so the caller decides whether to go on, as ReadGroups does, or to fail, as
// FailUnit does.
void ReportUnknown(const CDirConfigDOMParserIm& parser, std::u16string_view kind, std::u16string_view word,
                   const std::u16string& known) {
    ReportError(parser.GetContext(), std::u16string(u"Nobody knows the ")
                                         .append(kind)
                                         .append(u" \"")
                                         .append(word)
                                         .append(u"\", only ")
                                         .append(known));
}

struct Parameter {
    std::u16string name;
    std::u16string value;
};
Parameter ReadParam(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    const Scope scope(parser, u"Param");
    // The name is read in a step of its own before the value, so an element that lacks both is
    // reported for its name.
    Parameter parameter{.name = parser.ReadRequiredAttribute(element, u"name"), .value = {}};
    parameter.value = parser.ReadRequiredAttribute(element, u"value");
    return parameter;
}

struct Phrase {
    std::u16string key;  ///< empty without one
    std::u16string id;
};
Phrase ReadResource(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    const Scope scope(parser, u"Resource");
    // The last argument changes the message, which then begins with "Parameter" instead of
    // "Attribute".
    std::u16string id = parser.ReadRequiredAttribute(element, u"stringId", u"Parameter");
    // A missing key and an empty one come out the same, and callers cannot tell them apart.
    return {std::u16string(parser.FindAttribute(element, u"key").value_or(u"")), std::move(id)};
}

/// The one phrase of a sector or a case, which has no key.
std::u16string ReadSinglePhrase(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    // Empty means that no phrase was found yet. An empty stringId therefore counts as none and
    // leads to the failure after the loop, so the result is never empty.
    std::u16string id;
    const auto read = [&](const XmlElement& child) {
        if (!id.empty()) parser.Fail(u"Resource must be only one.");
        Phrase phrase = ReadResource(parser, child);
        // A sector or a case has room for one phrase only, so a key would have nothing to select
        // and is refused.
        if (!phrase.key.empty()) parser.Fail(u"Resource must have no key.");
        id = std::move(phrase.id);
    };
    parser.ReadChildren(element, {{u"Resource", read}});
    if (id.empty()) parser.Fail(u"Resource is absent.");
    return id;
}

// An empty text throws, but one that is no number is only reported and reading goes on with the
// value that ReadStyleNumber gives.
double ReadBound(CDirConfigDOMParserIm& parser, std::u16string_view text, std::u16string_view name) {
    if (text.empty()) parser.Fail(std::u16string(u"\"").append(name).append(u"\" value must be specified."));
    return ReadStyleNumber(text, parser.GetContext());
}
void CheckBounds(CDirConfigDOMParserIm& parser, double from, double to) {
    // Written as a negation so that a bound that is not a number fails as well, since any
    // comparison with it is false. Equal bounds fail too: from 10 to 10 is refused just like from
    // 20 to 10. A range cannot wrap round, so one from 170 to -170 has to be split into two
    // sectors.
    if (!(to > from)) parser.Fail(u"\"from\" value must be less than \"to\".");
}

// The attribute may be absent, which gives no value, but a word that is no maneuver throws.
std::optional<ManeuverType> ReadManeuver(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    const auto word = parser.FindAttribute(element, u"maneuverType");
    return word ? std::optional(parser.Convert<ManeuverType>(*word)) : std::nullopt;
}

CDirConfigSectorI ReadSector(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    const Scope scope(parser, u"Sector");
    CDirConfigSectorI sector{.span = parser.ReadWordAttribute<SectorSpan>(element, u"spanType")};
    // Other spans keep both bounds at 0 and never ask for them, so a "from" or "to" written there
    // is reported as unread.
    if (sector.span == SectorSpan::range) {
        sector.from = ReadBound(parser, parser.ReadRequiredAttribute(element, u"from"), u"from");
        sector.to = ReadBound(parser, parser.ReadRequiredAttribute(element, u"to"), u"to");
        CheckBounds(parser, sector.from, sector.to);
    }
    sector.maneuver = ReadManeuver(parser, element);
    sector.phrase = ReadSinglePhrase(parser, element);
    return sector;
}

void ReadSectors(CDirConfigDOMParserIm& parser, const XmlElement& element, CDirConfigTokenI& token) {
    const auto read = [&](const XmlElement& child) {
        CDirConfigSectorI sector = ReadSector(parser, child);
        // Looks among the sectors read so far, so it has to run before the new one is added.
        // Ranges are not checked against each other; when they overlap, FindSector takes the
        // first.
        if (sector.span == SectorSpan::none && token.FindSector(SectorSpan::none))
            parser.Fail(u"\"None\" sector must be only one.");
        if (sector.span == SectorSpan::other && token.FindSector(SectorSpan::other))
            parser.Fail(u"\"Any\" sector must be only one.");
        // Only reported: the sector is kept all the same.
        if (sector.span != SectorSpan::range && token.feed == TokenFeed::azimuth)
            ReportError(parser.GetContext(), std::u16string(GetWord(sector.span)) + u" is for turns only");
        token.sectors.push_back(std::move(sector));
    };
    parser.ReadChildren(element, {{u"Sector", read}});
}

// The number means something only together with the feed, since each feed has its own enumeration.
// Feeds that are not listed have no words for cases and throw. In ReadCases this happens inside
// TryRead, so every case of such a token is reported and left out while the token itself survives.
int32_t ConvertCaseValue(CDirConfigDOMParserIm& parser, std::u16string_view word, TokenFeed feed) {
    switch (feed) {
        case TokenFeed::forkSide: return static_cast<int32_t>(parser.Convert<ForkSide>(word));
        case TokenFeed::landmarkPosition: return static_cast<int32_t>(parser.Convert<LandmarkPosition>(word));
        case TokenFeed::roadClass: return static_cast<int32_t>(parser.Convert<RoadClass>(word));
        case TokenFeed::doorTransition: return static_cast<int32_t>(parser.Convert<DoorTransition>(word));
        case TokenFeed::elevationCourse: return static_cast<int32_t>(parser.Convert<ElevationCourse>(word));
        default: parser.Fail(u"Unsupported case value.");
    }
}

/// A faulty case is left out.
void ReadCases(CDirConfigDOMParserIm& parser, const XmlElement& element, CDirConfigTokenI& token) {
    const auto read = [&](const XmlElement& child) {
        CDirConfigCaseI each;
        // Failures inside are reported and cost only this case. The scope lies within the step, so
        // it is already closed when the step has failed.
        const bool isValid = parser.TryRead(child, [&] {
            const Scope scope(parser, u"Case");
            each.value = ConvertCaseValue(parser, parser.ReadRequiredAttribute(child, u"value"), token.feed);
            each.maneuver = ReadManeuver(parser, child);
            each.phrase = ReadSinglePhrase(parser, child);
        });
        // A failed step may have filled only a part of the case, so it must not be stored.
        if (!isValid) return;
        // Stands outside TryRead, so a repeated value is not just left out: it throws through
        // ReadCases and ends the reading of the token.
        if (token.FindCase(each.value)) parser.Fail(u"Case must be only one for each value.");
        token.cases.push_back(std::move(each));
    };
    parser.ReadChildren(element, {{u"Case", read}});
}

/// A key is a number or a word for one.
template <class Key>
uint32_t ReadKey(CDirConfigDOMParserIm& parser, std::u16string_view text) {
    // A result of 0 is taken to mean that the text is a word. So "5" gives 5, while a word gives 0
    // here and is looked up among those of Key, where an unknown one throws.
    const int32_t number = platform::ParseInt32(text);
    return number != 0 ? static_cast<uint32_t>(number) : static_cast<uint32_t>(parser.Convert<Key>(text));
}

void ReadSystemToken(CDirConfigDOMParserIm& parser, const XmlElement& element, CDirConfigTokenI& token) {
    const auto readResource = [&](const XmlElement& child) {
        Phrase phrase = ReadResource(parser, child);
        // A resource without a key is filed under 0, without going through ReadKey.
        const uint32_t key = phrase.key.empty() ? 0 : ReadKey<TokenResourceKey>(parser, phrase.key);
        token.phrases.insert_or_assign(key, std::move(phrase.id));
    };
    const auto readParam = [&](const XmlElement& child) {
        Parameter parameter = ReadParam(parser, child);
        token.parameters.insert_or_assign(ReadKey<TokenParam>(parser, parameter.name),
                                          std::move(parameter.value));
    };
    parser.ReadChildren(element, {{u"Resource", readResource, u"key"}, {u"Param", readParam, u"name"}});
}

void ReadPositionToken(CDirConfigDOMParserIm& parser, const XmlElement& element, CDirConfigTokenI& token) {
    // Position tokens have no feedType attribute to read, so the feed is fixed here.
    token.feed = TokenFeed::position;
    // Runs before anything is read, because ReadChildren would merely report a foreign child, and
    // here it has to fail the token.
    for (const XmlElement& child : element.Children())
        if (child.name != u"Param") parser.Fail(u"Token element is not supported. \n");
    const auto read = [&](const XmlElement& child) {
        Parameter parameter = ReadParam(parser, child);
        // Takes words only, whereas the parameters of system tokens may also be named by number.
        token.parameters.insert_or_assign(static_cast<uint32_t>(parser.Convert<TokenParam>(parameter.name)),
                                          std::move(parameter.value));
    };
    parser.ReadChildren(element, {{u"Param", read, u"name"}});
}

CDirConfigTokenI ReadToken(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    CDirConfigTokenI token{.type = parser.ReadWordAttribute<TokenType>(element, u"type")};
    if (token.type == TokenType::sector || token.type == TokenType::select) {
        // Has to be known before the children are read: ReadCases picks the enumeration by it, and
        // ReadSectors checks the spans against it. The remaining types do not ask for it, so a
        // feedType on them is reported as unread.
        token.feed = parser.ReadWordAttribute<TokenFeed>(element, u"feedType");
        // The result is dropped on purpose. The call notes the attribute as asked for, which keeps
        // TellRest from reporting it.
        parser.FindAttribute(element, u"origin");  // older styles have one, which nobody uses
    }
    switch (token.type) {
        case TokenType::sector: ReadSectors(parser, element, token); break;
        case TokenType::select: ReadCases(parser, element, token); break;
        case TokenType::system: ReadSystemToken(parser, element, token); break;
        case TokenType::position: ReadPositionToken(parser, element, token); break;
    }
    return token;
}

// Either bound may be missing, which leaves that end open, and their order is checked only when
// both are there. A bound that is written but empty still fails in ReadBound.
CDirConfigRangeI ReadRange(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    CDirConfigRangeI range;
    if (const auto from = parser.FindAttribute(element, u"from"))
        range.from = ReadBound(parser, *from, u"from");
    if (const auto to = parser.FindAttribute(element, u"to")) range.to = ReadBound(parser, *to, u"to");
    if (range.from && range.to) CheckBounds(parser, *range.from, *range.to);
    const auto read = [&](const XmlElement& child) {
        Parameter parameter = ReadParam(parser, child);
        range.parameters.insert_or_assign(parser.Convert<RangeParam>(parameter.name),
                                          std::move(parameter.value));
    };
    parser.ReadChildren(element, {{u"Param", read, u"name"}});
    return range;
}

// Leaves two messages: a report that lists all the fitting units, and then the failure itself,
// which is short.
[[noreturn]] void FailUnit(CDirConfigDOMParserIm& parser, std::u16string_view unit) {
    ReportUnknown(parser, u"unit", unit, ListWords<DistanceUnit>() + u", " + ListWords<TimeUnit>());
    parser.Fail(u"Unsupported units found.");
}

void ReadUnitSwitches(CDirConfigDOMParserIm& parser, const XmlElement& section,
                      CDirConfigFormattingI& formatting) {
    const Scope scope(parser, u"UnitSwitches");
    const auto read = [&](const XmlElement& child) {
        const Scope item(parser, u"UnitSwitch");
        const std::u16string word = parser.ReadRequiredAttribute(child, u"baseUnit");
        DistanceUnit unit{};
        TimeUnit unused{};
        // Distance units are tried first. A word for a time unit is also accepted, but only to
        // tell it from an unknown one.
        const bool isDistance = ReadWord(word, unit);
        if (!isDistance && !ReadWord(word, unused)) FailUnit(parser, word);
        std::vector<CDirConfigRangeI> ranges;
        const auto readRange = [&](const XmlElement& range) { ranges.push_back(ReadRange(parser, range)); };
        // Ranges are read for time units too, so faults in them still come to light, although only
        // those of distance units are stored below.
        parser.ReadChildren(child, {{u"Range", readRange}});
        if (isDistance) formatting.unitSwitches.insert_or_assign(unit, std::move(ranges));
    };
    parser.ReadChildren(section, {{u"UnitSwitch", read, u"baseUnit"}});
}

// Unit is the enumeration that matched the id in ReadUnits. The base unit has to come from the
// same one, so a distance unit with a time unit as its base throws.
template <class Unit>
CDirConfigUnitI ReadUnit(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    parser.ReadWordAttribute<Unit>(element, u"baseUnit");  // must be a unit, but nobody uses it
    CDirConfigUnitI unit;
    unit.ratio = ReadStyleNumber(parser.ReadRequiredAttribute(element, u"ratio"), parser.GetContext());
    // This also stops a ratio that is no number: it is reported first, comes out as 0, and then
    // fails here.
    if (unit.ratio == 0.0) parser.Fail(u"Invalid ratio value found.");
    const auto read = [&](const XmlElement& child) {
        Phrase phrase = ReadResource(parser, child);
        // Each phrase needs a key that names a form of the unit; an unknown one throws, unlike in
        // ReadGroups.
        unit.phrases.insert_or_assign(parser.Convert<UnitForm>(phrase.key), std::move(phrase.id));
    };
    parser.ReadChildren(element, {{u"Resource", read, u"key"}});
    return unit;
}

void ReadUnits(CDirConfigDOMParserIm& parser, const XmlElement& section, CDirConfigFormattingI& formatting) {
    const Scope scope(parser, u"Units");
    const auto read = [&](const XmlElement& child) {
        const Scope item(parser, u"Unit");
        const std::u16string id = parser.ReadRequiredAttribute(child, u"id");
        DistanceUnit distance{};
        TimeUnit time{};
        // The id decides which map the unit goes to and which enumeration ReadUnit checks against.
        // Distance comes first, so it would win if a word fitted both.
        if (ReadWord(id, distance))
            formatting.distanceUnits.insert_or_assign(distance, ReadUnit<DistanceUnit>(parser, child));
        else if (ReadWord(id, time))
            formatting.timeUnits.insert_or_assign(time, ReadUnit<TimeUnit>(parser, child));
        else
            FailUnit(parser, id);
    };
    parser.ReadChildren(section, {{u"Unit", read, u"id"}});
}

/// A faulty group is left out, and so are phrases with unknown keys.
void ReadGroups(CDirConfigDOMParserIm& parser, const XmlElement& section, CDirConfigFormattingI& formatting) {
    const Scope scope(parser, u"Groups");
    const auto readGroup = [&](const XmlElement& group) {
        const Scope item(parser, u"Group");
        const auto id = parser.ReadWordAttribute<ItemGroup>(group, u"id");
        std::map<ResourceKey, std::u16string> phrases;
        const auto readResource = [&](const XmlElement& resource) {
            Phrase phrase = ReadResource(parser, resource);
            ResourceKey key{};
            // An unknown key costs only its phrase. A resource without a stringId, however, throws
            // in ReadResource and costs the whole group.
            if (ReadWord(phrase.key, key))
                phrases.insert_or_assign(key, std::move(phrase.id));
            else
                ReportUnknown(parser, u"key", phrase.key, ListWords<ResourceKey>());
        };
        parser.ReadChildren(group, {{u"Resource", readResource, u"key"}});
        // The last step of a group, so one that fails earlier leaves nothing behind in the
        // formatting.
        formatting.groups.insert_or_assign(id, std::move(phrases));
    };
    // Each group is tried by itself, so the groups after a faulty one are still read.
    const auto read = [&](const XmlElement& child) { parser.TryRead(child, [&] { readGroup(child); }); };
    parser.ReadChildren(section, {{u"Group", read, u"id"}});
}

std::map<std::u16string, std::u16string> ReadValueMap(CDirConfigDOMParserIm& parser,
                                                      const XmlElement& element) {
    const Scope scope(parser, u"ValueMap");
    std::map<std::u16string, std::u16string> values;
    const auto read = [&](const XmlElement& child) {
        const Scope pair(parser, u"Pair");
        // Read ahead of the key in a statement of its own, because the order in which the
        // arguments of a call are evaluated is not fixed. A pair that lacks both is thus reported
        // for its value.
        std::u16string value = parser.ReadRequiredAttribute(child, u"value");
        values.insert_or_assign(parser.ReadRequiredAttribute(child, u"key"), std::move(value));
    };
    parser.ReadChildren(element, {{u"Pair", read, u"key"}});
    return values;
}

std::vector<CDirConfigAttributeI> ReadAttributes(CDirConfigDOMParserIm& parser, const XmlElement& section) {
    const Scope scope(parser, u"Attributes");
    std::vector<CDirConfigAttributeI> attributes;
    const auto read = [&](const XmlElement& child) {
        const Scope item(parser, u"Attribute");
        CDirConfigAttributeI attribute{.name = parser.ReadRequiredAttribute(child, u"name")};
        // An empty default is kept as an empty text, which differs from having no default at all.
        if (const auto value = parser.FindAttribute(child, u"default")) attribute.defaultValue = *value;
        constexpr std::u16string_view kSource = u"source.";
        const auto origin = parser.FindAttribute(child, u"origin");
        // Takes what follows the prefix, so "source.DIRECTION" gives "DIRECTION". An origin of
        // another kind leaves the source without a value and is not reported.
        if (origin && origin->starts_with(kSource)) attribute.source = origin->substr(kSource.size());
        const auto readValues = [&](const XmlElement& values) {
            // Only the first ValueMap counts. A later one is not read, and since nobody asked for
            // its pairs, TellRest reports them as unread.
            if (!attribute.values) attribute.values = ReadValueMap(parser, values);
        };
        parser.ReadChildren(child, {{u"ValueMap", readValues}});
        attributes.push_back(std::move(attribute));
    };
    parser.ReadChildren(section, {{u"Attribute", read, u"name"}});
    return attributes;
}

std::vector<CDirConfigPluginI> ReadPlugins(CDirConfigDOMParserIm& parser, const XmlElement& section) {
    const Scope scope(parser, u"Plugins");
    std::vector<CDirConfigPluginI> plugins;
    const auto read = [&](const XmlElement& child) {
        const Scope item(parser, u"Plugin");
        CDirConfigPluginI plugin{.id = parser.ReadRequiredAttribute(child, u"id")};
        // Without the attribute the plugin keeps the sensitivity of 0.5 that the struct starts
        // with.
        if (const auto text = parser.FindAttribute(child, u"sensitivity"))
            plugin.sensitivity = ReadStyleNumber(*text, parser.GetContext());
        plugins.push_back(std::move(plugin));
    };
    // No key is given, so plugins with the same id are all kept and not reported.
    parser.ReadChildren(section, {{u"Plugin", read}});
    return plugins;
}

}  // namespace

std::map<std::u16string, CDirConfigTokenI, std::less<>> ReadTokens(CDirConfigDOMParserIm& parser,
                                                                   const XmlElement& section) {
    std::map<std::u16string, CDirConfigTokenI, std::less<>> tokens;
    const auto read = [&](const XmlElement& child) {
        const Scope item(parser, u"Token");
        // Read before the rest, so a token without an id fails for that and not for something
        // inside it.
        std::u16string id = parser.ReadRequiredAttribute(child, u"id");
        // The token is not read through TryRead, so a failure in it ends the whole section. Only
        // faulty cases are dropped one by one.
        tokens.insert_or_assign(std::move(id), ReadToken(parser, child));
    };
    parser.ReadChildren(section, {{u"Token", read, u"id"}});
    return tokens;
}

CDirConfigFormattingI ReadFormatting(CDirConfigDOMParserIm& parser, const XmlElement& section) {
    // The pointers come in the order of the names given here, whatever the order in the document,
    // and are null for missing sections. A section that occurs twice already throws inside
    // FindSections.
    const auto [switches, units, groups] =
        parser.FindSections(section, {u"UnitSwitches", u"Units", u"Groups"});
    if (!units) parser.Fail(u"Section \"Units\" is absent.");
    if (!groups) parser.Fail(u"Section \"Groups\" is absent.");
    CDirConfigFormattingI formatting;
    // Only the switches may be missing, which leaves their map empty. The three readers fill
    // separate maps of one object, so none depends on the results of another.
    if (switches) ReadUnitSwitches(parser, *switches, formatting);
    ReadUnits(parser, *units, formatting);
    ReadGroups(parser, *groups, formatting);
    return formatting;
}

CDirConfigNetworkI ReadNetwork(CDirConfigDOMParserIm& parser, const XmlElement& section) {
    const auto [attributes, plugins] = parser.FindSections(section, {u"Attributes", u"Plugins"});
    // Attributes are required, while plugins may be missing and then leave an empty list.
    if (!attributes) parser.Fail(u"Section \"Attributes\" is absent.");
    CDirConfigNetworkI network{.attributes = ReadAttributes(parser, *attributes)};
    if (plugins) network.plugins = ReadPlugins(parser, *plugins);
    return network;
}
