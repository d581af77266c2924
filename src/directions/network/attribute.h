#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "directions/path/path.h"

/// The line of a street, or of a part of one, as it is driven.
using CDirShapeI = std::vector<SGeoPoint>;

/// What a value of an attribute is.
enum class AttributeType : uint32_t { shape = 0, number = 1, integer = 2, text = 3 };

/// What developers are told of an attribute that directions cannot do without.
inline constexpr std::u16string_view kLacksAttribute = u"The style lacks this attribute";

/// Gives the values that an attribute has for elements of the network, by their numbers there. The elements
/// of the path come first. What a kind of attribute does not offer throws CNotSupportedException.
class CAttributeEvalI {
public:
    virtual ~CAttributeEvalI() = default;

    virtual double GetDouble(uint32_t element);
    virtual int32_t GetLong(uint32_t element);
    // What they answer stays valid until Reset.
    virtual std::u16string_view GetString(uint32_t element);
    virtual const CDirShapeI* GetShape(uint32_t element);  ///< null without one
    virtual std::span<const double> GetDoubleArray(uint32_t element);
    virtual std::span<const std::u16string> GetStringArray(uint32_t element);

    /// Replaces the value of an element until the next path comes.
    virtual void SetDouble(uint32_t element, double value);

    /// From now on the first elements are those of a path, which must outlive this or the next Reset.
    virtual void Bind(const CPathI&) {}
    virtual void Reset() {}
};

struct CNetworkAttributeI {
    std::u16string name;
    AttributeType type = AttributeType::number;
    std::shared_ptr<CAttributeEvalI> values;  ///< several attributes may share them
    bool isRestriction = false;               ///< 1 where the route should not go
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
    /// Whatever the letter case.
    std::optional<uint32_t> Find(std::u16string_view name) const;
    /// Empty without such an attribute.
    std::shared_ptr<CAttributeEvalI> FindValues(std::u16string_view name) const;

    void Bind(const CPathI& path) const;
    void Reset() const;

private:
    std::vector<CNetworkAttributeI> attributes_;
};
