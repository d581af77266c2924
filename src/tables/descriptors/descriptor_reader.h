#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/xml/xml_document.h"

/// A name with its value.
struct SParameter {
    std::u16string name;
    std::u16string value;
};

/// A table that a descriptor names.
struct STableDefinition {
    std::u16string id;
    std::u16string path;
};

/// The value of the first parameter of this name, whatever its letter case; null without one.
const std::u16string* FindParameter(const std::vector<SParameter>& parameters, std::u16string_view name);

/// Reads a descriptor of a dataset strictly: whatever is not as it should be throws kXJInvalidContent, whose
/// source names the file and the element.
class CDescriptorReader {
public:
    /// Throws as XmlDocument does.
    explicit CDescriptorReader(std::u16string_view path) : path_(path), document_(path) {}

    void Require(bool condition, std::u16string_view element) const;
    /// Tells developers of a fault in an element that does not keep the dataset from opening.
    void Report(std::u16string_view element, std::u16string_view complaint) const;
    /// The same for an attribute whose text is none of the words that fit.
    void ReportUnknown(const XmlElement& element, std::u16string_view attribute,
                       std::span<const std::u16string_view> fitting) const;

    /// The outermost element, which all descriptors have in common.
    const XmlElement& GetRouting() const;
    /// The part of the descriptor with this name, whose version must be at least 1.
    const XmlElement& FindPart(std::u16string_view name) const;
    void RequireVersion(const XmlElement& part) const;

    /// The text of an attribute, which must not be empty. Failures name `element`.
    std::u16string_view GetAttribute(const XmlElement& element, std::u16string_view name) const;

    // Lists, of which every child must be an item.

    /// Throws kXJFileNotFound for a table whose file is missing, unless `canDoWithout` holds for its id.
    void ReadTables(
        const XmlElement& list, std::vector<STableDefinition>& tables,
        const std::function<bool(std::u16string_view)>& canDoWithout = [](std::u16string_view) {
            return false;
        }) const;
    void ReadParameters(const XmlElement& list, std::vector<SParameter>& parameters) const;

    /// The file that a reference names, from the folder of the descriptor. Throws kXJFileNotFound when it is
    /// missing.
    std::u16string ResolvePath(std::u16string_view reference) const;

private:
    /// The file and the element, for messages.
    std::u16string Locate(std::u16string_view element) const;

    std::u16string path_;
    XmlDocument document_;
};
