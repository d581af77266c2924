/*
 * Turns the XML description of a network into sources, tables, levels, time domains and junction
 * fields, all within the constructor. Sources, tables and levels are taken from the front of the
 * list of children, so their order matters, while time domains and junction fields are looked up
 * by name afterwards. What the network cannot do without goes through Require, which ends the
 * construction by throwing. Oddities, such as an unknown usage or a misspelt element, are only
 * reported, and reading goes on.
 */
#include "tables/descriptors/network_descriptor.h"

#include <algorithm>
#include <array>

#include "framework/text/compare.h"
#include "platform/number.h"

namespace {

/// The position of a keyword in its list, whatever its letter case.
template <class Value, size_t count>
std::optional<Value> FindKeyword(std::u16string_view text,
                                 const std::array<std::u16string_view, count>& names) {
    // The position becomes the value of the enumerator, so a list must keep the order of its enum.
    // "restriction" stands at 2 in kUsages and so gives FieldUsage::restriction, which is 2.
    for (uint32_t i = 0; i < count; ++i)
        if (StrEqualNoCase(text, names[i])) return static_cast<Value>(i);
    return std::nullopt;
}

constexpr std::array<std::u16string_view, 4> kKinds{u"Geometry", u"String", u"Float", u"Boolean"};
// FieldUsage::none has no keyword: its 6 lies just behind the last position, 5. A new usage needs
// its keyword at the position that equals its value.
constexpr std::array<std::u16string_view, 6> kUsages{
    u"Cost", u"Hierarchy", u"Restriction", u"Descriptor", u"RestrictionMinAllowed", u"RestrictionMaxAllowed"};
constexpr std::array<std::u16string_view, 3> kElements{u"edge", u"junction", u"turn"};

// The parts of a network. The first three stand in this order.
constexpr std::u16string_view kSources = u"net:Sources";
constexpr std::u16string_view kTables = u"net:Tables";
constexpr std::u16string_view kHierarchy = u"net:Hierarchy";
constexpr std::u16string_view kTimeDomains = u"net:TimeDomains";
constexpr std::u16string_view kJunctions = u"net:Junctions";

// An unknown type or unit ends the reading of the descriptor, but an unknown usage is only
// reported and leaves the field with FieldUsage::none.
SFieldDefinition ReadField(const CDescriptorReader& reader, const XmlElement& element) {
    const std::optional<FormulaKind> kind =
        FindKeyword<FormulaKind>(reader.GetAttribute(element, u"type"), kKinds);
    reader.Require(kind.has_value(), element.name);
    SFieldDefinition field{.name = std::u16string(reader.GetAttribute(element, u"name")),
                           .formula = std::u16string(reader.GetAttribute(element, u"value")),
                           .kind = *kind};
    // An empty attribute counts as a missing one, here and for the usage: the field then has no
    // unit, which is no error.
    if (const std::u16string_view unit = element.FindAttribute(u"units").value_or(u""); !unit.empty()) {
        field.unit = FindRoutingUnit(unit);
        reader.Require(field.unit.has_value(), element.name);
    }
    constexpr std::u16string_view kUsage = u"usagetype";
    if (const std::u16string_view usage = element.FindAttribute(kUsage).value_or(u""); !usage.empty()) {
        if (const std::optional<FieldUsage> known = FindKeyword<FieldUsage>(usage, kUsages))
            field.usage = *known;
        else
            reader.ReportUnknown(element, kUsage, kUsages);
    } else {
        // Without a usage, look for a filled attribute whose name merely begins like the right
        // one, such as "usage". Otherwise the field would lose its usage without a word.
        for (const auto& [name, text] : element.attributes)
            if (StrBeginsNoCase(name, u"usage") && !text.empty())
                reader.Report(element.name, u"Nobody reads the attribute " + std::u16string(name) +
                                                u", as its name should be usagetype");
    }
    return field;
}

/// Reads the list of fields with which an element begins.
std::vector<SFieldDefinition> ReadFields(const CDescriptorReader& reader, const XmlElement& attributes) {
    constexpr std::u16string_view kFields = u"tgx:Fields";
    const auto lists = attributes.Children();
    // The list must be the first child and hold at least one field. Whatever stands behind it is
    // ignored.
    reader.Require(!lists.empty() && lists[0].name == kFields && !lists[0].Children().empty(), kFields);
    std::vector<SFieldDefinition> fields;
    for (const XmlElement& field : lists[0].Children()) {
        reader.Require(field.name == u"tgx:FieldDef", kFields);
        SFieldDefinition read = ReadField(reader, field);
        const auto isSame = [&](const SFieldDefinition& other) {
            return StrEqualNoCase(other.name, read.name);
        };
        // The field is compared with those before it, so this must come before it is added, or it
        // would match itself. A repeated name is reported, yet the field stays in the list.
        if (std::ranges::any_of(fields, isSame))
            reader.Report(field.name,
                          u"Only the first \"" + read.name + u"\" counts. Join them by OR, or rename one");
        fields.push_back(std::move(read));
    }
    return fields;
}

SLevelDefinition ReadLevel(const CDescriptorReader& reader, const XmlElement& element) {
    SLevelDefinition level{.path = {},
                           .order = platform::ParseUInt32(reader.GetAttribute(element, u"order"))};
    level.path = reader.ResolvePath(reader.GetAttribute(element, u"href"));
    const auto parts = element.Children();
    // Children are taken by position: net:Params first, net:Attributes second. Swapped ones fail,
    // and further ones are ignored.
    reader.Require(!parts.empty() && parts[0].name == u"net:Params", u"net:Params");
    reader.ReadParameters(parts[0], level.parameters);
    reader.Require(parts.size() > 1 && parts[1].name == u"net:Attributes", u"net:Attributes");
    level.fields = ReadFields(reader, parts[1]);
    return level;
}

/// Levels may stand in any order, but none may be missing.
std::vector<SLevelDefinition> ReadLevels(const CDescriptorReader& reader, const XmlElement& hierarchy) {
    std::vector<SLevelDefinition> levels;
    for (const XmlElement& element : hierarchy.Children()) {
        reader.Require(element.name == u"net:Level", u"net:Level");
        levels.push_back(ReadLevel(reader, element));
    }
    reader.Require(!levels.empty(), hierarchy.name);
    // Sorting lets the check below compare each order with its position. Orders 3, 1, 2 become 1,
    // 2, 3 and pass; 1, 3 fails at the second level, and so does 1, 1. Afterwards levels[i] has
    // the order i + 1, with the lowest level in front.
    std::ranges::stable_sort(levels, {}, &SLevelDefinition::order);
    for (size_t i = 0; i < levels.size(); ++i)
        reader.Require(levels[i].order == i + 1, hierarchy.name);
    return levels;
}

std::vector<STimeDomain> ReadTimeDomains(const CDescriptorReader& reader, const XmlElement& list) {
    constexpr std::u16string_view kName = u"net:TimeDomain";
    // An empty list fails, whereas one that has only elements of other names passes and gives no
    // domains.
    reader.Require(!list.Children().empty(), {});
    std::vector<STimeDomain> domains;
    for (const XmlElement& element : list.Children()) {
        if (element.name != kName) {
            if (StrEqualNoCase(element.name, kName))
                reader.Report(element.name,
                              u"Nobody reads this element, as its name should be net:TimeDomain");
            continue;
        }
        const std::u16string_view attribute = reader.GetAttribute(element, u"attribute");
        const std::u16string_view kind = reader.GetAttribute(element, u"elementtype");
        // A filled href2 takes precedence. Only without one is href asked for, so an element with
        // href2 needs no href.
        std::u16string_view file = element.FindAttribute(u"href2").value_or(u"");
        if (file.empty()) file = reader.GetAttribute(element, u"href");
        const auto found = FindKeyword<STimeDomain::Element>(kind, kElements);
        reader.Require(found.has_value(), list.name);
        domains.push_back({std::u16string(attribute), *found, reader.ResolvePath(file)});
    }
    return domains;
}

/// Others may add elements of their own. But one of ours may be spelt otherwise, or stand where nobody looks.
void ReportUnread(const CDescriptorReader& reader, const XmlElement& network,
                  std::span<const XmlElement> behindLevels) {
    for (const XmlElement& element : behindLevels) {
        const bool isFound = element.name == kTimeDomains || element.name == kJunctions;
        // The address tells the element that the constructor reads from another of the same name:
        // a second net:Junctions is not the one found, and is reported below.
        if (isFound && &element == network.FindChild(element.name)) continue;
        // The test is whether a known name begins with that of the element, whatever the letter
        // case. So "net:Source" and "NET:TABLES" are reported, as is a net:Tables that stands
        // behind the levels, while a longer name such as "net:TablesExtra" passes as somebody
        // else's.
        for (const std::u16string_view part : {kSources, kTables, kHierarchy, kTimeDomains, kJunctions})
            if (StrBeginsNoCase(part, element.name))
                reader.Report(element.name,
                              u"This element is misspelt or in the wrong place. A network has net:Sources, "
                              u"net:Tables, net:Hierarchy, net:TimeDomains and net:Junctions, in this order");
    }
}

}  // namespace

CNetworkDataDescriptor::CNetworkDataDescriptor(const CDescriptorReader& reader) {
    constexpr std::u16string_view kNetwork = u"net:Network";
    const auto networks = reader.GetRouting().Children();
    reader.Require(!networks.empty() && networks[0].name == kNetwork, kNetwork);
    const XmlElement& network = networks[0];
    reader.RequireVersion(network);

    // What is left to read. Each part that has been read is cut off the front, so parts[0] is the
    // next one.
    std::span<const XmlElement> parts = network.Children();
    reader.Require(!parts.empty() && parts[0].name == kSources, kSources);
    reader.ReadTables(parts[0], sources);
    parts = parts.subspan(1);
    // The tables are optional, so the front is cut off only if it is them. Any other element in
    // this place fails the check for the hierarchy.
    if (!parts.empty() && parts[0].name == kTables) {
        reader.ReadTables(parts[0], tables);
        parts = parts.subspan(1);
    }
    reader.Require(!parts.empty() && parts[0].name == kHierarchy, kHierarchy);
    levels = ReadLevels(reader, parts[0]);
    ReportUnread(reader, network, parts.subspan(1));

    // These two may stand in either order behind the levels. When one is missing, its vector stays
    // empty.
    if (const XmlElement* domains = network.FindChild(kTimeDomains))
        timeDomains = ReadTimeDomains(reader, *domains);
    if (const XmlElement* junctions = network.FindChild(kJunctions)) {
        constexpr std::u16string_view kAttributes = u"net:Attributes";
        const auto attributes = junctions->Children();
        // A net:Junctions that is present must have fields: leaving it out is allowed, leaving it
        // empty is not.
        reader.Require(!attributes.empty() && attributes[0].name == kAttributes, kAttributes);
        junctionFields = ReadFields(reader, attributes[0]);
    }
}
