#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "directions/settings/vocabulary.h"
#include "framework/util/error_report.h"
#include "framework/xml/xml_document.h"
#include "platform/exceptions.h"

/// Reads the XML documents of the directions settings and says where something is wrong with them: every
/// failure is thrown with kXJInvalidContent, the path of elements as its source, and a message.
class CDirConfigDOMParserIm {
public:
    /// Opens a document and answers its element "Directions". kXJFileNotFound with the path when it cannot be
    /// read.
    const XmlElement& OpenDocument(std::u16string_view path);

    /// Being within an element, as long as the object lives.
    class Scope {
    public:
        Scope(CDirConfigDOMParserIm& parser, std::u16string_view element) : parser_(parser) {
            parser_.elements_.push_back(element);
        }
        ~Scope() { parser_.elements_.pop_back(); }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        CDirConfigDOMParserIm& parser_;
    };

    /// The document and the path of elements that is being read.
    std::u16string GetContext() const;
    [[noreturn]] void Fail(std::u16string message);
    [[noreturn]] void FailConvert(std::u16string_view word);

    std::u16string ReadRequiredAttribute(const XmlElement& element, std::u16string_view name);
    std::u16string ReadRequiredText(const XmlElement& element);
    const XmlElement& GetRequiredChild(const XmlElement& element, std::u16string_view name);
    /// The children of these names, of which there may be one each; null for those that there are not.
    template <size_t count>
    std::array<const XmlElement*, count> FindSections(const XmlElement& element,
                                                      const std::u16string_view (&names)[count]) {
        std::array<const XmlElement*, count> sections{};
        for (const XmlElement& child : element.Children())
            for (size_t i = 0; i < count; ++i)
                if (child.name == names[i] && std::exchange(sections[i], &child)) FailRepeated(names[i]);
        return sections;
    }

    template <class Value>
    Value Convert(std::u16string_view word) {
        Value value{};
        if (!ReadWord(word, value)) FailConvert(word);
        return value;
    }
    template <class Value>
    Value ReadWordAttribute(const XmlElement& element, std::u16string_view name) {
        return Convert<Value>(ReadRequiredAttribute(element, name));
    }

    /// Runs a step whose failure only loses what it reads; developers are told. Answers whether it succeeded.
    template <class Step>
    static bool Try(Step step) {
        try {
            step();
            return true;
        } catch (const CMemoryException&) {
            throw;
        } catch (const CException& caught) {
            ReportError(caught);
            return false;
        }
    }

private:
    [[noreturn]] void FailRepeated(std::u16string_view section);

    std::unique_ptr<XmlDocument> document_;
    std::u16string path_;
    std::vector<std::u16string_view> elements_;
};
