/*
 * Reads the styles of a settings file and joins them with the languages. ParseConfig opens the
 * file, ReadStyles visits the Style elements in it, and ReadStyle fills one style from its
 * sections, all with the same parser. A fault in a section is caught there and costs the whole
 * style, while a missing default style ends the reading of the file.
 */
#include "directions/settings/config.h"

#include <algorithm>

#include "directions/settings/style_sections.h"

namespace {

using Scope = CDirConfigDOMParserIm::Scope;

/// None for a style with a faulty section. The others are read even so, so that authors learn at once what is
/// wrong with each.
std::optional<CDirConfigStyleI> ReadStyle(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    const Scope scope(parser, u"Style");
    CDirConfigStyleI style;
    if (const auto word = parser.FindAttribute(element, u"default"))
        style.isDefault = parser.Convert<YesNo>(*word) == YesNo::yes;
    style.name = parser.ReadRequiredAttribute(element, u"id");
    constexpr std::u16string_view kSections[] = {u"Facts",        u"Recognition", u"ConflictResolver",
                                                 u"Instructions", u"Tokens",      u"Formatting",
                                                 u"Network",      u"Landmarks"};
    const auto sections = parser.FindSections(element, kSections);
    bool isWhole = true;
    size_t next = 0;
    // Each call takes the next name of kSections and the element found for it, so the calls below
    // must keep that order: the third one reads ConflictResolver. `&=` keeps an earlier failure
    // while later sections are still read.
    const auto read = [&](auto readSection, auto& content) {
        const std::u16string_view name = kSections[next];
        const XmlElement* section = sections[next++];
        isWhole &= parser.Try([&] {
            const Scope inSection(parser, name);
            if (!section) parser.Fail(u"Required style section is absent.");
            content = readSection(parser, *section);
        });
    };
    read(ReadFacts, style.facts);
    read(ReadRecognition, style.recognition);
    read(ReadConflictResolver, style.conflictResolver);
    read(ReadInstructions, style.instructions);
    read(ReadTokens, style.tokens);
    read(ReadFormatting, style.formatting);
    read(ReadNetwork, style.network);
    // Landmarks may be absent, as the section is read only if present. It has to stay last in
    // kSections, because back() and `next` both rely on that.
    if (sections.back()) read(ReadLandmarks, style.landmarks);
    return isWhole ? std::optional(std::move(style)) : std::nullopt;
}

std::vector<CDirConfigStyleI> ReadStyles(CDirConfigDOMParserIm& parser, const XmlElement& settings) {
    const Scope scope(parser, u"Styles");
    std::vector<CDirConfigStyleI> styles;
    bool hasDefault = false;
    const auto read = [&](const XmlElement& child) {
        std::optional<CDirConfigStyleI> style;
        parser.TryRead(child, [&] { style = ReadStyle(parser, child); });
        if (!style) return;
        // Sets the flag and returns its old value, so the first default passes and a second one
        // fails. Styles that were left out above do not count.
        if (style->isDefault && std::exchange(hasDefault, true))
            parser.Fail(u"Default style must be only one.");
        styles.push_back(std::move(*style));
    };
    parser.ReadChildren(settings, {{u"Style", read, u"id"}});
    if (styles.empty()) parser.Fail(u"No styles were found.");
    if (!hasDefault) parser.Fail(u"Default style is absent or not parsed.");
    return styles;
}

}  // namespace

// Relies on ReadStyles, which refuses a list without a default.
const CDirConfigStyleI& CDirConfigI::GetDefaultStyle() const {
    return *std::ranges::find(styles, true, &CDirConfigStyleI::isDefault);
}

CDirConfigI ParseConfig(std::u16string_view settings, std::u16string_view defaultLanguage) {
    CDirConfigDOMParserIm parser;
    const XmlElement& element = parser.GetRequiredChild(parser.OpenDocument(settings), u"Settings");
    const Scope scope(parser, u"Settings");
    return {ReadStyles(parser, element), CDirLanguagesI(defaultLanguage)};
}
