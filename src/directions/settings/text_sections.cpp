#include <algorithm>

#include "directions/settings/style_number.h"
#include "directions/settings/style_sections.h"
#include "framework/util/error_report.h"
#include "platform/number.h"

namespace {

using Scope = CDirConfigDOMParserIm::Scope;

void ReportUnknown(const CDirConfigDOMParserIm& parser, std::u16string_view kind, std::u16string_view word) {
    ReportError(parser.GetContext(),
                std::u16string(u"Nobody knows the ").append(kind).append(u" \"").append(word).append(u"\""));
}

struct Parameter {
    std::u16string name;
    std::u16string value;
};
Parameter ReadParam(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    const Scope scope(parser, u"Param");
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
    const auto id = element.FindAttribute(u"stringId");
    if (!id) parser.Fail(u"Parameter \"stringId\" is absent.");
    return {std::u16string(element.FindAttribute(u"key").value_or(u"")), std::u16string(*id)};
}

/// The one phrase of a sector or a case, which has no key.
std::u16string ReadSinglePhrase(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    std::u16string id;
    for (const XmlElement& child : element.Children()) {
        if (child.name != u"Resource") continue;
        if (!id.empty()) parser.Fail(u"Resource must be only one.");
        Phrase phrase = ReadResource(parser, child);
        if (!phrase.key.empty()) parser.Fail(u"Resource must have no key.");
        id = std::move(phrase.id);
    }
    if (id.empty()) parser.Fail(u"Resource is absent.");
    return id;
}

double ReadBound(CDirConfigDOMParserIm& parser, std::u16string_view text, std::u16string_view name) {
    if (text.empty()) parser.Fail(std::u16string(u"\"").append(name).append(u"\" value must be specified."));
    return ReadStyleNumber(text, parser.GetContext());
}
void CheckBounds(CDirConfigDOMParserIm& parser, double from, double to) {
    if (!(to > from)) parser.Fail(u"\"from\" value must be less than \"to\".");
}

std::optional<ManeuverType> ReadManeuver(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    const auto word = element.FindAttribute(u"maneuverType");
    return word ? std::optional(parser.Convert<ManeuverType>(*word)) : std::nullopt;
}

CDirConfigSectorI ReadSector(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    const Scope scope(parser, u"Sector");
    CDirConfigSectorI sector{.span = parser.ReadWordAttribute<SectorSpan>(element, u"spanType")};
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
    for (const XmlElement& child : element.Children()) {
        if (child.name != u"Sector") continue;
        CDirConfigSectorI sector = ReadSector(parser, child);
        if (sector.span == SectorSpan::none && token.FindSector(SectorSpan::none))
            parser.Fail(u"\"None\" sector must be only one.");
        if (sector.span == SectorSpan::other && token.FindSector(SectorSpan::other))
            parser.Fail(u"\"Any\" sector must be only one.");
        token.sectors.push_back(std::move(sector));
    }
}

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
    for (const XmlElement& child : element.Children()) {
        if (child.name != u"Case") continue;
        CDirConfigCaseI read;
        const bool isValid = parser.Try([&] {
            const Scope scope(parser, u"Case");
            read.value = ConvertCaseValue(parser, parser.ReadRequiredAttribute(child, u"value"), token.feed);
            read.maneuver = ReadManeuver(parser, child);
            read.phrase = ReadSinglePhrase(parser, child);
        });
        if (!isValid) continue;
        if (token.FindCase(read.value)) parser.Fail(u"Case must be only one for each value.");
        token.cases.push_back(std::move(read));
    }
}

/// A key is a number or a word for one.
template <class Key>
uint32_t ReadKey(CDirConfigDOMParserIm& parser, std::u16string_view text) {
    const int32_t number = platform::ParseInt32(text);
    return number != 0 ? static_cast<uint32_t>(number) : static_cast<uint32_t>(parser.Convert<Key>(text));
}

void ReadSystemToken(CDirConfigDOMParserIm& parser, const XmlElement& element, CDirConfigTokenI& token) {
    for (const XmlElement& child : element.Children()) {
        if (child.name == u"Resource") {
            Phrase phrase = ReadResource(parser, child);
            const uint32_t key = phrase.key.empty() ? 0 : ReadKey<TokenResourceKey>(parser, phrase.key);
            token.phrases.insert_or_assign(key, std::move(phrase.id));
        } else if (child.name == u"Param") {
            Parameter parameter = ReadParam(parser, child);
            token.parameters.insert_or_assign(ReadKey<TokenParam>(parser, parameter.name),
                                              std::move(parameter.value));
        }
    }
}

void ReadPositionToken(CDirConfigDOMParserIm& parser, const XmlElement& element, CDirConfigTokenI& token) {
    token.feed = TokenFeed::position;
    for (const XmlElement& child : element.Children()) {
        if (child.name != u"Param") parser.Fail(u"Token element is not supported. \n");
        Parameter parameter = ReadParam(parser, child);
        token.parameters.insert_or_assign(static_cast<uint32_t>(parser.Convert<TokenParam>(parameter.name)),
                                          std::move(parameter.value));
    }
}

CDirConfigTokenI ReadToken(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    CDirConfigTokenI token{.type = parser.ReadWordAttribute<TokenType>(element, u"type")};
    if (token.type == TokenType::sector || token.type == TokenType::select) {
        token.feed = parser.ReadWordAttribute<TokenFeed>(element, u"feedType");
        token.origin = element.FindAttribute(u"origin").value_or(u"");
    }
    switch (token.type) {
        case TokenType::sector: ReadSectors(parser, element, token); break;
        case TokenType::select: ReadCases(parser, element, token); break;
        case TokenType::system: ReadSystemToken(parser, element, token); break;
        case TokenType::position: ReadPositionToken(parser, element, token); break;
    }
    return token;
}

CDirConfigRangeI ReadRange(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    CDirConfigRangeI range;
    if (const auto from = element.FindAttribute(u"from")) range.from = ReadBound(parser, *from, u"from");
    if (const auto to = element.FindAttribute(u"to")) range.to = ReadBound(parser, *to, u"to");
    if (range.from && range.to) CheckBounds(parser, *range.from, *range.to);
    for (const XmlElement& child : element.Children()) {
        if (child.name != u"Param") continue;
        Parameter parameter = ReadParam(parser, child);
        range.parameters.insert_or_assign(parser.Convert<RangeParam>(parameter.name),
                                          std::move(parameter.value));
    }
    return range;
}

[[noreturn]] void FailUnit(CDirConfigDOMParserIm& parser, std::u16string_view unit) {
    ReportUnknown(parser, u"unit", unit);
    parser.Fail(u"Unsupported units found.");
}

void ReadUnitSwitches(CDirConfigDOMParserIm& parser, const XmlElement& section,
                      CDirConfigFormattingI& formatting) {
    const Scope scope(parser, u"UnitSwitches");
    for (const XmlElement& child : section.Children()) {
        if (child.name != u"UnitSwitch") continue;
        const Scope item(parser, u"UnitSwitch");
        const std::u16string word = parser.ReadRequiredAttribute(child, u"baseUnit");
        DistanceUnit unit{};
        TimeUnit unused{};
        const bool isDistance = ReadWord(word, unit);
        if (!isDistance && !ReadWord(word, unused)) FailUnit(parser, word);
        std::vector<CDirConfigRangeI> ranges;
        for (const XmlElement& range : child.Children())
            if (range.name == u"Range") ranges.push_back(ReadRange(parser, range));
        if (isDistance) formatting.unitSwitches.insert_or_assign(unit, std::move(ranges));
    }
}

template <class Unit>
CDirConfigUnitI<Unit> ReadUnit(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    CDirConfigUnitI<Unit> unit{.baseUnit = parser.ReadWordAttribute<Unit>(element, u"baseUnit")};
    unit.ratio = ReadStyleNumber(parser.ReadRequiredAttribute(element, u"ratio"), parser.GetContext());
    if (unit.ratio == 0.0) parser.Fail(u"Invalid ratio value found.");
    for (const XmlElement& child : element.Children()) {
        if (child.name != u"Resource") continue;
        Phrase phrase = ReadResource(parser, child);
        unit.phrases.insert_or_assign(parser.Convert<UnitForm>(phrase.key), std::move(phrase.id));
    }
    return unit;
}

void ReadUnits(CDirConfigDOMParserIm& parser, const XmlElement& section, CDirConfigFormattingI& formatting) {
    const Scope scope(parser, u"Units");
    for (const XmlElement& child : section.Children()) {
        if (child.name != u"Unit") continue;
        const Scope item(parser, u"Unit");
        const std::u16string id = parser.ReadRequiredAttribute(child, u"id");
        DistanceUnit distance{};
        TimeUnit time{};
        if (ReadWord(id, distance))
            formatting.distanceUnits.insert_or_assign(distance, ReadUnit<DistanceUnit>(parser, child));
        else if (ReadWord(id, time))
            formatting.timeUnits.insert_or_assign(time, ReadUnit<TimeUnit>(parser, child));
        else
            FailUnit(parser, id);
    }
}

/// A faulty group is left out, and so are phrases for what no group has.
void ReadGroups(CDirConfigDOMParserIm& parser, const XmlElement& section, CDirConfigFormattingI& formatting) {
    const Scope scope(parser, u"Groups");
    for (const XmlElement& child : section.Children()) {
        if (child.name != u"Group") continue;
        parser.Try([&] {
            const Scope item(parser, u"Group");
            const auto id = parser.ReadWordAttribute<ItemGroup>(child, u"id");
            std::map<ResourceKey, std::u16string> phrases;
            for (const XmlElement& resource : child.Children()) {
                if (resource.name != u"Resource") continue;
                Phrase phrase = ReadResource(parser, resource);
                ResourceKey key{};
                if (ReadWord(phrase.key, key))
                    phrases.insert_or_assign(key, std::move(phrase.id));
                else
                    ReportUnknown(parser, u"key", phrase.key);
            }
            formatting.groups.insert_or_assign(id, std::move(phrases));
        });
    }
}

std::optional<std::map<std::u16string, std::u16string>> ReadValueMap(CDirConfigDOMParserIm& parser,
                                                                     const XmlElement& attribute) {
    const XmlElement* element = attribute.FindChild(u"ValueMap");
    if (!element) return std::nullopt;
    const Scope scope(parser, u"ValueMap");
    const Scope pair(parser, u"Pair");
    std::map<std::u16string, std::u16string> values;
    for (const XmlElement& child : element->Children()) {
        if (child.name != u"Pair") continue;
        std::u16string value = parser.ReadRequiredAttribute(child, u"value");
        values.insert_or_assign(parser.ReadRequiredAttribute(child, u"key"), std::move(value));
    }
    return values;
}

std::optional<CDirConfigAttributeI::Origin> ReadOrigin(const XmlElement& attribute) {
    constexpr std::u16string_view kSource = u"source.";
    constexpr std::u16string_view kNetwork = u"network.";
    const std::u16string_view text = attribute.FindAttribute(u"origin").value_or(u"");
    const bool isSource = text.starts_with(kSource);
    if (!isSource && !text.starts_with(kNetwork)) return std::nullopt;
    return CDirConfigAttributeI::Origin{
        std::u16string(text.substr(isSource ? kSource.size() : kNetwork.size())), isSource};
}

std::vector<CDirConfigAttributeI> ReadAttributes(CDirConfigDOMParserIm& parser, const XmlElement& section) {
    const Scope scope(parser, u"Attributes");
    const Scope item(parser, u"Attribute");
    std::vector<CDirConfigAttributeI> attributes;
    for (const XmlElement& child : section.Children()) {
        if (child.name != u"Attribute") continue;
        CDirConfigAttributeI attribute{.name = parser.ReadRequiredAttribute(child, u"name")};
        attribute.values = ReadValueMap(parser, child);
        if (const auto value = child.FindAttribute(u"default")) attribute.defaultValue = *value;
        attribute.origin = ReadOrigin(child);
        attributes.push_back(std::move(attribute));
    }
    return attributes;
}

std::vector<CDirConfigPluginI> ReadPlugins(CDirConfigDOMParserIm& parser, const XmlElement& section) {
    const Scope scope(parser, u"Plugins");
    const Scope item(parser, u"Plugin");
    std::vector<CDirConfigPluginI> plugins;
    for (const XmlElement& child : section.Children()) {
        if (child.name != u"Plugin") continue;
        CDirConfigPluginI plugin{.id = parser.ReadRequiredAttribute(child, u"id")};
        if (const auto text = child.FindAttribute(u"sensitivity"))
            plugin.sensitivity = ReadStyleNumber(*text, parser.GetContext());
        plugins.push_back(std::move(plugin));
    }
    return plugins;
}

}  // namespace

std::map<std::u16string, CDirConfigTokenI, std::less<>> ReadTokens(CDirConfigDOMParserIm& parser,
                                                                   const XmlElement& section) {
    const Scope scope(parser, u"Tokens");
    std::map<std::u16string, CDirConfigTokenI, std::less<>> tokens;
    for (const XmlElement& child : section.Children()) {
        if (child.name != u"Token") continue;
        const Scope item(parser, u"Token");
        std::u16string id = parser.ReadRequiredAttribute(child, u"id");
        tokens.insert_or_assign(std::move(id), ReadToken(parser, child));
    }
    return tokens;
}

CDirConfigFormattingI ReadFormatting(CDirConfigDOMParserIm& parser, const XmlElement& section) {
    const Scope scope(parser, u"Formatting");
    const auto [switches, units, groups] =
        parser.FindSections(section, {u"UnitSwitches", u"Units", u"Groups"});
    if (!units) parser.Fail(u"Section \"Units\" is absent.");
    if (!groups) parser.Fail(u"Section \"Groups\" is absent.");
    CDirConfigFormattingI formatting;
    if (switches) ReadUnitSwitches(parser, *switches, formatting);
    ReadUnits(parser, *units, formatting);
    ReadGroups(parser, *groups, formatting);
    return formatting;
}

CDirConfigNetworkI ReadNetwork(CDirConfigDOMParserIm& parser, const XmlElement& section) {
    const Scope scope(parser, u"Network");
    const auto [attributes, plugins] = parser.FindSections(section, {u"Attributes", u"Plugins"});
    if (!attributes) parser.Fail(u"Section \"Attributes\" is absent.");
    CDirConfigNetworkI network{.attributes = ReadAttributes(parser, *attributes)};
    if (plugins) network.plugins = ReadPlugins(parser, *plugins);
    return network;
}
