/*
 * Describes each kind of coordinate system by one row of a constant table: its names and codes,
 * the parameters it takes, and the functions that build its kernel and its distance measure.
 * Parameter values travel as plain lists, and a value's place in the list is its only label.
 * Within a projection the Position names, the parameter specifications and the lists that
 * ReadValues and SuitArea return must therefore keep the same order. Callers pick a row by its
 * kind, get values from one of these sources, check them with AreInRange and hand them to the
 * row's functions.
 */
#include "projections/projection_class.h"

#include <algorithm>
#include <cmath>

namespace {

// Each projection names the positions of its parameters, in the order of their specifications.

CPrjDistance MakePlaneDistance(const ParamValues&, const SUnitInfo&, const SSpheroidRow&) {
    // Lengths come out in the unit of the coordinates, and without a seam. Both the unknown system
    // and the Robinson map use this.
    return CPrjDistance();
}

namespace geographic {

enum Position : uint8_t { primeMeridian };

constexpr SParamSpec kParameters[] = {{kPrimeMeridian, ParamRange::longitude}};

TransformKernel MakeKernel(const ParamValues& values, const SUnitInfo& unit, const SSpheroidRow&) {
    return TransformKernel(GeographicKernel(values[primeMeridian], unit));
}

CPrjDistance MakeDistance(const ParamValues&, const SUnitInfo& unit, const SSpheroidRow&) {
    // The radius is one radian told in the system's own unit, so distances are angles in that
    // unit. For degrees it is about 57.3, and a quarter of a great circle measures 57.3 * pi / 2 =
    // 90.
    return CPrjDistance::OnSphere(1.0 / unit.factor);
}

}  // namespace geographic

TransformKernel MakeUnknown(const ParamValues&, const SUnitInfo&, const SSpheroidRow&) {
    return TransformKernel();
}

namespace equidistant {

// These number the entries of kParameters below; a new parameter has to go to the same place in
// both, and in the lists built by ReadValues and SuitArea.
enum Position : uint8_t { centralMeridian, standardParallel, falseEasting, falseNorthing };

constexpr SParamSpec kParameters[] = {
    {kCentralMeridian, ParamRange::longitude},
    {kStandardParallel1, ParamRange::latitude},
    {kFalseEasting, ParamRange::finite},
    {kFalseNorthing, ParamRange::finite},
};

TransformKernel MakeKernel(const ParamValues& values, const SUnitInfo& unit, const SSpheroidRow& spheroid) {
    // The frame takes the meridian, the false origin and the unit, while the map itself needs only
    // the spheroid and the standard parallel.
    return TransformKernel(
        ProjectedKernel(MapFrame(values[centralMeridian], values[falseEasting], values[falseNorthing], unit),
                        EquidistantCylindrical(spheroid, values[standardParallel])));
}

/// The map begins again where it ends.
CPrjDistance MakeDistance(const ParamValues& values, const SUnitInfo& unit, const SSpheroidRow& spheroid) {
    const EquidistantCylindrical map(spheroid, values[standardParallel]);
    // The width goes from degrees to miles, to metres, to the system's unit, because coordinates
    // are measured unscaled here. With a standard parallel of 60 it is half the length of the
    // equator.
    return CPrjDistance::InPlane(1.0, 1.0, 360.0 * map.MilesPerLongitude() * kMetresPerMile / unit.factor);
}

std::optional<ParamValues> ReadValues(const FindParamValue& find, bool epsg) {
    const auto meridian = find(epsg ? kLongitudeOfNaturalOrigin : kCentralMeridian);
    auto parallel = find(epsg ? kLatitudeOfNaturalOrigin : kStandardParallel1);
    // The second name is tried only outside EPSG definitions, and only when the first one is
    // absent.
    if (!parallel && !epsg) parallel = find(kCentralParallel);
    // The meridian and the parallel have no default, so without either there is no result. Missing
    // false eastings and northings count as 0.
    if (!meridian || !parallel) return {};
    return ParamValues{*meridian, *parallel, find(kFalseEasting).value_or(0.0),
                       find(kFalseNorthing).value_or(0.0)};
}

ParamValues SuitArea(const SGeoExtent& area) {
    // The middle latitude becomes the standard parallel, which keeps lengths true across the
    // centre. An area from 0 to 20 east and 40 to 60 north gives a meridian of 10 and a parallel
    // of 50.
    return {(area.left + area.right) * 0.5, (area.top + area.bottom) * 0.5, 0.0, 0.0};
}

// Within this namespace the name hides the list of the same name further down, so the table has to
// qualify it.
constexpr DatumCode kOldDatums[] = {kDatumNad83};
constexpr uint8_t kStoredOrder[] = {centralMeridian, standardParallel, falseEasting, falseNorthing};

}  // namespace equidistant

/// The datums that the older records of the other maps name.
constexpr DatumCode kOldDatums[] = {kDatumNad27Nx3, kDatumNad83Nx3, kDatumNad83Qolva};

namespace albers {

enum Position : uint8_t {
    centralMeridian,
    latitudeOfOrigin,
    parallel1,
    parallel2,
    falseEasting,
    falseNorthing,
    scaleFactor
};

// The third entry is the value that InitialValues starts with. Two parallels of 0 would make the
// cone a cylinder, which has no inverse, and a scale factor of 0 would fail its own range check.
constexpr SParamSpec kParameters[] = {
    {kCentralMeridian, ParamRange::longitude},
    {kLatitudeOfOrigin, ParamRange::latitude, 45.0},
    {kStandardParallel1, ParamRange::latitude, 45.0},
    {kStandardParallel2, ParamRange::latitude, 45.0},
    {kFalseEasting, ParamRange::finite},
    {kFalseNorthing, ParamRange::finite},
    {kScaleFactor, ParamRange::positive, 1.0},
};

TransformKernel MakeKernel(const ParamValues& values, const SUnitInfo& unit, const SSpheroidRow& spheroid) {
    return TransformKernel(
        ProjectedKernel(MapFrame(values[centralMeridian], values[falseEasting], values[falseNorthing], unit),
                        AlbersEqualArea(spheroid, {.latitudeOfOrigin = values[latitudeOfOrigin],
                                                   .parallel1 = values[parallel1],
                                                   .parallel2 = values[parallel2],
                                                   .scaleFactor = values[scaleFactor]})));
}

CPrjDistance MakeDistance(const ParamValues& values, const SUnitInfo&, const SSpheroidRow&) {
    // Differences along both axes are multiplied by the scale factor: with 0.5, a step of 100
    // counts as 50. No world width is given, so no shorter way around is looked for.
    return CPrjDistance::InPlane(values[scaleFactor], values[scaleFactor]);
}

std::optional<ParamValues> ReadValues(const FindParamValue& find, bool epsg) {
    const auto meridian = find(epsg ? kLongitudeOfNaturalOrigin : kCentralMeridian);
    const auto parallel = find(epsg ? kStandardParallel1Epsg : kStandardParallel1);
    if (!meridian || !parallel) return {};
    // A missing second parallel or latitude of origin takes the value of the first parallel, so a
    // meridian of 10 and one parallel of 50 give 10, 50, 50, 50, 0, 0, 1. For EPSG definitions the
    // scale factor is set to 1 without a search.
    return ParamValues{*meridian,
                       find(epsg ? kLatitudeOfNaturalOrigin : kLatitudeOfOrigin).value_or(*parallel),
                       *parallel,
                       find(epsg ? kStandardParallel2Epsg : kStandardParallel2).value_or(*parallel),
                       find(kFalseEasting).value_or(0.0),
                       find(kFalseNorthing).value_or(0.0),
                       epsg ? 1.0 : find(kScaleFactor).value_or(1.0)};
}

ParamValues SuitArea(const SGeoExtent& area) {
    // The standard parallels lie a sixth of the height inside the area. From 30 to 60 north, a
    // sixth is 5, so they are 35 and 55, with the origin at 45.
    const double sixth = (area.top - area.bottom) / 6.0;
    const double north = area.top - sixth;
    const double south = area.bottom + sixth;
    return {(area.left + area.right) * 0.5, (north + south) * 0.5, north, south, 0.0, 0.0, 1.0};
}

// This order differs from that of Position, so the entries must stay names of positions and not be
// taken for a plain count.
constexpr uint8_t kStoredOrder[] = {parallel1,   parallel2,    centralMeridian, latitudeOfOrigin,
                                    scaleFactor, falseEasting, falseNorthing};

}  // namespace albers

namespace robinson {

enum Position : uint8_t { centralMeridian, falseEasting, falseNorthing };

// The meridian may only be 0; IsInRange turns down anything else.
constexpr SParamSpec kParameters[] = {
    {kCentralMeridian, ParamRange::zero},
    {kFalseEasting, ParamRange::finite},
    {kFalseNorthing, ParamRange::finite},
};

TransformKernel MakeKernel(const ParamValues& values, const SUnitInfo& unit, const SSpheroidRow& spheroid) {
    return TransformKernel(
        ProjectedKernel(MapFrame(values[centralMeridian], values[falseEasting], values[falseNorthing], unit),
                        Robinson(spheroid)));
}

std::optional<ParamValues> ReadValues(const FindParamValue& find, bool epsg) {
    // EPSG definitions are never read as this map, so they end without a result, as does a missing
    // meridian.
    const auto meridian = epsg ? std::nullopt : find(kCentralMeridian);
    if (!meridian) return {};
    return ParamValues{*meridian, find(kFalseEasting).value_or(0.0), find(kFalseNorthing).value_or(0.0)};
}

ParamValues SuitArea(const SGeoExtent&) {
    // The area has no influence, since the only meridian allowed is 0.
    return {0.0, 0.0, 0.0};
}

constexpr uint8_t kStoredOrder[] = {centralMeridian, falseEasting, falseNorthing};

}  // namespace robinson

// FindProjectionClass takes the first row that fits, so a kind should appear in one row only. The
// geographic and the unknown system set no readValues, suitArea or record, so callers cannot count
// on these in each row.
constexpr CProjectionClass kClasses[] = {
    {.className = u"CGeographicCS",
     .legacyName = u"CNullProjection",
     .kind = kGeographic,
     .epsgKind = kGeographic,
     .recordTag = 0xFAE5CCDD,
     .parameters = geographic::kParameters,
     .makeKernel = geographic::MakeKernel,
     .makeDistance = geographic::MakeDistance},
    {.className = u"CUnknownCS",
     .legacyName = u"CUnknownProjection",
     .kind = kUnknownProjection,
     .epsgKind = kUnknownProjection,
     .recordTag = 0x23E5FF67,
     .parameters = {},
     .makeKernel = MakeUnknown,
     .makeDistance = MakePlaneDistance},
    {.className = u"CEqDistCylCS",
     .legacyName = u"CEqDistCylProjection",
     .kind = kEquidistantCylindrical,
     .epsgKind = kEquidistantCylindricalEpsg,
     .recordTag = 0x34E5ABEE,
     .parameters = equidistant::kParameters,
     .makeKernel = equidistant::MakeKernel,
     .makeDistance = equidistant::MakeDistance,
     .readValues = equidistant::ReadValues,
     .suitArea = equidistant::SuitArea,
     .record = {-9999999.45678, -9999999.12345, equidistant::kOldDatums, equidistant::kStoredOrder, 2}},
    {.className = u"CAlbersCS",
     .legacyName = u"CAlbersEACProjection",
     .kind = kAlbers,
     .epsgKind = kAlbersEpsg,
     .recordTag = 0xAAEEBBEE,
     .parameters = albers::kParameters,
     .makeKernel = albers::MakeKernel,
     .makeDistance = albers::MakeDistance,
     .readValues = albers::ReadValues,
     .suitArea = albers::SuitArea,
     .record = {-1234989.2378, -1234989.1237, kOldDatums, albers::kStoredOrder, 4}},
    {.className = u"CRobinsonCS",
     .legacyName = u"CRobinsonProjection",
     .kind = kRobinson,
     .epsgKind = kRobinson,
     .recordTag = 0xEEAABBAA,
     .parameters = robinson::kParameters,
     .makeKernel = robinson::MakeKernel,
     .makeDistance = MakePlaneDistance,
     .readValues = robinson::ReadValues,
     .suitArea = robinson::SuitArea,
     .record = {-3997990.23549, -3997990.12549, kOldDatums, robinson::kStoredOrder, 0}},
};

}  // namespace

// NaN and infinity fail in each of the ranges, because comparisons with NaN are false and the
// bounds are finite. The limits themselves, such as 180 and -90, are allowed.
bool IsInRange(ParamRange range, double value) {
    switch (range) {
        case ParamRange::longitude: return std::abs(value) <= 180.0;
        case ParamRange::latitude: return std::abs(value) <= 90.0;
        case ParamRange::positive: return value > 0.0 && std::isfinite(value);
        case ParamRange::finite: return std::isfinite(value);
        case ParamRange::zero: return value == 0.0;
    }
    // Reached only by a value outside the enumeration, which accepts nothing.
    return false;
}

// Gives one value for each specification, in the same order, so the result has the length that
// AreInRange asks for. The unknown system has no parameters and gets an empty list.
ParamValues CProjectionClass::InitialValues() const {
    ParamValues values;
    for (const SParamSpec& parameter : parameters)
        values.push_back(parameter.initial);
    return values;
}

bool CProjectionClass::AreInRange(const ParamValues& values) const {
    // With both ends given, equal also compares the lengths, so a list with too few or too many
    // values is out of range and no value is read beyond an end.
    return std::equal(
        parameters.begin(), parameters.end(), values.begin(), values.end(),
        [](const SParamSpec& parameter, double value) { return IsInRange(parameter.range, value); });
}

std::span<const CProjectionClass> GetProjectionClasses() {
    // The table is constant and lives as long as the program, so the span and pointers to its rows
    // stay valid.
    return kClasses;
}

// Either code leads to the same row, so a caller who must tell the EPSG variant from the other has
// to keep the kind it asked with. Null when no row has it.
const CProjectionClass* FindProjectionClass(uint32_t kind) {
    for (const CProjectionClass& candidate : kClasses)
        if (kind == candidate.kind || kind == candidate.epsgKind) return &candidate;
    return nullptr;
}
