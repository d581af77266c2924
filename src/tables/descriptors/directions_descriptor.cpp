/*
 * Reads from a descriptor what driving directions need: tables, filters of road groups, and
 * mappings and landmarks, both as defaults and by locale. The constructor does all the reading,
 * and the getters then just search what it has stored. It passes over the children twice, because
 * whether a table may be absent depends on the landmarks of all locales. ReadSet fills the
 * defaults and the locales alike. Pointers and references from the getters lead into the object
 * and must not outlive it.
 */
#include "tables/descriptors/directions_descriptor.h"

#include <algorithm>
#include <array>

#include "framework/object/error.h"
#include "framework/text/compare.h"

namespace {

// The road groups that filters select, and their names. All other roads are streets.
constexpr std::array kRoadClasses{RoadClass::ramp, RoadClass::ferry, RoadClass::highway,
                                  RoadClass::roundabout, RoadClass::majorRoad};
// Goes in step with kRoadClasses: "highway" at index 2 belongs to RoadClass::highway at index 2. A
// new group needs an entry at the same place in both; a name left out here would compile and leave
// an empty text at the end.
constexpr std::array<std::u16string_view, kRoadClasses.size()> kRoadGroups{u"ramp", u"ferry", u"highway",
                                                                           u"roundabout", u"majorroad"};

}  // namespace

const std::vector<SParameter>* GetLandmarkParameters(const std::vector<SLandmark>& landmarks,
                                                     std::u16string_view type) {
    // The first landmark of a type counts, and later ones of the same type are not seen. The
    // result points into `landmarks`.
    const auto found = std::ranges::find_if(
        landmarks, [&](const SLandmark& each) { return StrEqualNoCase(each.type, type); });
    return found == landmarks.end() ? nullptr : &found->parameters;
}

CDirDataDescriptor::CDirDataDescriptor(const CDescriptorReader& reader) {
    const XmlElement& directions = reader.FindPart(u"dd:DrivingDirections");
    // Tables are left for the second pass. Whatever is neither a list of groups nor of locales
    // goes to ReadSet, which also reports misspelt elements.
    for (const XmlElement& part : directions.Children()) {
        if (part.name == u"dd:RoadGroups")
            ReadRoadGroups(reader, part);
        else if (part.name == u"dd:Locales")
            ReadLocales(reader, part);
        else if (part.name != u"dd:Tables")
            ReadSet(reader, part, defaults_);
    }
    // CanDoWithout asks the landmarks of the defaults and of the locales, which are complete only
    // now. In a single pass, a dd:Tables that stands before dd:Landmarks would find none, and an
    // absent file for road splits would keep the dataset from opening.
    for (const XmlElement& part : directions.Children())
        if (part.name == u"dd:Tables")
            reader.ReadTables(part, tables_, [this](std::u16string_view id) { return CanDoWithout(id); });
    // A locale without any mapping does not count as nameless; one whose mapping has none of these
    // three parameters does.
    const auto isNameless = [](const SLocale& locale) {
        return locale.attributes && !FindParameter(*locale.attributes, u"name") &&
               !FindParameter(*locale.attributes, u"shield") &&
               !FindParameter(*locale.attributes, u"shield_num");
    };
    // One report is made however many locales are concerned, and the dataset opens all the same.
    if (isNameless(defaults_) || std::ranges::any_of(locales_, isNameless))
        reader.Report(u"dd:AttributesMapping",
                      u"Where this holds, streets have no names, as it lacks the parameter \"name\"");
}

/// Whether a table serves only landmarks or road splits, which directions can do without.
bool CDirDataDescriptor::CanDoWithout(std::u16string_view table) const {
    // Set by isNeeded as soon as a landmark names the table, whatever its type. It tells a table
    // that serves only dispensable landmarks from one that no landmark mentions.
    bool isNamed = false;
    const auto isNeeded = [&](const SLandmark& landmarks) {
        const std::u16string* id = FindParameter(landmarks.parameters, u"table");
        if (!id || !StrEqualNoCase(*id, table)) return false;
        isNamed = true;
        return std::ranges::none_of(
            std::initializer_list<const char16_t*>{u"roadsplits", u"guidancelandmarks", u"passagelandmarks"},
            [&](std::u16string_view type) { return StrEqualNoCase(landmarks.type, type); });
    };
    const auto needsIt = [&](const SLocale& locale) {
        return locale.landmarks && std::ranges::any_of(*locale.landmarks, isNeeded);
    };
    // The searches stop at the first landmark that needs the table. If neither finds one, they
    // have seen every landmark and isNamed is final. A table named just by "roadsplits" gives
    // true; named by another type as well, it gives false. One that no landmark names gives false
    // too, so its file must exist.
    if (needsIt(defaults_) || std::ranges::any_of(locales_, needsIt)) return false;
    return isNamed;
}

/// A set may come in several parts.
void CDirDataDescriptor::ReadSet(const CDescriptorReader& reader, const XmlElement& element,
                                 SLocale& locale) {
    // Makes the set on first use and returns the same one afterwards, so a second part adds to the
    // first instead of replacing it. Even an element without children makes the set present, which
    // isNameless tells from having none.
    const auto begin = [](auto& set) -> auto& {
        return set ? *set : set.emplace();
    };
    if (element.name == u"dd:AttributesMapping") {
        reader.ReadParameters(element, begin(locale.attributes));
    } else if (element.name == u"dd:JunctionAttributesMapping") {
        reader.ReadParameters(element, begin(locale.junctionAttributes));
    } else if (element.name == u"dd:Landmarks") {
        std::vector<SLandmark>& landmarks = begin(locale.landmarks);
        for (const XmlElement& child : element.Children()) {
            reader.Require(child.name == u"dd:Landmark", element.name);
            // The reference holds until the next landmark is added, which may move the others, so
            // this one is filled completely first.
            SLandmark& landmark = landmarks.emplace_back();
            landmark.type = reader.GetAttribute(child, u"type");
            reader.ReadParameters(child, landmark.parameters);
        }
    } else if (StrBeginsNoCase(element.name, u"dd:")) {  // others may add elements of their own
        reader.Report(element.name,
                      u"This element is misspelt or in the wrong place. Directions have dd:Tables, "
                      u"dd:RoadGroups, dd:Locales and, like each dd:Locale, dd:AttributesMapping, "
                      u"dd:JunctionAttributesMapping and dd:Landmarks");
    }
}

void CDirDataDescriptor::ReadRoadGroups(const CDescriptorReader& reader, const XmlElement& list) {
    constexpr std::u16string_view kGroupId = u"groupid";
    for (const XmlElement& group : list.Children()) {
        reader.Require(group.name == u"dd:RoadGroupDef", list.name);
        const std::u16string_view id = reader.GetAttribute(group, kGroupId);
        const std::u16string_view filter = reader.GetAttribute(group, u"filter");
        const auto found = std::ranges::find_if(
            kRoadGroups, [&](std::u16string_view name) { return StrEqualNoCase(id, name); });
        if (found != kRoadGroups.end()) {
            // The position among the names is the index of the class: "Ferry" matches the name at
            // 1, and kRoadClasses[1] is RoadClass::ferry.
            const RoadClass kind = kRoadClasses[static_cast<size_t>(found - kRoadGroups.begin())];
            // For a class that is already there, emplace changes nothing and returns false in
            // `second`; the earlier filter stays.
            if (!roadGroups_.emplace(kind, filter).second)
                reader.Report(group.name, std::u16string(u"Only the first filter of ")
                                              .append(id)
                                              .append(u" counts. Join them by OR"));
        } else if (!StrEqualNoCase(id, u"street")) {
            // The id "street" does not come here. It is accepted but its filter is not kept, since
            // streets are whatever the other groups leave over.
            reader.ReportUnknown(group, kGroupId, kRoadGroups);
        }
    }
}

void CDirDataDescriptor::ReadLocales(const CDescriptorReader& reader, const XmlElement& list) {
    for (const XmlElement& element : list.Children()) {
        reader.Require(element.name == u"dd:Locale", list.name);
        // Elements with the same language and country are not merged; each makes an entry of its
        // own, in the order of the document. The reference stays valid, as nothing else is added
        // to locales_ while this one is filled.
        SLocale& locale = locales_.emplace_back();
        locale.language = reader.GetAttribute(element, u"language");
        locale.country = reader.GetAttribute(element, u"country");
        for (const XmlElement& set : element.Children())
            ReadSet(reader, set, locale);
    }
}

const std::u16string* CDirDataDescriptor::GetTablePath(std::u16string_view id) const {
    const auto table = std::ranges::find_if(
        tables_, [&](const STableDefinition& each) { return StrEqualNoCase(each.id, id); });
    return table == tables_.end() ? nullptr : &table->path;
}

const std::u16string& CDirDataDescriptor::GetLandmarkTable(const std::vector<SParameter>& parameters) const {
    const std::u16string* id = FindParameter(parameters, u"table");
    const std::u16string* path = id ? GetTablePath(*id) : nullptr;
    // Fails alike for a landmark without the parameter "table" and for one whose table is not
    // listed. A path that is returned may still lead to no file, if CanDoWithout held for the
    // table.
    Require(path, kXJMissing, {}, u"dd:Tables lacks the table of a dd:Landmark");
    return *path;
}

const std::u16string* CDirDataDescriptor::GetRoadGroupFilter(RoadClass kind) const {
    const auto found = roadGroups_.find(kind);
    // Null means that the descriptor has no filter for this class.
    return found == roadGroups_.end() ? nullptr : &found->second;
}
