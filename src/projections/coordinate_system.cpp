/*
 * Builds coordinate systems from a description or for an area, and keeps a projected system in
 * step with the datum of its geographic base. A description is resolved against the catalogue
 * first, so whatever cannot be matched ends in an exception before a system is returned. A
 * projected system registers a sink with its base; SetDatum changes the base and then notifies the
 * sinks, whereupon each map takes over the new spheroid. Equality is built up in layers: transform
 * and unit first, then the datum, and for maps the base as well.
 */
#include "projections/coordinate_system.h"

#include "framework/object/error.h"
#include "projections/distance.h"
#include "projections/projection_text.h"

namespace {

/// The unit's name counts, and its size only when nobody knows the name.
SUnitInfo FindUnit(const SPrjDescription::Unit& described, bool angular) {
    std::optional<SUnitInfo> unit = SUnitInfo::FindByName(described.name);
    if (!unit) unit = SUnitInfo::FindByFactor(described.factor, angular);
    // The sort is checked even for a unit found by name, so an angular unit cannot serve as the
    // unit of a map.
    Require(unit && unit->IsAngular() == angular, kXJUnexpected);
    return *unit;
}

/// Only datums of the catalogue, on the spheroid that belongs to them. The numbers of a spheroid with a known
/// name do not count.
const SDatumRow& FindDatum(const SPrjDescription& description) {
    const SDatumRow* datum = FindDatumByName(description.datum);
    const SSpheroidRow* spheroid = FindSpheroidByName(description.spheroid);
    // Both names must be known and belong together: D_WGS_1984 is accepted with WGS_1984, but
    // refused with GRS_1980.
    Require(datum && spheroid && datum->spheroidCode == spheroid->code, kXJUnexpected);
    return *datum;
}

/// Texts of one origin call all parameters by their EPSG names, others none.
ParamValues ReadValues(const CProjectionClass& projectionClass, const SPrjDescription& description) {
    // The EPSG names are tried first. Each round uses one set of names for all parameters, so a
    // text that mixes them is not pieced together from both.
    for (const bool epsg : {true, false}) {
        const auto find = [&](ParamCode code) {
            const SPrjAttr& names = *GetPrjParamRow(code);
            return description.GetParameter(epsg ? names.epsgName : names.wktName);
        };
        if (const auto values = projectionClass.readValues(find, epsg)) return *values;
    }
    ThrowXJException(kXJUnexpected);
}

/// CNotSupportedException for a kind of which no system can be built.
const CProjectionClass& GetBuildableClass(uint32_t kind) {
    const CProjectionClass* projectionClass = FindProjectionClass(kind);
    // The unknown projection does have a class, which CUnknownCS uses, and so has to be excluded
    // by its kind.
    if (!projectionClass || projectionClass->kind == kUnknownProjection) ThrowNotSupportedException();
    return *projectionClass;
}

}  // namespace

std::optional<double> CProjectionI::GetDistance(const SGeoPoint& a, const SGeoPoint& b) const {
    return CPrjDistance::InUnits(*this).Between(a, b);
}

bool CProjectionI::SetDatum(const SDatumRow& datum) {
    const CMyUnkPtr<CGeographicCS> base = GetGeographicCS();
    if (!base) return false;
    // The new datum must be in place before the sinks are notified, because OnDatumChanged reads
    // it back through the base. Only the address is kept, so the row has to outlive the system, as
    // catalogue rows do.
    base->datum_ = &datum;
    base->datumChanged_.Notify([](CBaseProjectedCS& system) { system.OnDatumChanged(); });
    return true;
}

std::optional<SUnitInfo> CProjectionI::GetUnit() const {
    // The transform of an unknown system holds a unit as well, but merely as a filler that must
    // not get out.
    if (IsUnknown()) return {};
    return transform_.GetUnit();
}

bool CProjectionI::IsEqual(const CProjectionI& other) const {
    return transform_ == other.transform_ && transform_.GetUnit().code == other.transform_.GetUnit().code;
}

// A transform cannot be made without a unit and a spheroid; the ones given here are fillers.
CUnknownCS::CUnknownCS()
    : CProjectionI({*FindProjectionClass(kUnknownProjection), {}, SUnitInfo(), *GetSpheroidRow(kWgs1984)}) {}

CGeographicCS::CGeographicCS(const SDatumRow& datum, double primeMeridian, const SUnitInfo& unit)
    : CProjectionI({*FindProjectionClass(kGeographic), {primeMeridian}, unit, datum.GetSpheroid()}),
      datum_(&datum) {}

bool CGeographicCS::IsEqual(const CProjectionI& other) const {
    return CProjectionI::IsEqual(other) && datum_ == other.GetDatum();
}

CBaseProjectedCS::CBaseProjectedCS(const CProjectionClass& projectionClass, const ParamValues& values,
                                   const SUnitInfo& unit, CMyUnkPtr<CGeographicCS> base)
    : CProjectionI({projectionClass, values, unit, base->GetDatum()->GetSpheroid()}), base_(std::move(base)) {
    base_->datumChanged_.AddSink(sink_);
}

CBaseProjectedCS::CBaseProjectedCS(const CBaseProjectedCS& other)
    : CProjectionI(other), base_(MakeCounted<CGeographicCS>(*other.base_)) {
    base_->datumChanged_.AddSink(sink_);
}

bool CBaseProjectedCS::IsEqual(const CProjectionI& other) const {
    // This must come before the cast: equal transforms mean that the other system is a projected
    // one too.
    if (!CProjectionI::IsEqual(other)) return false;
    return base_->IsEqual(*static_cast<const CBaseProjectedCS&>(other).base_);
}

CMyUnkPtr<CProjectionI> CreateCSForArea(ProjectionKind kind, const SGeoExtent& area, const SDatumRow& datum) {
    const CProjectionClass& projectionClass = GetBuildableClass(kind);
    const CMyUnkPtr<CGeographicCS> base = MakeCounted<CGeographicCS>(datum);
    // The area plays no part for a geographic system and is not even checked.
    if (projectionClass.kind == kGeographic) return base;
    Require(IsGeoExtentInRange(area), kXJUnexpected);
    return MakeCounted<CBaseProjectedCS>(projectionClass, projectionClass.suitArea(area), SUnitInfo(kMile),
                                         base);
}

CMyUnkPtr<CProjectionI> CreateCSFromDescription(const SPrjDescription& description) {
    const CMyUnkPtr<CGeographicCS> base = MakeCounted<CGeographicCS>(
        FindDatum(description), description.primeMeridian, FindUnit(description.angularUnit, true));
    if (!description.projected) return base;

    const SPrjAttr* kind = FindProjectionKind(description.projected->projection);
    if (!kind) ThrowNotSupportedException();
    const CProjectionClass& projectionClass = GetBuildableClass(kind->code);
    // A projected part that names the geographic kind adds nothing: its unit and parameters are
    // not read.
    if (projectionClass.kind == kGeographic) return base;

    const SUnitInfo unit = FindUnit(description.projected->unit, false);
    ParamValues values = ReadValues(projectionClass, description);
    for (size_t i = 0; i < values.size(); ++i) {
        const ParamCode code = projectionClass.parameters[i].code;
        // Offsets are given in the map's own unit and scaled by its factor: with a factor of
        // 0.3048, a false easting of 500000 becomes 152400. Other parameters stay as they are. The
        // values stand in the order of the class's parameters, so one index serves both.
        if (code == kFalseEasting || code == kFalseNorthing) values[i] *= unit.factor;
    }
    return MakeCounted<CBaseProjectedCS>(projectionClass, values, unit, base);
}

SCSUnitInfo GetCSUnitInfo(const CProjectionI& system) {
    const std::optional<SUnitInfo> unit = system.GetUnit();
    // An unknown system gets the default values of the structure, not an exception.
    if (!unit) return {};
    return {unit->IsAngular() ? SCSUnitInfo::angular : SCSUnitInfo::linear, unit->factor};
}
