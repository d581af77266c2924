#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "projections/routing_units.h"
#include "tables/descriptors/descriptor_reader.h"
#include "values/records/common_database.h"

/// What the values of a field are for.
enum class FieldUsage : uint32_t {
    cost = 0,
    hierarchy = 1,
    restriction = 2,
    descriptor = 3,
    restrictionMinAllowed = 4,
    restrictionMaxAllowed = 5,
    none = 6,
};
/// Whether streets are closed to what is beyond their value, and to nothing where they have none.
inline bool IsLimit(FieldUsage usage) {
    return usage == FieldUsage::restrictionMinAllowed || usage == FieldUsage::restrictionMaxAllowed;
}

/// A field that is computed for the elements of a level.
struct SFieldDefinition {
    std::u16string name;
    std::u16string formula;
    FormulaKind kind = FormulaKind::number;
    std::optional<RoutingUnit> unit{};
    FieldUsage usage = FieldUsage::none;
};

struct SLevelDefinition {
    std::u16string path;
    uint32_t order = 0;
    std::vector<SParameter> parameters{};
    std::vector<SFieldDefinition> fields{};
};

/// A table of values that depend on the time.
struct STimeDomain {
    enum class Element : uint32_t { edge = 0, junction = 1, turn = 2 };

    std::u16string attribute;  ///< the weight whose values it has
    Element element = Element::edge;
    std::u16string path;
};

/// The network of a dataset as its ".rs" file describes it:
///
///     net:Routing
///         net:Network version="1.0"
///             net:Sources         the street database of the lowest level
///             net:Tables          further tables that formulas may name; optional
///             net:Hierarchy       the levels, each with its parameters and fields
///             net:TimeDomains     optional
///             net:Junctions       fields of junctions; optional
struct CNetworkDataDescriptor {
    /// Throws kXJInvalidContent with the path and the element that is not as it should be, and
    /// kXJFileNotFound with the path of a file that is missing.
    explicit CNetworkDataDescriptor(const CDescriptorReader& reader);

    std::vector<STableDefinition> sources;
    std::vector<STableDefinition> tables;
    std::vector<SLevelDefinition> levels;  ///< from the lowest on
    std::vector<STimeDomain> timeDomains;
    std::vector<SFieldDefinition> junctionFields;
};
