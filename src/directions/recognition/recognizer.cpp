#include "directions/recognition/recognizer.h"

#include <algorithm>

#include "directions/settings/style_number.h"
#include "framework/object/error.h"

const std::u16string& SRecognizerSetup::GetText(RecognizerParam parameter) const {
    const auto text = settings.parameters.find(parameter);
    ThrowIfFalse(text != settings.parameters.end(), kXJNotSupported, settings.id, u"A parameter is absent");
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

CRule SRecognizerSetup::CompileRule() const {
    ThrowIfFalse(!settings.rule.empty(), kXJNotSupported, settings.id, u"The rule is absent");
    return rules.CompileRule(settings.rule, &facts, settings.id);
}

bool SRecognizerSetup::HasAttributes(std::initializer_list<std::u16string_view> attributes) const {
    return std::ranges::all_of(attributes, [this](std::u16string_view attribute) {
        return network.FindAttribute(attribute).has_value();
    });
}
