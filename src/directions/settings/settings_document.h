#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "directions/settings/vocabulary.h"
#include "framework/util/error_report.h"
#include "framework/xml/xml_document.h"
#include "platform/exceptions.h"

/// Reads the XML documents of the directions settings and says where something is wrong with them: every
/// failure is thrown with kXJInvalidContent, the path of elements as its source, and a message.
///
/// It notes what its readers ask for, and reports elements and attributes for which none did, as they are
/// mostly misspelt.
class CDirConfigDOMParserIm {
public:
    /// Opens a document and answers its element "Directions". kXJFileNotFound with the path when it cannot be
    /// read.
    const XmlElement& OpenDocument(std::u16string_view path);

    /// Adds an element to the path in messages, as long as the object lives.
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
    /// For a word that is none of those that fit.
    [[noreturn]] void FailConvert(std::u16string_view word, std::u16string_view fitting);

    /// The name must outlive the parser.
    std::optional<std::u16string_view> FindAttribute(const XmlElement& element, std::u16string_view name) {
        asked_[&element].attributes.push_back(name);
        return element.FindAttribute(name);
    }
    /// `what` is what messages call it.
    std::u16string ReadRequiredAttribute(const XmlElement& element, std::u16string_view name,
                                         std::u16string_view what = u"Attribute");
    std::u16string ReadRequiredText(const XmlElement& element);
    const XmlElement& GetRequiredChild(const XmlElement& element, std::u16string_view name);

    struct ChildReader {
        std::u16string_view name;
        std::function<void(const XmlElement& child)> read;
        /// The attribute that tells such children apart. Two with the same value are reported.
        std::u16string_view key = {};
    };
    /// Reads the children of an element in their order, each by the reader of its name.
    void ReadChildren(const XmlElement& element, std::initializer_list<ChildReader> readers);
    /// Finds the children with these names, at most one of each. Null for those that are missing.
    template <size_t count>
    std::array<const XmlElement*, count> FindSections(const XmlElement& element,
                                                      const std::u16string_view (&names)[count]) {
        asked_[&element].children = true;
        std::array<const XmlElement*, count> sections{};
        for (const XmlElement& child : element.Children()) {
            const size_t i = static_cast<size_t>(std::ranges::find(names, child.name) - names);
            if (i == count)
                TellUnread(element, u"element", child.name);
            else if (std::exchange(sections[i], &child))
                FailRepeated(names[i]);
        }
        return sections;
    }

    template <class Value>
    Value Convert(std::u16string_view word) {
        Value value{};
        if (!ReadWord(word, value)) FailConvert(word, ListWords<Value>());
        return value;
    }
    template <class Value>
    Value ReadWordAttribute(const XmlElement& element, std::u16string_view name) {
        return Convert<Value>(ReadRequiredAttribute(element, name));
    }

    /// Runs a step that reads an element. A failure is reported, and only this element is lost. Answers
    /// whether the step succeeded.
    template <class Step>
    bool TryRead(const XmlElement& element, Step step) {
        const bool isRead = Try(step);
        asked_[&element].isFaulty = !isRead;
        return isRead;
    }
    /// The same for a whole document.
    template <class Step>
    static bool Try(Step step) {
        return TryOrTell({}, step);
    }

private:
    /// What readers have asked of an element.
    struct Asked {
        std::vector<std::u16string_view> attributes{};
        bool children = false;
        bool isFaulty = false;  ///< nobody has asked for the rest
    };

    [[noreturn]] void FailRepeated(std::u16string_view section);
    void TellUnread(const XmlElement& element, std::u16string_view kind, std::u16string_view name) const;
    void TellRest(const XmlElement& element);

    std::unique_ptr<XmlDocument> document_;
    std::u16string path_;
    std::vector<std::u16string_view> elements_;
    std::unordered_map<const XmlElement*, Asked> asked_{};
};
