#pragma once

#include <cstdint>
#include <string_view>

// The datums, spheroids, projection kinds and projection parameters that the system knows. Everything else
// refers to them by code or by row; the rows live for ever.

/// The names of a row: in projection texts ("D_WGS_1984") and, for some, in EPSG's wording.
struct SPrjAttr {
    uint32_t code;
    std::u16string_view wktName;
    std::u16string_view epsgName = {};
};

struct SSpheroidRow : SPrjAttr {
    double semiMajorAxis;  ///< metres
    double flattening;
};

/// Coordinates pass unchanged between the datums of one family; between the families a shift would be needed,
/// and there is none.
enum class DatumFamily { nad27, nad83 };

struct SDatumRow : SPrjAttr {
    uint32_t spheroidCode;
    DatumFamily family;

    const SSpheroidRow& GetSpheroid() const;
};

inline constexpr uint32_t kWgs1984 = 3;  ///< a spheroid

enum DatumCode : uint32_t {
    kDatumNad83 = 1,
    kDatumWgs84 = 2,
    kDatumNad83Qolva = 3,
    kDatumNad27Nx3 = 5,
    kDatumNad83Nx3 = 6,
};

enum ParamCode : uint32_t {
    kFalseEasting = 0,
    kFalseNorthing = 1,
    kCentralMeridian = 2,
    kCentralParallel = 3,
    kScaleFactor = 4,
    kLatitudeOfOrigin = 8,
    kStandardParallel1 = 12,
    kStandardParallel2 = 13,
    kStandardParallel1Epsg = 14,
    kStandardParallel2Epsg = 15,
    kLongitudeOfNaturalOrigin = 16,
    kLatitudeOfNaturalOrigin = 17,
    kPrimeMeridian = 32000,
};

/// Kinds 0 to 10 and 18 can be named by a projection text, but have no transform.
enum ProjectionKind : uint32_t {
    kRobinson = 11,
    kAlbersEpsg = 12,
    kAlbers = 13,
    kEquidistantCylindricalEpsg = 14,
    kEquidistantCylindrical = 15,
    kGeographic = 16,
    kUnknownProjection = 17,
};

// Null for an unknown code or name. Names match in any letter case.
const SDatumRow* GetDatumRow(uint32_t code);
const SSpheroidRow* GetSpheroidRow(uint32_t code);
const SPrjAttr* GetPrjParamRow(uint32_t code);
const SPrjAttr* GetProjectionKindRow(uint32_t code);
const SDatumRow* FindDatumByName(std::u16string_view name);
const SSpheroidRow* FindSpheroidByName(std::u16string_view name);
const SPrjAttr* FindProjectionKind(std::u16string_view name);
