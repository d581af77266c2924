#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "directions/path/path.h"

/// The line of a street, or of a part of one, as it is driven.
using CDirShapeI = std::vector<SGeoPoint>;

enum class AttributeType : uint32_t { shape = 0, number = 1, integer = 2, text = 3 };

/// The attribute with one of the names of a street: NAME, ALT_NAME, ALT_NAME2 and so on.
std::u16string GetNameAttribute(size_t number);

/// Reported to developers when a style does not list an attribute that directions need.
inline constexpr std::u16string_view kLacksAttribute = u"The style lacks this attribute";

/// The values of an attribute, by the numbers of elements in the network. The elements of the path come
/// first. CNotSupportedException for a kind of value that the attribute does not have.
class CAttributeEvalI {
public:
    virtual ~CAttributeEvalI() = default;

    virtual double GetDouble(uint32_t element);
    virtual int32_t GetLong(uint32_t element);
    // The answers stay valid until Reset.
    virtual std::u16string_view GetString(uint32_t element);
    virtual const CDirShapeI* GetShape(uint32_t element);  ///< null without one
    virtual std::span<const double> GetDoubleArray(uint32_t element);
    virtual std::span<const std::u16string> GetStringArray(uint32_t element);

    /// Replaces the value of an element until the next Bind.
    virtual void SetDouble(uint32_t element, double value);

    /// Makes the elements of a path the first ones. The path must live until Reset.
    virtual void Bind(const CPathI&) {}
    virtual void Reset() {}
};

struct CNetworkAttributeI {
    std::u16string name;
    AttributeType type = AttributeType::number;
    std::shared_ptr<CAttributeEvalI> values;  ///< several attributes may share them
    bool isRestriction = false;               ///< with the value 1 where the route should not go
};

/// Attributes by their numbers. When there are several of one name, the first one is found.
class CNetworkAttributeColl {
public:
    void Add(std::u16string_view name, AttributeType type, std::shared_ptr<CAttributeEvalI> values,
             bool isRestriction = false) {
        attributes_.push_back({std::u16string(name), type, std::move(values), isRestriction});
    }
    uint32_t GetCount() const { return static_cast<uint32_t>(attributes_.size()); }
    const CNetworkAttributeI& operator[](uint32_t attribute) const { return attributes_[attribute]; }
    /// Ignores letter case.
    std::optional<uint32_t> Find(std::u16string_view name) const;
    /// Null without such an attribute.
    std::shared_ptr<CAttributeEvalI> FindValues(std::u16string_view name) const;
    /// BASE_NAME, BASE_ALT_NAME and so on: the names of a street without such as the "North" of "North Main".
    std::vector<uint32_t> FindBaseNames() const;
    /// Whether there are all attributes that a part of a style needs. Reports those that are missing.
    bool HaveAll(std::initializer_list<std::u16string_view> names, std::u16string_view owner) const;

    void Bind(const CPathI& path) const;
    void Reset() const;

private:
    std::vector<CNetworkAttributeI> attributes_;
};
