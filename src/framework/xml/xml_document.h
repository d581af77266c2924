#pragma once

#include <cstddef>
#include <memory_resource>
#include <optional>
#include <span>
#include <string_view>

struct XmlAttribute {
    std::u16string_view name;
    std::u16string_view value;
};

/// An element of an XML document. Names compare exactly, with their prefix: "net:Level".
struct XmlElement {
    std::u16string_view name;
    std::span<const XmlAttribute> attributes;
    /// The first text that stands directly in the element, up to the next element. CDATA is not text.
    std::optional<std::u16string_view> text = {};
    const XmlElement* firstChild = nullptr;  ///< the others follow it
    size_t childCount = 0;

    std::span<const XmlElement> Children() const { return {firstChild, childCount}; }
    /// The first child of this name, null without one.
    const XmlElement* FindChild(std::u16string_view childName) const;
    std::optional<std::u16string_view> FindAttribute(std::u16string_view attributeName) const;
};

/// An XML document, read whole. Its elements and their texts live as long as it does.
class XmlDocument {
public:
    /// Throws CFileException for a file that cannot be read, and kXJInvalidContent with the path for one that
    /// asks for too much. A malformed document is there as far as it could be understood, and developers
    /// are told where it breaks off. Nothing outside of the file is read: external entities are empty.
    explicit XmlDocument(std::u16string_view path);

    /// The outermost element, null when the file has none.
    const XmlElement* GetRoot() const { return root_; }

private:
    std::pmr::monotonic_buffer_resource memory_;
    const XmlElement* root_ = nullptr;
};
