/*
 * Turns the rule sections of a style, from facts to landmarks, into vectors of plain structs. The
 * public functions at the end hand their section to ReadItems, which runs one item reader on each
 * child of the expected name and insists on at least one; ReadEvaluator uses it again for its
 * nested instructions. Item readers take attributes through the parser, which notes what was asked
 * and can later report the rest. A failure is thrown with the current path of elements, and
 * nothing here catches it, so one item that fails ends its whole section.
 */
#include "directions/settings/style_number.h"
#include "directions/settings/style_sections.h"
#include "framework/text/compare.h"

namespace {

using Scope = CDirConfigDOMParserIm::Scope;

/// Reads children of one name, of which there must be some.
template <class Read>
auto ReadItems(CDirConfigDOMParserIm& parser, const XmlElement& section, std::u16string_view name,
               std::u16string_view complaint, Read read, std::u16string_view key = {}) {
    // The element type is whatever the reader returns. The call inside decltype is never run, so
    // the section stands in there for a child only to satisfy the types.
    std::vector<decltype(read(parser, section))> items;
    const auto readItem = [&](const XmlElement& child) {
        // Puts the child's name into the path while its reader runs, so that a failure inside
        // names the item and not just the section. The destructor takes it out again, also when
        // the reader throws.
        const Scope scope(parser, name);
        items.push_back(read(parser, child));
    };
    parser.ReadChildren(section, {{name, readItem, key}});
    // Children with other names do not count: a section that holds only those has them reported
    // one by one and then fails here.
    if (items.empty()) parser.Fail(std::u16string(complaint));
    return items;
}

// The id is required but the text is not: a fact without text gets an empty rule instead of a
// failure.
CDirConfigFactI ReadFact(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    return {parser.ReadRequiredAttribute(element, u"id"), std::u16string(element.text.value_or(u""))};
}

CDirConfigRecognizerI ReadRecognizer(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    CDirConfigRecognizerI recognizer{.id = parser.ReadRequiredAttribute(element, u"id")};
    recognizer.type = parser.ReadWordAttribute<RecognizerType>(element, u"type");
    const auto readParam = [&](const XmlElement& child) {
        const std::u16string name = parser.ReadRequiredAttribute(child, u"name");
        std::u16string value = parser.ReadRequiredAttribute(child, u"value");
        // An unknown parameter name throws. For a repeated one the later value wins, and
        // ReadChildren reports the repetition, since "name" is given as the key below.
        recognizer.parameters.insert_or_assign(parser.Convert<RecognizerParam>(name), std::move(value));
    };
    const auto readRule = [&](const XmlElement& child) {
        // An empty rule stands for none so far, so a second Rule after one with text throws.
        if (!recognizer.rule.empty()) parser.Fail(u"Rule must be only one.");
        recognizer.rule = parser.ReadRequiredText(child);
    };
    parser.ReadChildren(element, {{u"Param", readParam, u"name"}, {u"Rule", readRule}});
    return recognizer;
}

CDirConfigConflictI ReadConflict(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    CDirConfigConflictI conflict{.primary = parser.ReadRequiredAttribute(element, u"primary"),
                                 .secondary = parser.ReadRequiredAttribute(element, u"secondary")};
    conflict.action = parser.ReadWordAttribute<ConflictAction>(element, u"action");
    // A priority that is not wholly a number is reported and reading goes on with what
    // ReadStyleInteger returns, while an absent priority throws.
    conflict.priority =
        ReadStyleInteger(parser.ReadRequiredAttribute(element, u"priority"), parser.GetContext());
    conflict.result = parser.FindAttribute(element, u"result").value_or(u"");
    conflict.origin = parser.FindAttribute(element, u"origin").value_or(u"");
    // Stays without a value when the attribute is absent, which keeps "no threshold" apart from a
    // threshold of 0.
    if (const auto threshold = parser.FindAttribute(element, u"distanceThreshold"))
        conflict.distanceThreshold = ReadStyleNumber(*threshold, parser.GetContext());
    return conflict;
}

CDirConfigInstructionI ReadInstruction(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    CDirConfigInstructionI instruction;
    // Without a groupId the instruction keeps the general group that the struct starts with. A
    // word that is no group throws.
    if (const auto group = parser.FindAttribute(element, u"groupId"))
        instruction.group = parser.Convert<InstructionGroup>(*group);
    instruction.type = parser.ReadWordAttribute<InstructionType>(element, u"type");
    const auto readRule = [&](const XmlElement& child) {
        if (instruction.rule) parser.Fail(u"Rule must be only one.");
        instruction.rule = parser.ReadRequiredText(child);
    };
    const auto readResource = [&](const XmlElement& child) {
        const auto word = parser.FindAttribute(child, u"key");
        // A resource without a key is the general phrase. The optional itself is kept, because the
        // next check concerns only keys that were written out.
        const ResourceKey key = word ? parser.Convert<ResourceKey>(*word) : ResourceKey::general;
        // Must come before the insertion, which would overwrite the earlier phrase. With two
        // resources of the same written key the second one throws here, before ReadChildren could
        // merely report it.
        if (word && instruction.phrases.contains(key))
            parser.Fail(u"Can not have more than one resource with the same 'key'.");
        instruction.phrases.insert_or_assign(key, parser.ReadRequiredAttribute(child, u"stringId"));
    };
    parser.ReadChildren(element, {{u"Rule", readRule}, {u"Resource", readResource, u"key"}});
    // Can be checked only after all children are read. The rule, in contrast, may be missing.
    if (instruction.phrases.empty()) parser.Fail(u"Must have at least one resource for instruction.");
    return instruction;
}

CDirConfigEvaluatorI ReadEvaluator(CDirConfigDOMParserIm& parser, const XmlElement& element) {
    CDirConfigEvaluatorI evaluator{.recognizerId = parser.ReadRequiredAttribute(element, u"recognizerId")};
    evaluator.type = parser.ReadWordAttribute<EvaluatorType>(element, u"type");
    // No key is passed, so instructions that look alike are all kept, in the order of the
    // document.
    evaluator.instructions = ReadItems(parser, element, u"Instruction",
                                       u"No evaluator's instructions were found.", ReadInstruction);
    return evaluator;
}

CDirConfigLandmarkRecognizerI ReadLandmarkRecognizer(CDirConfigDOMParserIm& parser,
                                                     const XmlElement& element) {
    CDirConfigLandmarkRecognizerI recognizer{
        .type = parser.ReadWordAttribute<LandmarkRecognizerType>(element, u"type")};
    const auto readParam = [&](const XmlElement& child) {
        const std::u16string name = parser.ReadRequiredAttribute(child, u"name");
        std::u16string value = parser.ReadRequiredAttribute(child, u"value");
        // This is the one parameter that a landmark recognizer takes, in any letter case. Another
        // name throws and the message lists the fitting one.
        if (!StrEqualNoCase(name, u"DistanceThreshold")) parser.FailConvert(name, u"DistanceThreshold");
        // Kept as text: unlike the threshold of a conflict, it is not parsed here, so a malformed
        // number goes unreported at this point.
        recognizer.distanceThreshold = std::move(value);
    };
    const auto readResource = [&](const XmlElement& child) {
        if (!recognizer.phrase.empty()) parser.Fail(u"Landmarks stringId must be only one.");
        recognizer.phrase = parser.ReadRequiredAttribute(child, u"stringId");
    };
    parser.ReadChildren(element, {{u"Param", readParam, u"name"}, {u"Resource", readResource}});
    return recognizer;
}

}  // namespace

// Two facts with the same id are both kept in the vector; the key only makes ReadChildren report
// them.
std::vector<CDirConfigFactI> ReadFacts(CDirConfigDOMParserIm& parser, const XmlElement& section) {
    return ReadItems(parser, section, u"Fact", u"No facts were found.", ReadFact, u"id");
}

std::vector<CDirConfigRecognizerI> ReadRecognition(CDirConfigDOMParserIm& parser, const XmlElement& section) {
    return ReadItems(parser, section, u"Recognizer", u"No recognizers were found.", ReadRecognizer, u"id");
}

// Conflicts have no single attribute that identifies them, so none is given as key and repeated
// pairs are not reported.
std::vector<CDirConfigConflictI> ReadConflictResolver(CDirConfigDOMParserIm& parser,
                                                      const XmlElement& section) {
    return ReadItems(parser, section, u"Conflict", u"No conflict resolvers were found.", ReadConflict);
}

std::vector<CDirConfigEvaluatorI> ReadInstructions(CDirConfigDOMParserIm& parser, const XmlElement& section) {
    return ReadItems(parser, section, u"Evaluator", u"No evaluators were found.", ReadEvaluator,
                     u"recognizerId");
}

std::vector<CDirConfigLandmarkRecognizerI> ReadLandmarks(CDirConfigDOMParserIm& parser,
                                                         const XmlElement& section) {
    return ReadItems(parser, section, u"LandmarkRecognizer", u"No landmarks were found.",
                     ReadLandmarkRecognizer);
}
