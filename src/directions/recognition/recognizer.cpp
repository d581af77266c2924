#include "directions/recognition/recognizer.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/text/number_text.h"

const std::u16string& SRecognizerSetup::GetText(RecognizerParam parameter) const {
    const auto text = settings.parameters.find(parameter);
    if (text == settings.parameters.end()) ThrowNotSupportedException();
    return text->second;
}

std::u16string_view SRecognizerSetup::FindText(RecognizerParam parameter) const {
    const auto text = settings.parameters.find(parameter);
    return text == settings.parameters.end() ? std::u16string_view() : text->second;
}

double SRecognizerSetup::GetNumber(RecognizerParam parameter, double otherwise) const {
    return settings.parameters.contains(parameter) ? ParseDoubleDot(GetText(parameter)) : otherwise;
}

CRule SRecognizerSetup::CompileRule() const {
    if (settings.rule.empty()) ThrowNotSupportedException();
    return rules.CompileRule(settings.rule, &facts, settings.id);
}

bool SRecognizerSetup::HasAttributes(std::initializer_list<std::u16string_view> attributes) const {
    return std::ranges::all_of(attributes, [this](std::u16string_view attribute) {
        return network.FindAttribute(attribute).has_value();
    });
}
