#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

/// A unit as projection texts name it ("Foot_US") and as EPSG does ("US survey foot"); either name may be
/// missing.
struct SUnitRow {
    uint32_t code;
    std::u16string_view wktName;
    std::u16string_view epsgName;
    double factor;  ///< metres or radians
};

// Linear units have codes below those of the angular ones.
inline constexpr uint32_t kMetre = 0;
inline constexpr uint32_t kMile = 9;  ///< the US survey mile; every length inside this library is in miles
inline constexpr uint32_t kRadian = 32000;
inline constexpr uint32_t kDegree = 32001;

inline constexpr double kMetresPerMile = 1609.34721869444;
/// The rounder mile of stored weights, of flags and of what directions tell.
inline constexpr double kMetresPerRoundMile = 1609.33;
/// The unit's own size, rounded as projection texts write it.
inline constexpr double kRadiansPerDegreeUnit = 0.0174532925199433;

constexpr bool IsAngularUnit(uint32_t code) {
    return code >= kRadian;
}

/// Null for a code without a unit.
const SUnitRow* GetUnitRow(uint32_t code);

/// A unit with its size in metres or radians.
struct SUnitInfo {
    uint32_t code = kMetre;
    double factor = 1.0;

    SUnitInfo() = default;
    /// The metre for a code without a unit.
    explicit SUnitInfo(uint32_t unitCode);

    bool IsAngular() const { return IsAngularUnit(code); }

    /// By either name, in any letter case.
    static std::optional<SUnitInfo> FindByName(std::u16string_view name);
    /// The first angular or linear unit of the table with this factor, give or take 1e-11.
    static std::optional<SUnitInfo> FindByFactor(double factor, bool angular);
};

/// The unit of a dataset's coordinates.
struct SCSUnitInfo {
    enum Kind : uint32_t { angular = 0, linear = 1, unknown = 2 };

    Kind kind = unknown;
    double factor = 0.0;  ///< radians or metres

    friend bool operator==(const SCSUnitInfo&, const SCSUnitInfo&) = default;
};
