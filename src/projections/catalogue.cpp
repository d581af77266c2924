/*
 * Holds the constant tables of spheroids, datums, parameters and projection kinds, and searches
 * them by code or by name. The tables are tied together by codes alone: a datum row carries the
 * code of its spheroid, and GetSpheroid looks that up on each call. Lookups hand out pointers to
 * the rows themselves, so other code can keep them and compare datums by address. The code of a
 * row must therefore stay unique within its table and agree with the enums in the header.
 */
#include "projections/catalogue.h"

#include "projections/find_row.h"

namespace {

// Rows 4 and 5 keep the flattening of rows 0 and 1, but their semi-major axes are about 68 metres
// longer. A flattening of 0 makes a sphere, for which the Albers formulas take a branch of their
// own because they would otherwise divide by an eccentricity of 0.
constexpr SSpheroidRow kSpheroids[] = {
    {{0, u"Clarke_1866", u"Clarke 1866"}, 6378206.4, 0.0033900753040885176},
    {{1, u"GRS_1980", u"GRS 1980"}, 6378137.0, 0.003352810681182319},
    {{2, u"GRS_1980_QOLVA1"}, 6378260.2421499, 0.0033528107031883655},
    {{3, u"WGS_1984", u"WGS 84"}, 6378137.0, 0.0033528106647474805},
    {{4, u"Clarke_1866_NX3"}, 6378274.642304, 0.0033900753040885176},
    {{5, u"GRS_1980_NX3"}, 6378205.2415615, 0.003352810681182319},
    {{32000, u"GRS_1980_SPHERE"}, 6378137.0, 0.0},
};

// The number after the names is a code in kSpheroids, not the datum's own: datum 2 lies on
// spheroid 3, while datum 3 lies on spheroid 2. Several datums may share a spheroid, as 0 and 4
// do. The family decides whether CreateCoordConverter accepts a pair of datums.
constexpr SDatumRow kDatums[] = {
    {{0, u"D_North_American_1927", u"North American Datum 1927"}, 0, DatumFamily::nad27},
    {{1, u"D_North_American_1983", u"North American Datum 1983"}, 1, DatumFamily::nad83},
    {{2, u"D_WGS_1984", u"World Geodetic System 1984"}, 3, DatumFamily::nad83},
    {{3, u"D_North_American_1983_QOLVA1"}, 2, DatumFamily::nad83},
    {{4, u"D_Old_Hawaiian", u"Old Hawaiian"}, 0, DatumFamily::nad27},
    {{5, u"D_North_American_1927_NX3"}, 4, DatumFamily::nad27},
    {{6, u"D_North_American_1983_NX3"}, 5, DatumFamily::nad83},
    {{32000, u"D_North_American_1927_SPHERE"}, 32000, DatumFamily::nad27},
    {{32001, u"D_North_American_1983_SPHERE"}, 32000, DatumFamily::nad83},
    {{32002, u"D_WGS_1984_SPHERE"}, 32000, DatumFamily::nad83},
};

// Each value of ParamCode needs its row here, because ReadValues uses the row of a parameter
// without a check for null.
constexpr SPrjAttr kParameters[] = {
    {0, u"False_Easting", u"False easting"},
    {1, u"False_Northing", u"False northing"},
    {2, u"Central_Meridian"},
    {3, u"Central_Parallel"},
    {4, u"Scale_Factor"},
    {5, u"Scale_Factor_At_Natural_Origin", u"Scale factor at natural origin"},
    {6, u"Scale_Factor_On_Initial_Line", u"Scale factor on initial line"},
    {7, u"Longitude_Of_Origin"},
    {8, u"Latitude_Of_Origin"},
    {9, u"Longitude_Of_Center", u"Longitude of projection centre"},
    {10, u"Latitude_Of_Center", u"Latitude of projection centre"},
    {11, u"Azimuth", u"Azimuth of initial line"},
    {12, u"Standard_Parallel_1"},
    {13, u"Standard_Parallel_2"},
    {14, u"Standard_Parallel_1_EPSG", u"Latitude of 1st standard parallel"},
    {15, u"Standard_Parallel_2_EPSG", u"Latitude of 2nd standard parallel"},
    {16, u"Longitude_Of_Natural_Origin", u"Longitude of natural origin"},
    {17, u"Latitude_Of_Natural_Origin", u"Latitude of natural origin"},
    {18, u"Angle_From_Rectified_To_Skew_Grid", u"Angle from Rectified to Skew Grid"},
    {19, u"Latitude_Of_False_Origin", u"Latitude of false origin"},
    {20, u"Longitude_Of_False_Origin", u"Longitude of false origin"},
    {21, u"Easting_At_False_Origin", u"Easting at false origin"},
    {22, u"Northing_At_False_Origin", u"Northing at false origin"},
    {23, u"Central_Meridian_1"},
    {24, u"Latitude_Origin_1"},
    {25, u"False_Easting_1"},
    {26, u"False_Northing_1"},
    {27, u"Central_Meridian_2"},
    {28, u"Latitude_Origin_2"},
    {29, u"False_Easting_2"},
    {30, u"False_Northing_2"},
    {31, u"Central_Meridian_3"},
    {32, u"Latitude_Origin_3"},
    {33, u"False_Easting_3"},
    {34, u"False_Northing_3"},
    {35, u"Central_Meridian_4"},
    {36, u"Latitude_Origin_4"},
    {37, u"False_Easting_4"},
    {38, u"False_Northing_4"},
    {32000, u"Prime_Meridian"},
};

// Some projections have two rows, one of them with EPSG's wording: 12 and 13 are both Albers. The
// codes from 11 to 17 must match ProjectionKind.
constexpr SPrjAttr kProjectionKinds[] = {
    {0, u"Lambert_Conic_Conformal_1SP", u"Lambert Conic Conformal (1SP)"},
    {1, u"Lambert_Conic_Conformal_2SP", u"Lambert Conic Conformal (2SP)"},
    {2, u"Lambert_Conformal_Conic"},
    {3, u"Hotine_Oblique_Mercator_EPSG", u"Hotine Oblique Mercator"},
    {4, u"Hotine_Oblique_Mercator_Azimuth_Natural_Origin"},
    {5, u"Hotine_Oblique_Mercator_Azimuth_Center"},
    {6, u"Hotine_Oblique_Mercator"},
    {7, u"Transverse_Mercator_EPSG", u"Transverse Mercator"},
    {8, u"Transverse_Mercator"},
    {9, u"American_Polyconic", u"American Polyconic"},
    {10, u"Polyconic"},
    {11, u"Robinson"},
    {12, u"Albers_Equal_Area_EPSG", u"Albers Equal Area"},
    {13, u"Albers"},
    {14, u"Equidistant_Cylindrical_EPSG", u"Equidistant Cylindrical"},
    {15, u"Equidistant_Cylindrical"},
    {16, u"Geographic"},
    {17, u"Unknown"},
    {18, u"Rubber_Transformation"},
};

}  // namespace

const SSpheroidRow& SDatumRow::GetSpheroid() const {
    // There is no check for null, so a datum row whose spheroid code is missing from kSpheroids
    // must not be added.
    return *GetSpheroidRow(spheroidCode);
}

const SDatumRow* GetDatumRow(uint32_t code) {
    // The same code gives the same address each time, which the comparisons of datums by pointer
    // rely on.
    return FindByCode<SDatumRow>(kDatums, code);
}

const SSpheroidRow* GetSpheroidRow(uint32_t code) {
    return FindByCode<SSpheroidRow>(kSpheroids, code);
}

const SPrjAttr* GetPrjParamRow(uint32_t code) {
    return FindByCode<SPrjAttr>(kParameters, code);
}

const SPrjAttr* GetProjectionKindRow(uint32_t code) {
    return FindByCode<SPrjAttr>(kProjectionKinds, code);
}

const SDatumRow* FindDatumByName(std::u16string_view name) {
    return FindByName<SDatumRow>(kDatums, name);
}

const SSpheroidRow* FindSpheroidByName(std::u16string_view name) {
    return FindByName<SSpheroidRow>(kSpheroids, name);
}

const SPrjAttr* FindProjectionKind(std::u16string_view name) {
    // A kind that is found may still have no transform. GetBuildableClass makes that second check
    // before a system is built.
    return FindByName<SPrjAttr>(kProjectionKinds, name);
}
