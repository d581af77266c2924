#include "directions/settings/config.h"

#include <algorithm>

#include "directions/settings/document_form.h"
#include "directions/settings/style_sections.h"

namespace {

using Scope = CDirConfigDOMParserIm::Scope;

CDirConfigStyleI ReadStyle(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    const Scope scope(parser, u"Style");
    CDirConfigStyleI style;
    if (const auto word = element.FindAttribute(u"default"))
        style.isDefault = parser.Convert<YesNo>(*word) == YesNo::yes;
    style.name = parser.ReadRequiredAttribute(element, u"id");
    constexpr std::u16string_view kSections[] = {u"Facts",        u"Recognition", u"ConflictResolver",
                                                 u"Instructions", u"Tokens",      u"Formatting",
                                                 u"Network",      u"Landmarks"};
    const auto sections = parser.FindSections(element, kSections);
    const auto [facts, recognition, conflicts, instructions, tokens, formatting, network, landmarks] =
        sections;
    for (size_t i = 0; i < std::size(kSections); ++i) {
        const Scope section(parser, kSections[i]);
        if (!sections[i] && kSections[i] != u"Landmarks") parser.Fail(u"Required style section is absent.");
    }
    style.facts = ReadFacts(parser, *facts);
    style.recognition = ReadRecognition(parser, *recognition);
    style.conflictResolver = ReadConflictResolver(parser, *conflicts);
    style.instructions = ReadInstructions(parser, *instructions);
    style.tokens = ReadTokens(parser, *tokens);
    style.formatting = ReadFormatting(parser, *formatting);
    style.network = ReadNetwork(parser, *network);
    if (landmarks) style.landmarks = ReadLandmarks(parser, *landmarks);
    return style;
}

std::vector<CDirConfigStyleI> ReadStyles(CDirConfigDOMParserIm& parser, const XmlElement& settings) {
    const Scope scope(parser, u"Styles");
    std::vector<CDirConfigStyleI> styles;
    bool hasDefault = false;
    for (const XmlElement& child : settings.Children()) {
        if (child.name != u"Style") continue;
        if (!parser.Try([&] { styles.push_back(ReadStyle(parser, child)); })) continue;
        if (styles.back().isDefault && std::exchange(hasDefault, true))
            parser.Fail(u"Default style must be only one.");
    }
    if (styles.empty()) parser.Fail(u"No styles were found.");
    if (!hasDefault) parser.Fail(u"Default style is absent or not parsed.");
    return styles;
}

}  // namespace

const CDirConfigStyleI& CDirConfigI::GetDefaultStyle() const {
    return *std::ranges::find(styles, true, &CDirConfigStyleI::isDefault);
}

CDirConfigI ParseConfig(std::u16string_view settings, std::u16string_view defaultLanguage) {
    CDirConfigDOMParserIm parser;
    const XmlElement& root = parser.OpenDocument(settings);
    CheckForm(settings, root);
    const XmlElement& element = parser.GetRequiredChild(root, u"Settings");
    const Scope scope(parser, u"Settings");
    return {ReadStyles(parser, element), CDirLanguagesI(defaultLanguage)};
}
