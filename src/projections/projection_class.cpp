#include "projections/projection_class.h"

#include <algorithm>
#include <cmath>

namespace {

// Geographic and unknown systems

constexpr SParamSpec kGeographicParameters[] = {{kPrimeMeridian, ParamRange::longitude}};

TransformKernel MakeGeographic(const ParamValues& values, const SUnitInfo& unit, const SSpheroidRow&) {
    return TransformKernel(GeographicKernel(values[0], unit));
}

TransformKernel MakeUnknown(const ParamValues&, const SUnitInfo&, const SSpheroidRow&) {
    return TransformKernel();
}

// Equidistant cylindrical

constexpr SParamSpec kEquidistantParameters[] = {
    {kCentralMeridian, ParamRange::longitude},
    {kStandardParallel1, ParamRange::latitude},
    {kFalseEasting, ParamRange::finite},
    {kFalseNorthing, ParamRange::finite},
};

TransformKernel MakeEquidistant(const ParamValues& values, const SUnitInfo& unit,
                                const SSpheroidRow& spheroid) {
    return TransformKernel(ProjectedKernel(MapFrame(values[0], values[2], values[3], unit),
                                           EquidistantCylindrical(spheroid, values[1])));
}

std::optional<ParamValues> ReadEquidistant(const FindParamValue& find, bool epsg) {
    const auto meridian = find(epsg ? kLongitudeOfNaturalOrigin : kCentralMeridian);
    auto parallel = find(epsg ? kLatitudeOfNaturalOrigin : kStandardParallel1);
    if (!parallel && !epsg) parallel = find(kCentralParallel);
    if (!meridian || !parallel) return {};
    return ParamValues{*meridian, *parallel, find(kFalseEasting).value_or(0.0),
                       find(kFalseNorthing).value_or(0.0)};
}

ParamValues EquidistantFor(const SGeoExtent& area) {
    return {(area.left + area.right) * 0.5, (area.top + area.bottom) * 0.5, 0.0, 0.0};
}

constexpr DatumCode kEquidistantDatums[] = {kDatumNad83};
constexpr uint8_t kEquidistantOrder[] = {0, 1, 2, 3};

// Albers

constexpr SParamSpec kAlbersParameters[] = {
    {kCentralMeridian, ParamRange::longitude},
    {kLatitudeOfOrigin, ParamRange::latitude, 45.0},
    {kStandardParallel1, ParamRange::latitude, 45.0},
    {kStandardParallel2, ParamRange::latitude, 45.0},
    {kFalseEasting, ParamRange::finite},
    {kFalseNorthing, ParamRange::finite},
    {kScaleFactor, ParamRange::positive, 1.0},
};

TransformKernel MakeAlbers(const ParamValues& values, const SUnitInfo& unit, const SSpheroidRow& spheroid) {
    return TransformKernel(ProjectedKernel(MapFrame(values[0], values[4], values[5], unit),
                                           AlbersEqualArea(spheroid, {.latitudeOfOrigin = values[1],
                                                                      .parallel1 = values[2],
                                                                      .parallel2 = values[3],
                                                                      .scaleFactor = values[6]})));
}

std::optional<ParamValues> ReadAlbers(const FindParamValue& find, bool epsg) {
    const auto meridian = find(epsg ? kLongitudeOfNaturalOrigin : kCentralMeridian);
    const auto parallel = find(epsg ? kStandardParallel1Epsg : kStandardParallel1);
    if (!meridian || !parallel) return {};
    return ParamValues{*meridian,
                       find(epsg ? kLatitudeOfNaturalOrigin : kLatitudeOfOrigin).value_or(*parallel),
                       *parallel,
                       find(epsg ? kStandardParallel2Epsg : kStandardParallel2).value_or(*parallel),
                       find(kFalseEasting).value_or(0.0),
                       find(kFalseNorthing).value_or(0.0),
                       epsg ? 1.0 : find(kScaleFactor).value_or(1.0)};
}

ParamValues AlbersFor(const SGeoExtent& area) {
    const double sixth = (area.top - area.bottom) / 6.0;
    const double parallel1 = area.top - sixth;
    const double parallel2 = area.bottom + sixth;
    return {
        (area.left + area.right) * 0.5, (parallel1 + parallel2) * 0.5, parallel1, parallel2, 0.0, 0.0, 1.0};
}

constexpr DatumCode kOldDatums[] = {kDatumNad27Nx3, kDatumNad83Nx3, kDatumNad83Qolva};
constexpr uint8_t kAlbersOrder[] = {2, 3, 0, 1, 6, 4, 5};

// Robinson

constexpr SParamSpec kRobinsonParameters[] = {
    {kCentralMeridian, ParamRange::zero},
    {kFalseEasting, ParamRange::finite},
    {kFalseNorthing, ParamRange::finite},
};

TransformKernel MakeRobinson(const ParamValues& values, const SUnitInfo& unit, const SSpheroidRow& spheroid) {
    return TransformKernel(
        ProjectedKernel(MapFrame(values[0], values[1], values[2], unit), Robinson(spheroid)));
}

std::optional<ParamValues> ReadRobinson(const FindParamValue& find, bool epsg) {
    const auto meridian = epsg ? std::nullopt : find(kCentralMeridian);
    if (!meridian) return {};
    return ParamValues{*meridian, find(kFalseEasting).value_or(0.0), find(kFalseNorthing).value_or(0.0)};
}

ParamValues RobinsonFor(const SGeoExtent&) {
    return {0.0, 0.0, 0.0};
}

constexpr uint8_t kRobinsonOrder[] = {0, 1, 2};

constexpr CProjectionClass kClasses[] = {
    {.className = u"CGeographicCS",
     .legacyName = u"CNullProjection",
     .kindName = u"Geographic",
     .kind = kGeographic,
     .epsgKind = kGeographic,
     .recordTag = 0xFAE5CCDD,
     .parameters = kGeographicParameters,
     .makeKernel = MakeGeographic},
    {.className = u"CUnknownCS",
     .legacyName = u"CUnknownProjection",
     .kindName = u"Unknown",
     .kind = kUnknownProjection,
     .epsgKind = kUnknownProjection,
     .recordTag = 0x23E5FF67,
     .parameters = {},
     .makeKernel = MakeUnknown},
    {.className = u"CEqDistCylCS",
     .legacyName = u"CEqDistCylProjection",
     .kindName = u"Equidistant_Cylindrical",
     .kind = kEquidistantCylindrical,
     .epsgKind = kEquidistantCylindricalEpsg,
     .recordTag = 0x34E5ABEE,
     .parameters = kEquidistantParameters,
     .makeKernel = MakeEquidistant,
     .readValues = ReadEquidistant,
     .suitArea = EquidistantFor,
     .record = {-9999999.45678, -9999999.12345, kEquidistantDatums, kEquidistantOrder, 2}},
    {.className = u"CAlbersCS",
     .legacyName = u"CAlbersEACProjection",
     .kindName = u"Albers_Equal_Area",
     .kind = kAlbers,
     .epsgKind = kAlbersEpsg,
     .recordTag = 0xAAEEBBEE,
     .parameters = kAlbersParameters,
     .makeKernel = MakeAlbers,
     .readValues = ReadAlbers,
     .suitArea = AlbersFor,
     .record = {-1234989.2378, -1234989.1237, kOldDatums, kAlbersOrder, 4}},
    {.className = u"CRobinsonCS",
     .legacyName = u"CRobinsonProjection",
     .kindName = u"Robinson",
     .kind = kRobinson,
     .epsgKind = kRobinson,
     .recordTag = 0xEEAABBAA,
     .parameters = kRobinsonParameters,
     .makeKernel = MakeRobinson,
     .readValues = ReadRobinson,
     .suitArea = RobinsonFor,
     .record = {-3997990.23549, -3997990.12549, kOldDatums, kRobinsonOrder, 0}},
};

}  // namespace

bool IsInRange(ParamRange range, double value) {
    switch (range) {
        case ParamRange::longitude: return std::abs(value) <= 180.0;
        case ParamRange::latitude: return std::abs(value) <= 90.0;
        case ParamRange::positive: return value > 0.0 && std::isfinite(value);
        case ParamRange::finite: return std::isfinite(value);
        case ParamRange::zero: return value == 0.0;
    }
    return false;
}

ParamValues CProjectionClass::InitialValues() const {
    ParamValues values;
    for (const SParamSpec& parameter : parameters)
        values.push_back(parameter.initial);
    return values;
}

bool CProjectionClass::AreInRange(const ParamValues& values) const {
    return std::equal(
        parameters.begin(), parameters.end(), values.begin(), values.end(),
        [](const SParamSpec& parameter, double value) { return IsInRange(parameter.range, value); });
}

std::span<const CProjectionClass> GetProjectionClasses() {
    return kClasses;
}

const CProjectionClass* FindProjectionClass(uint32_t kind) {
    for (const CProjectionClass& candidate : kClasses)
        if (kind == candidate.kind || kind == candidate.epsgKind) return &candidate;
    return nullptr;
}
