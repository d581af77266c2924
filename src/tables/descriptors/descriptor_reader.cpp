/*
 * Checks the XML of a descriptor while its callers walk through it. Faults that must stop the
 * opening go through Require, which throws; lesser ones go through Report, which returns to the
 * caller. Both take their place from Locate. GetRouting and FindPart lead to a part of the
 * document, and the list readers append to vectors of the caller, so that several elements can
 * fill one list.
 */
#include "tables/descriptors/descriptor_reader.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"

// The pointer leads into `parameters` and holds only until that vector is changed or destroyed.
const std::u16string* FindParameter(const std::vector<SParameter>& parameters, std::u16string_view name) {
    const auto found = std::ranges::find_if(
        parameters, [&](const SParameter& parameter) { return StrEqualNoCase(parameter.name, name); });
    return found == parameters.end() ? nullptr : &found->value;
}

std::u16string CDescriptorReader::Locate(std::u16string_view element) const {
    // An empty name stands for the file as a whole; otherwise the place reads like "city.rs
    // <net:Sources>".
    return element.empty() ? path_ : path_ + u" <" + std::u16string(element) + u'>';
}

void CDescriptorReader::Require(bool condition, std::u16string_view element) const {
    if (!condition) ThrowXJException(kXJInvalidContent, Locate(element));
}

void CDescriptorReader::Report(std::u16string_view element, std::u16string_view complaint) const {
    ReportError(Locate(element), complaint);
}

// The attribute must be there with some text, since GetAttribute throws otherwise and nothing is
// reported.
void CDescriptorReader::ReportUnknown(const XmlElement& element, std::u16string_view attribute,
                                      std::span<const std::u16string_view> fitting) const {
    std::u16string complaint(u"Nobody reads ");
    complaint.append(attribute).append(u"=\"").append(GetAttribute(element, attribute)).append(u"\".");
    complaint += u" These fit:";
    // The first word is told by its text and gets a space, the others a comma, as in "These fit:
    // ramp, ferry".
    for (const std::u16string_view word : fitting)
        complaint.append(word == fitting.front() ? u" " : u", ").append(word);
    Report(element.name, complaint);
}

const XmlElement& CDescriptorReader::GetRouting() const {
    constexpr std::u16string_view kName = u"net:Routing";
    const XmlElement* root = document_.GetRoot();
    // A document without a root fails in the same way as one with another root.
    Require(root && root->name == kName, kName);
    return *root;
}

const XmlElement& CDescriptorReader::FindPart(std::u16string_view name) const {
    const XmlElement* part = GetRouting().FindChild(name);
    Require(part, name);
    RequireVersion(*part);
    return *part;
}

void CDescriptorReader::RequireVersion(const XmlElement& part) const {
    constexpr std::u16string_view kName = u"version";
    const std::u16string_view version = part.FindAttribute(kName).value_or(u"");
    // Versions 1 and 2.5 pass, 0.9 does not. The failure names the attribute, not the part that
    // has it.
    Require(ParseDoubleAnySeparator(version) >= 1.0, kName);
}

std::u16string_view CDescriptorReader::GetAttribute(const XmlElement& element,
                                                    std::u16string_view name) const {
    const std::u16string_view text = element.FindAttribute(name).value_or(u"");
    // An absent attribute and an empty one are the same fault.
    Require(!text.empty(), element.name);
    return text;
}

void CDescriptorReader::ReadTables(const XmlElement& list, std::vector<STableDefinition>& tables,
                                   const std::function<bool(std::u16string_view)>& canDoWithout) const {
    for (const XmlElement& table : list.Children()) {
        Require(table.name == u"tgx:TableDef", list.name);
        const std::u16string_view id = GetAttribute(table, u"id");
        const std::u16string_view file = GetAttribute(table, u"href");
        // The path of a table that is not essential is worked out without asking for the file, so
        // its absence shows only when somebody opens it. For the others, ResolvePath throws at
        // once.
        tables.push_back(
            {std::u16string(id), canDoWithout(id) ? ResolveReference(file, path_) : ResolvePath(file)});
    }
}

void CDescriptorReader::ReadParameters(const XmlElement& list, std::vector<SParameter>& parameters) const {
    for (const XmlElement& parameter : list.Children()) {
        Require(parameter.name == u"tgx:Param", list.name);
        const std::u16string_view name = GetAttribute(parameter, u"name");
        parameters.push_back({std::u16string(name), std::u16string(GetAttribute(parameter, u"value"))});
    }
}

std::u16string CDescriptorReader::ResolvePath(std::u16string_view reference) const {
    return ResolveExistingPath(reference, path_);
}
