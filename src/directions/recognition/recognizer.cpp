/*
 * Turns the settings of one recognizer into the texts, numbers, facts and rule from which it is
 * built. A required value that is absent throws, while an unknown fact or a rule that fails to
 * compile is only reported and comes back empty, so that a factory can answer null.
 */
#include "directions/recognition/recognizer.h"

#include "directions/settings/style_number.h"
#include "framework/object/error.h"
#include "framework/util/error_report.h"

const std::u16string& SRecognizerSetup::GetText(RecognizerParam parameter) const {
    const auto text = settings.parameters.find(parameter);
    Require(text != settings.parameters.end(), kXJNotSupported, settings.id,
            std::u16string(u"The parameter ").append(GetWord(parameter)).append(u" is absent"));
    return text->second;
}

std::u16string_view SRecognizerSetup::FindText(RecognizerParam parameter) const {
    const auto text = settings.parameters.find(parameter);
    return text == settings.parameters.end() ? std::u16string_view() : text->second;
}

double SRecognizerSetup::GetNumber(RecognizerParam parameter, double otherwise) const {
    return settings.parameters.contains(parameter) ? ReadStyleNumber(GetText(parameter), settings.id)
                                                   : otherwise;
}

std::optional<uint32_t> SRecognizerSetup::FindFact(RecognizerParam parameter) const {
    // Without the parameter the name is empty, and a failed lookup then goes unreported, as
    // nothing was asked for.
    const std::u16string_view name = FindText(parameter);
    const std::optional<uint32_t> fact = facts.FindFact(name);
    if (!fact && !name.empty()) ReportError(settings.id, std::u16string(u"There is no fact ").append(name));
    return fact;
}

CRule SRecognizerSetup::CompileRule() const {
    Require(!settings.rule.empty(), kXJNotSupported, settings.id, u"The rule is absent");
    // Stays empty when the compilation fails, which callers must test before they evaluate it.
    CRule rule;
    TryOrTell(settings.id, [&] {
        rule = ::CompileRule(settings.rule, {.network = network, .facts = &facts, .owner = settings.id});
    });
    return rule;
}
