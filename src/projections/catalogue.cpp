#include "projections/catalogue.h"

#include "projections/name_index.h"

namespace {

constexpr SSpheroidRow kSpheroids[] = {
    {{0, u"Clarke_1866", u"Clarke 1866", 7008}, 6378206.4, 0.0033900753040885176},
    {{1, u"GRS_1980", u"GRS 1980", 7019, u"Geodetic Reference System 1980", u"GRS80"},
     6378137.0,
     0.003352810681182319},
    {{2, u"GRS_1980_QOLVA1", u"", 0, u"Geodetic Reference System Qolva 1.0"},
     6378260.2421499,
     0.0033528107031883655},
    {{3, u"WGS_1984", u"WGS 84", 7030, u"World Geodetic System 1984", u"WGS84"},
     6378137.0,
     0.0033528106647474805},
    {{4, u"Clarke_1866_NX3", u"", 0}, 6378274.642304, 0.0033900753040885176},
    {{5, u"GRS_1980_NX3", u"", 0, u"Geodetic Reference System 1980", u"GRS80"},
     6378205.2415615,
     0.003352810681182319},
    {{32000, u"GRS_1980_SPHERE", u"", 0}, 6378137.0, 0.0},
};

constexpr SDatumRow kDatums[] = {
    {{0, u"D_North_American_1927", u"North American Datum 1927", 6267, u"North American Datum 1927",
      u"NAD27"},
     0,
     DatumFamily::nad27},
    {{1, u"D_North_American_1983", u"North American Datum 1983", 6269, u"North American Datum 1983",
      u"NAD83"},
     1,
     DatumFamily::nad83},
    {{2, u"D_WGS_1984", u"World Geodetic System 1984", 6326, u"World Geodetic System 1984", u"WGS84"},
     3,
     DatumFamily::nad83},
    {{3, u"D_North_American_1983_QOLVA1", u"", 0, u"North American Datum 1983", u"NAD83"},
     2,
     DatumFamily::nad83},
    {{4, u"D_Old_Hawaiian", u"Old Hawaiian", 6135, u"Old Hawaiian", u"Old Hawaiian"}, 0, DatumFamily::nad27},
    {{5, u"D_North_American_1927_NX3", u"", 0, u"North American Datum 1927", u"NAD27"},
     4,
     DatumFamily::nad27},
    {{6, u"D_North_American_1983_NX3", u"", 0, u"North American Datum 1983", u"NAD83"},
     5,
     DatumFamily::nad83},
    {{32000, u"D_North_American_1927_SPHERE", u"", 0, u"North American Datum 1927", u"NAD27"},
     32000,
     DatumFamily::nad27},
    {{32001, u"D_North_American_1983_SPHERE", u"", 0, u"North American Datum 1983", u"NAD83"},
     32000,
     DatumFamily::nad83},
    {{32002, u"D_WGS_1984_SPHERE", u"", 0, u"World Geodetic System 1984", u"WGS84"},
     32000,
     DatumFamily::nad83},
};

constexpr SPrjAttr kParameters[] = {
    {0, u"False_Easting", u"False easting", 8806, u"False Easting (Meters)"},
    {1, u"False_Northing", u"False northing", 8807, u"False Northing (Meters)"},
    {2, u"Central_Meridian", u"", 0},
    {3, u"Central_Parallel", u"", 0, u"Central Parallel"},
    {4, u"Scale_Factor", u"", 0, u"Scale Factor"},
    {5, u"Scale_Factor_At_Natural_Origin", u"Scale factor at natural origin", 8805, u"Scale Factor"},
    {6, u"Scale_Factor_On_Initial_Line", u"Scale factor on initial line", 8815, u"Scale Factor"},
    {7, u"Longitude_Of_Origin", u"", 0, u"Longitude of Origin"},
    {8, u"Latitude_Of_Origin", u"", 0},
    {9, u"Longitude_Of_Center", u"Longitude of projection centre", 8812, u"Longitude of Projection Center"},
    {10, u"Latitude_Of_Center", u"Latitude of projection centre", 8811, u"Latitude of Projection Center"},
    {11, u"Azimuth", u"Azimuth of initial line", 8813, u"Azimuth of Initial Line"},
    {12, u"Standard_Parallel_1", u"", 0},
    {13, u"Standard_Parallel_2", u"", 0},
    {14, u"Standard_Parallel_1_EPSG", u"Latitude of 1st standard parallel", 8823},
    {15, u"Standard_Parallel_2_EPSG", u"Latitude of 2nd standard parallel", 8824},
    {16, u"Longitude_Of_Natural_Origin", u"Longitude of natural origin", 8802, u"Longitude of Origin"},
    {17, u"Latitude_Of_Natural_Origin", u"Latitude of natural origin", 8801},
    {18, u"Angle_From_Rectified_To_Skew_Grid", u"Angle from Rectified to Skew Grid", 8814,
     u"Angle From Rectified to Skew Grid"},
    {19, u"Latitude_Of_False_Origin", u"Latitude of false origin", 8821, u"Latitude of False Origin"},
    {20, u"Longitude_Of_False_Origin", u"Longitude of false origin", 8822, u"Longitude of False Origin"},
    {21, u"Easting_At_False_Origin", u"Easting at false origin", 8826, u"Easting at False Origin"},
    {22, u"Northing_At_False_Origin", u"Northing at false origin", 8827, u"Northing at False Origin"},
    {23, u"Central_Meridian_1", u"", 0, u"Central Meridian of First CS"},
    {24, u"Latitude_Origin_1", u"", 0, u"Latitude Origin of First CS"},
    {25, u"False_Easting_1", u"", 0, u"False Easting of First CS (Meters)"},
    {26, u"False_Northing_1", u"", 0, u"False Northing of First CS (Meters)"},
    {27, u"Central_Meridian_2", u"", 0, u"Central Meridian of Second CS"},
    {28, u"Latitude_Origin_2", u"", 0, u"Latitude Origin of Second CS"},
    {29, u"False_Easting_2", u"", 0, u"False Easting of Second CS (Meters)"},
    {30, u"False_Northing_2", u"", 0, u"False Northing of Second CS (Meters)"},
    {31, u"Central_Meridian_3", u"", 0, u"Central Meridian of Third CS"},
    {32, u"Latitude_Origin_3", u"", 0, u"Latitude Origin of Third CS"},
    {33, u"False_Easting_3", u"", 0, u"False Easting of Third CS (Meters)"},
    {34, u"False_Northing_3", u"", 0, u"False Northing of Third CS (Meters)"},
    {35, u"Central_Meridian_4", u"", 0, u"Central meridian of fourth CS"},
    {36, u"Latitude_Origin_4", u"", 0, u"Latitude Origin of Fourth CS"},
    {37, u"False_Easting_4", u"", 0, u"False Easting of Fourth CS (Meters)"},
    {38, u"False_Northing_4", u"", 0, u"False northing of fourth CS (Meters)"},
    {32000, u"Prime_Meridian", u"", 0, u"Prime Meridian"},
};

constexpr SPrjAttr kProjectionKinds[] = {
    {0, u"Lambert_Conic_Conformal_1SP", u"Lambert Conic Conformal (1SP)", 9801, u"Lambert Conic Conformal"},
    {1, u"Lambert_Conic_Conformal_2SP", u"Lambert Conic Conformal (2SP)", 9802, u"Lambert Conic Conformal"},
    {2, u"Lambert_Conformal_Conic", u"", 0, u"Lambert Conic Conformal"},
    {3, u"Hotine_Oblique_Mercator_EPSG", u"Hotine Oblique Mercator", 9812, u"Hotine Oblique Mercator"},
    {4, u"Hotine_Oblique_Mercator_Azimuth_Natural_Origin", u"", 0, u"Hotine Oblique Mercator"},
    {5, u"Hotine_Oblique_Mercator_Azimuth_Center", u"", 0, u"Hotine Oblique Mercator"},
    {6, u"Hotine_Oblique_Mercator", u"", 0, u"Hotine Oblique Mercator"},
    {7, u"Transverse_Mercator_EPSG", u"Transverse Mercator", 9807, u"Transverse Mercator"},
    {8, u"Transverse_Mercator", u"", 0, u"Transverse Mercator"},
    {9, u"American_Polyconic", u"American Polyconic", 9818, u"Polyconic"},
    {10, u"Polyconic", u"", 0, u"Polyconic"},
    {11, u"Robinson", u"", 0},
    {12, u"Albers_Equal_Area_EPSG", u"Albers Equal Area", 9822},
    {13, u"Albers", u"", 0},
    {14, u"Equidistant_Cylindrical_EPSG", u"Equidistant Cylindrical", 9823},
    {15, u"Equidistant_Cylindrical", u"", 0},
    {16, u"Geographic", u"", 0},
    {17, u"Unknown", u"", 0},
    {18, u"Rubber_Transformation", u"", 0, u"Average Polyconic"},
};

}  // namespace

const SSpheroidRow& SDatumRow::GetSpheroid() const {
    return *GetSpheroidRow(spheroidCode);
}

const SDatumRow* GetDatumRow(uint32_t code) {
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
    static const NameIndex<SDatumRow> index(kDatums);
    return index.Find(name);
}

const SSpheroidRow* FindSpheroidByName(std::u16string_view name) {
    static const NameIndex<SSpheroidRow> index(kSpheroids);
    return index.Find(name);
}

const SPrjAttr* FindProjectionKind(std::u16string_view name) {
    static const NameIndex<SPrjAttr> index(kProjectionKinds);
    return index.Find(name);
}
