/*
 * Opens a settings document, keeps the path of elements for messages, and compares what readers
 * ask for with what the document holds. FindAttribute, ReadChildren and FindSections note their
 * requests in asked_, by the address of the element. After a reader returns, ReadChildren calls
 * TellRest, which reports whatever was not asked for and drops the note. Problems of this kind are
 * only reported, whereas Fail throws and ends the step being read.
 */
#include "directions/settings/settings_document.h"

#include <set>

#include "framework/object/error.h"

const XmlElement& CDirConfigDOMParserIm::OpenDocument(std::u16string_view path) {
    // Set before loading, so that the failures below already name the new document.
    path_ = path;
    document_ = std::make_unique<XmlDocument>(path);
    const XmlElement* root = document_->GetRoot();
    if (!root) Fail(u"Document is not created.");
    if (root->name != u"Directions") Fail(u"Cannot find child element \"Directions\".");
    // The element belongs to document_, so the reference ends with the parser or with the next
    // OpenDocument.
    return *root;
}

std::u16string CDirConfigDOMParserIm::GetContext() const {
    // For the path "a.xml" with Facts and Fact open, this gives "a.xml :/Facts/Fact".
    std::u16string context = path_ + u" :";
    for (const std::u16string_view element : elements_)
        context.append(u"/").append(element);
    return context;
}

void CDirConfigDOMParserIm::Fail(std::u16string message) {
    ThrowXJException(kXJInvalidContent, GetContext(), message);
}

void CDirConfigDOMParserIm::FailConvert(std::u16string_view word, std::u16string_view fitting) {
    Fail(std::u16string(u"Cannot convert value: \"")
             .append(word)
             .append(u"\". These fit: ")
             .append(fitting)
             .append(u"."));
}

void CDirConfigDOMParserIm::FailRepeated(std::u16string_view section) {
    Fail(std::u16string(u"Section \"").append(section).append(u"\" must be only one."));
}

std::u16string CDirConfigDOMParserIm::ReadRequiredAttribute(const XmlElement& element,
                                                            std::u16string_view name,
                                                            std::u16string_view what) {
    // Asks through the parser's own FindAttribute, so the name is noted as asked. An attribute
    // that is present but empty passes.
    if (const std::optional<std::u16string_view> value = FindAttribute(element, name))
        return std::u16string(*value);
    std::u16string message(what);
    // With "id" asked of an element that only has name="x", the message reads: Attribute "id" is
    // absent. The element has name="x".
    message.append(u" \"").append(name).append(u"\" is absent.");
    // The others tell which element it is, and whether this one is misspelt.
    if (!element.attributes.empty()) message += u" The element has";
    for (const XmlAttribute& other : element.attributes)
        message.append(u" ").append(other.name).append(u"=\"").append(other.value).append(u"\"");
    Fail(std::move(message));
}

std::u16string CDirConfigDOMParserIm::ReadRequiredText(const XmlElement& element) {
    // Only missing text fails; text that is present but empty is returned as it is.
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

void CDirConfigDOMParserIm::ReadChildren(const XmlElement& element,
                                         std::initializer_list<ChildReader> readers) {
    // Tells TellRest that the children are dealt with here, otherwise it would report all of them
    // as unread.
    asked_[&element].children = true;
    // Pairs of child name and key value, so a Param and a Resource with the same value do not
    // clash.
    std::set<std::pair<std::u16string_view, std::u16string_view>> known;
    for (const XmlElement& child : element.Children()) {
        const ChildReader* reader = std::ranges::find(readers, child.name, &ChildReader::name);
        if (reader == readers.end()) {
            // An unknown child is only reported, and its siblings are still read.
            TellUnread(element, u"element", child.name);
            continue;
        }
        reader->read(child);
        // Has to follow the reader, because the notes on the child are complete only then. When
        // the reader throws, this is not reached, and the unread parts of the child are not
        // reported.
        TellRest(child);
        const std::u16string_view key = child.FindAttribute(reader->key).value_or(u"");
        // The reader has already run, so a repeated child has been stored by now and this only
        // reports it. Children that lack the key attribute count as having an empty one, so two of
        // them are reported too.
        if (!reader->key.empty() && !known.emplace(child.name, key).second)
            ReportError(GetContext(), std::u16string(u"There is more than one ")
                                          .append(child.name)
                                          .append(u" \"")
                                          .append(key)
                                          .append(u"\""));
    }
}

void CDirConfigDOMParserIm::TellUnread(const XmlElement& element, std::u16string_view kind,
                                       std::u16string_view name) const {
    // The id tells which element it is. One that lacks its end holds those that follow it.
    std::u16string place = GetContext();
    if (const auto id = element.FindAttribute(u"id")) place.append(u" \"").append(*id).append(u"\"");
    ReportError(place, std::u16string(u"Nobody reads the ").append(kind).append(u" \"").append(name) + u'"');
}

void CDirConfigDOMParserIm::TellRest(const XmlElement& element) {
    // An element for which nothing was noted gets an empty entry here, and so all its attributes
    // and children are reported.
    const Asked asked = std::move(asked_[&element]);
    asked_.erase(&element);
    // TryRead marks an element whose reader threw midway. What it had not come to would look
    // misspelt, so nothing is said. The note is already erased above.
    if (asked.isFaulty) return;
    // The reader's own scope has ended by now, so the element is put back into the path for these
    // messages.
    const Scope scope(*this, element.name);
    for (const XmlAttribute& attribute : element.attributes) {
        // Namespace declarations and prefixed names such as "xsi:type" belong to XML itself, and
        // no reader asks for them.
        const bool isForXml =
            attribute.name.starts_with(u"xmlns") || attribute.name.find(u':') != std::u16string_view::npos;
        if (!isForXml && std::ranges::find(asked.attributes, attribute.name) == asked.attributes.end())
            TellUnread(element, u"attribute", attribute.name);
    }
    // Whoever read the children has already reported the unknown ones.
    if (asked.children) return;
    for (const XmlElement& child : element.Children())
        TellUnread(element, u"element", child.name);
}
