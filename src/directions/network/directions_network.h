#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "directions/network/attribute.h"
#include "directions/path/path.h"
#include "directions/settings/settings.h"
#include "framework/object/error.h"
#include "projections/distance.h"

struct CDirLocaleI;
struct CLandmarkSourceI;

/// The street network as directions see it: numbered elements with attributes, and what meets at their ends.
/// The elements of the path come first, in its order; others get the next numbers when they are first met.
///
/// SetPath comes before all questions, and the path must live until Reset. kXJMissing for what the network
/// lacks.
class CDirectionsNetworkI {
public:
    virtual ~CDirectionsNetworkI() = default;

    /// Chooses the attributes that a style asks for. The settings must outlive them.
    virtual void SetConfiguration(const CDirConfigNetworkI& settings, const CDirLocaleI& locale) = 0;
    virtual void SetPath(const CPathI& path) = 0;
    /// Forgets the path and all that was read for it.
    virtual void Reset() = 0;

    virtual SDirNetElement GetElement(uint32_t element) const = 0;
    /// Whether an element has values. Attributes are those of streets, so a junction has none, unless the
    /// network names it. Nor has a number that no element got yet: in an empty path, not even the first one.
    virtual bool HasValues(uint32_t element) const = 0;

    struct SEnds {
        uint32_t from;  ///< a junction, as an element
        uint32_t to;
    };
    /// The junctions at the ends of an element's whole street, as it is driven.
    virtual SEnds GetEdgeJunctions(uint32_t element) = 0;

    struct SAdjacent {
        uint32_t street;
        uint32_t junction;  ///< at its other end
    };
    /// The other streets that meet an element's street: those that lead away from its end, or those that lead
    /// to its start. `onlyOpen` leaves out streets that are closed in this direction. The answer stays valid
    /// until Reset.
    virtual std::span<const SAdjacent> GetAdjacentElements(uint32_t element, bool atEnd, bool onlyOpen) = 0;

    // Both in miles.
    virtual const CPrjDistance& GetDistance() const = 0;     ///< on the ground, as angles need it
    virtual const CPrjDistance& GetLineMeasure() const = 0;  ///< only for places along one street

    /// Null on a network that knows no landmarks.
    virtual const std::vector<CLandmarkSourceI>* GetLandmarkSources() const { return nullptr; }

    virtual const CNetworkAttributeColl& GetAttributes() const = 0;
    std::optional<uint32_t> FindAttribute(std::u16string_view name) const {
        return GetAttributes().Find(name);
    }
    /// kXJNotSupported without such an attribute.
    uint32_t GetAttribute(std::u16string_view name) const {
        const std::optional<uint32_t> attribute = FindAttribute(name);
        Require(attribute.has_value(), kXJNotSupported, name, kLacksAttribute);
        return *attribute;
    }

    // These answer 0, an empty text and null for an element without values.
    double GetDouble(uint32_t element, uint32_t attribute) const {
        return HasValues(element) ? GetAttributes()[attribute].values->GetDouble(element) : 0.0;
    }
    int32_t GetLong(uint32_t element, uint32_t attribute) const {
        return HasValues(element) ? GetAttributes()[attribute].values->GetLong(element) : 0;
    }
    std::u16string_view GetString(uint32_t element, uint32_t attribute) const {
        return HasValues(element) ? GetAttributes()[attribute].values->GetString(element)
                                  : std::u16string_view();
    }
    const CDirShapeI* GetShape(uint32_t element, uint32_t attribute) const {
        return HasValues(element) ? GetAttributes()[attribute].values->GetShape(element) : nullptr;
    }
};
