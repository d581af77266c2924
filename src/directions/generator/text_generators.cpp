/*
 * Compiles the phrases of a style once and writes them later as lines of a text, with the context
 * at hand. One class looks up a single phrase by its key, the other writes its whole list in
 * order; both go through AddLine, which drops what comes out empty.
 */
#include "directions/generator/text_generators.h"

#include <algorithm>

#include "framework/text/utf16.h"
#include "framework/util/error_report.h"

void AddLine(const CLngTokenI& phrase, TextTag tag, const STextGenContext& context, CLngTextI& text) {
    std::u16string line = GenerateString(phrase, context, text.maneuver);
    if (!line.empty()) text.lines.push_back({std::move(line), tag});
}

CDirTextStringGeneratorI::CDirTextStringGeneratorI(const std::map<ResourceKey, std::u16string>& group,
                                                   std::span<const STextFormat> formats,
                                                   CLngTokenFactoryIm& phrases) {
    // A key that is listed twice keeps its last phrase and tag.
    for (const auto& [key, tag] : formats)
        if (CLngTokenPtr phrase = phrases.GetOptionalString(group, key))
            lines_.insert_or_assign(key, Line{std::move(phrase), tag});
}

void CDirTextStringGeneratorI::Add(ResourceKey key, const STextGenContext& context, CLngTextI& text) const {
    const auto line = lines_.find(key);
    if (line != lines_.end()) AddLine(*line->second.phrase, line->second.tag, context, text);
}

CDirTextGeneratorI::CDirTextGeneratorI(std::u16string_view text, CLngTokenFactoryIm& phrases) {
    constexpr size_t kLongestText = 1023;
    constexpr std::u16string_view kLineEnd = u"\\n";
    if (text.size() > kLongestText)
        ReportError({}, u"Nobody reads more than 1023 characters of the phrase for a summary");
    text = WholeChars(text, kLongestText);
    // The test is <= so that an empty text, or one that ends in a separator, still gives a last
    // empty line. The separator is two characters long: in A\nB the lines start at 0 and 3.
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find(kLineEnd, start), text.size());
        lines_.push_back(phrases.CompileText(text.substr(start, end - start)));
        start = end + kLineEnd.size();
    }
}

CLngTextI CDirTextGeneratorI::Generate(const STextGenContext& context) const {
    CLngTextI text;
    for (const CLngTokenPtr& line : lines_)
        AddLine(*line, TextTag::instruction, context, text);
    return text;
}
