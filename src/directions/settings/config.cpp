#include "directions/settings/config.h"

#include <algorithm>

#include "directions/settings/style_sections.h"

namespace {

using Scope = CDirConfigDOMParserIm::Scope;

CDirConfigStyleI ReadStyle(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    const Scope scope(parser, u"Style");
    CDirConfigStyleI style;
    if (const auto word = parser.FindAttribute(element, u"default"))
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
    const auto read = [&](const XmlElement& child) {
        if (!parser.TryRead(child, [&] { styles.push_back(ReadStyle(parser, child)); })) return;
        if (styles.back().isDefault && std::exchange(hasDefault, true))
            parser.Fail(u"Default style must be only one.");
    };
    parser.ReadChildren(settings, {{u"Style", read, u"id"}});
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
    const XmlElement& element = parser.GetRequiredChild(parser.OpenDocument(settings), u"Settings");
    const Scope scope(parser, u"Settings");
    return {ReadStyles(parser, element), CDirLanguagesI(defaultLanguage)};
}
