/*
 * Walks through an XML tree and compares its elements with a table of what is read from them.
 * CheckForm starts a FormCheck, whose Check calls itself for the children it knows and passes
 * faults to Tell. Unknown names are reported, as are neighbours with the same key. The walk keeps
 * its position in place_, which each step down extends and then restores.
 */
#include "directions/settings/document_form.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>

#include "framework/util/error_report.h"

namespace {

/// What the readers look for in an element: names between blanks.
struct Form {
    std::u16string_view element;
    std::u16string_view attributes = {};
    std::u16string_view children = {};
    std::u16string_view key = {};  ///< the attribute that tells neighbours apart
};

// Check counts on finding a row, so a name added to a list of children needs a row of its own, and
// so does the root of a document. Without a key, neighbours may repeat, as several Rule elements
// do.
constexpr Form kForms[] = {
    {u"Directions", u"", u"Settings Language"},
    {u"Settings", u"", u"Style"},
    {u"Style", u"id default",
     u"Facts Recognition ConflictResolver Instructions Tokens Formatting Network Landmarks", u"id"},

    {u"Facts", u"", u"Fact"},
    {u"Fact", u"id", u"", u"id"},
    {u"Recognition", u"", u"Recognizer"},
    {u"Recognizer", u"id type", u"Param Rule"},
    {u"Param", u"name value", u"", u"name"},
    {u"Rule"},
    {u"ConflictResolver", u"", u"Conflict"},
    {u"Conflict", u"primary secondary action priority result origin distanceThreshold"},
    {u"Instructions", u"", u"Evaluator"},
    {u"Evaluator", u"recognizerId type", u"Instruction", u"recognizerId"},
    {u"Instruction", u"groupId type", u"Rule Resource"},
    {u"Resource", u"key stringId", u"", u"key"},

    {u"Tokens", u"", u"Token"},
    {u"Token", u"id type feedType origin", u"Sector Case Resource Param", u"id"},
    {u"Sector", u"spanType from to maneuverType", u"Resource"},
    {u"Case", u"value maneuverType", u"Resource"},
    {u"Formatting", u"", u"UnitSwitches Units Groups"},
    {u"UnitSwitches", u"", u"UnitSwitch"},
    {u"UnitSwitch", u"baseUnit", u"Range", u"baseUnit"},
    {u"Range", u"from to", u"Param"},
    {u"Units", u"", u"Unit"},
    {u"Unit", u"id baseUnit ratio", u"Resource", u"id"},
    {u"Groups", u"", u"Group"},
    {u"Group", u"id", u"Resource", u"id"},

    {u"Network", u"", u"Attributes Plugins"},
    {u"Attributes", u"", u"Attribute"},
    {u"Attribute", u"name default origin", u"ValueMap", u"name"},
    {u"ValueMap", u"", u"Pair"},
    {u"Pair", u"key value", u"", u"key"},
    {u"Plugins", u"", u"Plugin"},
    {u"Plugin", u"id sensitivity"},
    {u"Landmarks", u"", u"LandmarkRecognizer"},
    {u"LandmarkRecognizer", u"type", u"Param Resource"},

    {u"Language", u"id description", u"Strings"},
    {u"Strings", u"", u"String LookupMapping"},
    {u"String", u"id", u"", u"id"},
    {u"LookupMapping", u"id", u"Value DefaultValue", u"id"},
    {u"Value", u"key", u"", u"key"},
    {u"DefaultValue"},
};

// Compares whole names: in "id type", "type" is found behind the first blank, while "typ" is not
// found. An empty list contains nothing.
bool Contains(std::u16string_view names, std::u16string_view name) {
    while (!names.empty()) {
        const size_t end = std::min(names.find(u' '), names.size());
        if (names.substr(0, end) == name) return true;
        names.remove_prefix(std::min(end + 1, names.size()));
    }
    return false;
}

class FormCheck {
public:
    explicit FormCheck(std::u16string_view path) : place_(path) { place_.append(u" :"); }

    void Check(const XmlElement& element) {
        const Form& form = *std::ranges::find(kForms, element.name, &Form::element);
        for (const XmlAttribute& attribute : element.attributes) {
            const bool isForXml = attribute.name.starts_with(u"xmlns") ||
                                  attribute.name.find(u':') != std::u16string_view::npos;
            if (!isForXml && !Contains(form.attributes, attribute.name))
                Tell(u"Nobody reads the attribute ", attribute.name);
        }
        // Made anew for each parent, so only neighbours can clash. The element's name is part of
        // the entry: a String and a LookupMapping may share an id.
        std::set<std::pair<std::u16string_view, std::u16string_view>> known;
        for (const XmlElement& child : element.Children()) {
            if (!Contains(form.children, child.name)) {
                Tell(u"Nobody reads the element ", child.name);
                // The content of such an element is not entered, which spares messages about
                // everything within it.
                continue;
            }
            const std::u16string_view key = std::ranges::find(kForms, child.name, &Form::element)->key;
            // Neighbours that both lack the key share the empty value and so count as repeated.
            const std::u16string_view value = child.FindAttribute(key).value_or(u"");
            if (!key.empty() && !known.emplace(child.name, value).second)
                Tell(u"There is more than one " + std::u16string(child.name) + u" ", value);
            const size_t length = place_.size();
            place_.append(u"/").append(child.name);
            Check(child);
            // Cuts the child's name off again, or the next neighbour would be reported beneath
            // this one.
            place_.resize(length);
        }
    }

private:
    /// Each fault once for a place, though many elements may have it.
    void Tell(std::u16string message, std::u16string_view name) {
        message.append(u"\"").append(name).append(u"\"");
        // A place holds names but no positions, so the same misspelt attribute on ten Token
        // elements gives one message.
        if (told_.insert(place_ + message).second) ReportError(place_, message);
    }

    std::u16string place_;
    std::set<std::u16string> told_{};
};

}  // namespace

void CheckForm(std::u16string_view path, const XmlElement& root) {
    FormCheck(path).Check(root);
}
