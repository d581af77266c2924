#include "directions/settings/settings_document.h"

#include "framework/object/error.h"

const XmlElement& CDirConfigDOMParserIm::OpenDocument(std::u16string_view path) {
    path_ = path;
    document_ = std::make_unique<XmlDocument>(path);
    const XmlElement* root = document_->GetRoot();
    if (!root) Fail(u"Document is not created.");
    if (root->name != u"Directions") Fail(u"Cannot find child element \"Directions\".");
    return *root;
}

std::u16string CDirConfigDOMParserIm::GetContext() const {
    std::u16string context = path_ + u" :";
    for (const std::u16string_view element : elements_)
        context.append(u"/").append(element);
    return context;
}

void CDirConfigDOMParserIm::Fail(std::u16string message) {
    ThrowXJException(kXJInvalidContent, GetContext(), message);
}

void CDirConfigDOMParserIm::FailConvert(std::u16string_view word) {
    Fail(std::u16string(u"Cannot convert value: \"").append(word).append(u"\"."));
}

void CDirConfigDOMParserIm::FailRepeated(std::u16string_view section) {
    Fail(std::u16string(u"Section \"").append(section).append(u"\" must be only one."));
}

std::u16string CDirConfigDOMParserIm::ReadRequiredAttribute(const XmlElement& element,
                                                            std::u16string_view name) {
    const std::optional<std::u16string_view> value = element.FindAttribute(name);
    if (!value) Fail(std::u16string(u"Attribute \"").append(name).append(u"\" is absent."));
    return std::u16string(*value);
}

std::u16string CDirConfigDOMParserIm::ReadRequiredText(const XmlElement& element) {
    if (!element.text)
        Fail(std::u16string(u"Cannot find text of \"").append(element.name).append(u"\" element child."));
    return std::u16string(*element.text);
}

const XmlElement& CDirConfigDOMParserIm::GetRequiredChild(const XmlElement& element,
                                                          std::u16string_view name) {
    const XmlElement* child = element.FindChild(name);
    if (!child) Fail(std::u16string(u"Cannot find child element \"").append(name).append(u"\"."));
    return *child;
}
