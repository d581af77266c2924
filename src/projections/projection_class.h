#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "projections/catalogue.h"
#include "projections/distance.h"
#include "projections/transform_kernel.h"

// What the system knows of each kind of coordinate system that it can build: one row per class.

enum class ParamRange {
    longitude,
    latitude,
    positive,
    finite,
    zero,  ///< the parameter is there to be read only
};

bool IsInRange(ParamRange range, double value);

struct SParamSpec {
    ParamCode code;
    ParamRange range;
    double initial = 0.0;
};

/// The values of a class's parameters in the order of its specifications. False origins are in metres.
using ParamValues = std::vector<double>;

/// Answers the value of a parameter by its code, wherever the values come from.
using FindParamValue = std::function<std::optional<double>(ParamCode code)>;

/// The stored form of a map projection: a number that marks the layout, the values and the unit. Two older
/// layouts have neither false origin nor unit; one of them names a datum, the other is not marked at all and
/// begins with its first value.
struct SMapRecord {
    double marker;
    double datumMarker;
    std::span<const DatumCode> datums;  ///< by their numbers in the layout that names one
    std::span<const uint8_t> order;     ///< of the values
    size_t oldValues;                   ///< how many of them the older layouts have
};

struct CProjectionClass {
    std::u16string_view className;   ///< in front of a stored record
    std::u16string_view legacyName;  ///< in front of an older one
    ProjectionKind kind;
    ProjectionKind epsgKind;  ///< the same projection under its EPSG name
    uint32_t recordTag;

    std::span<const SParamSpec> parameters;
    TransformKernel (*makeKernel)(const ParamValues& values, const SUnitInfo& unit,
                                  const SSpheroidRow& spheroid);
    /// How a system measures in its own unit.
    CPrjDistance (*makeDistance)(const ParamValues& values, const SUnitInfo& unit,
                                 const SSpheroidRow& spheroid);

    // Only for map projections.

    /// None when a value is missing that the projection cannot do without. EPSG has parameters of its own.
    std::optional<ParamValues> (*readValues)(const FindParamValue& find, bool epsg) = nullptr;
    /// The values that suit a map of one area.
    ParamValues (*suitArea)(const SGeoExtent& area) = nullptr;
    SMapRecord record = {};

    ParamValues InitialValues() const;
    bool AreInRange(const ParamValues& values) const;
};

std::span<const CProjectionClass> GetProjectionClasses();
/// Null for a kind of which no system can be built.
const CProjectionClass* FindProjectionClass(uint32_t kind);
