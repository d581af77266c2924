/*
 * Writes coordinate systems to an archive and reads them back. LoadCSFromArchive takes the class
 * name from the stream, and that name decides between the current record and an older one. The
 * Save methods write the fields behind the name in just the order in which ReadSystem and its
 * helpers take them, so both sides must change together. Tags, codes and ranges are checked while
 * reading, before a system is built from them.
 */
#include "projections/stored_system.h"

#include "framework/files/file_archive.h"
#include "framework/object/error.h"

// A stored system, all numbers little-endian:
//
//   geographic   class tag, datum code, transform tag, prime meridian (f64), unit code
//   unknown      class tag, transform tag
//   projected    class tag, geographic system, map (see SMapRecord)
//
// Older records are named otherwise. Those of projected systems are the map alone, the others are empty.

namespace {

// Save writes these tags and the readers insist on them, so a changed value makes existing records
// unreadable.
constexpr uint32_t kGeographicTransformTag = 0xFEE54CDE;
constexpr uint32_t kUnknownTransformTag = 0x22E54CD8;

void ExpectTag(XJ::CCoreLoadArcI& archive, uint32_t tag) {
    RequireWellFormed(ReadOrThrow<uint32_t>(archive) == tag);
}

SUnitInfo ReadUnit(XJ::CCoreLoadArcI& archive, bool angular) {
    const auto code = ReadOrThrow<uint32_t>(archive);
    // An unknown code fails at the first test. The second keeps degrees and the like out of a map,
    // and lengths out of a geographic system.
    RequireWellFormed(GetUnitRow(code) && IsAngularUnit(code) == angular);
    return SUnitInfo(code);
}

// Reads its own class tag, because the record stands alone as well as inside a projected system.
CMyUnkPtr<CGeographicCS> ReadGeographic(XJ::CCoreLoadArcI& archive) {
    ExpectTag(archive, FindProjectionClass(kGeographic)->recordTag);
    const SDatumRow* datum = GetDatumRow(ReadOrThrow<uint32_t>(archive));
    Require(datum, kXJUnexpected);
    ExpectTag(archive, kGeographicTransformTag);
    const auto primeMeridian = ReadOrThrow<double>(archive);
    // A meridian out of range counts as not supported, not as a malformed record.
    if (!IsInRange(ParamRange::longitude, primeMeridian)) ThrowNotSupportedException();
    return MakeCounted<CGeographicCS>(*datum, primeMeridian, ReadUnit(archive, true));
}

// The initial unit and datum hold for older records, which may name neither.
struct Map {
    ParamValues values;
    SUnitInfo unit{kMile};
    DatumCode datum = kDatumWgs84;  ///< for records without a geographic system
};

Map ReadMap(XJ::CCoreLoadArcI& archive, const CProjectionClass& projectionClass) {
    const SMapRecord& record = projectionClass.record;
    Map map;
    // Values that an older layout lacks, such as false origins, keep their initial ones.
    map.values = projectionClass.InitialValues();
    size_t stored = record.oldValues;
    size_t next = 0;
    // The first number decides the layout. It is one of the two markers, or else it is already a
    // value.
    const auto first = ReadOrThrow<double>(archive);
    if (first == record.marker) {
        stored = record.order.size();
    } else if (first == record.datumMarker) {
        const auto datum = ReadOrThrow<uint32_t>(archive);
        RequireWellFormed(datum < record.datums.size());
        map.datum = record.datums[datum];
    } else if (stored > 0) {
        // Without a marker the number just read is the first value. If oldValues is 2, it goes to
        // order[0], next becomes 1, and the loop below reads only one more.
        map.values[record.order[next++]] = first;
    }
    for (; next < stored; ++next)
        map.values[record.order[next]] = ReadOrThrow<double>(archive);
    if (first == record.marker) map.unit = ReadUnit(archive, false);
    // Checked only now, when all values are in place, whichever layout they came from.
    RequireWellFormed(projectionClass.AreInRange(map.values));
    return map;
}

CMyUnkPtr<CProjectionI> ReadSystem(XJ::CCoreLoadArcI& archive, const CProjectionClass& projectionClass) {
    // Has to come before ExpectTag, as ReadGeographic reads the same tag itself.
    if (projectionClass.kind == kGeographic) return ReadGeographic(archive);
    ExpectTag(archive, projectionClass.recordTag);
    if (projectionClass.kind == kUnknownProjection) {
        ExpectTag(archive, kUnknownTransformTag);
        return MakeCounted<CUnknownCS>();
    }
    // The base lies in front of the map in the stream, so these two reads must keep their order.
    const CMyUnkPtr<CGeographicCS> base = ReadGeographic(archive);
    const Map map = ReadMap(archive, projectionClass);
    return MakeCounted<CBaseProjectedCS>(projectionClass, map.values, map.unit, base);
}

// Geographic and unknown systems take nothing from the archive here, for their older records end
// with the name.
CMyUnkPtr<CProjectionI> ReadOldSystem(XJ::CCoreLoadArcI& archive, const CProjectionClass& projectionClass) {
    if (projectionClass.kind == kGeographic) return MakeCounted<CGeographicCS>(*GetDatumRow(kDatumWgs84));
    if (projectionClass.kind == kUnknownProjection) return MakeCounted<CUnknownCS>();
    const Map map = ReadMap(archive, projectionClass);
    return MakeCounted<CBaseProjectedCS>(projectionClass, map.values, map.unit,
                                         MakeCounted<CGeographicCS>(*GetDatumRow(map.datum)));
}

}  // namespace

void CUnknownCS::Save(XJ::CCoreSaveArcI& archive) const {
    WriteNumber(archive, GetClass().recordTag);
    WriteNumber(archive, kUnknownTransformTag);
}

void CGeographicCS::Save(XJ::CCoreSaveArcI& archive) const {
    WriteNumber(archive, GetClass().recordTag);
    WriteNumber(archive, datum_->code);
    WriteNumber(archive, kGeographicTransformTag);
    WriteNumber(archive, GetTransform().FindParam(kPrimeMeridian)->GetValue());
    WriteNumber(archive, GetTransform().GetUnit().code);
}

void CBaseProjectedCS::Save(XJ::CCoreSaveArcI& archive) const {
    WriteNumber(archive, GetClass().recordTag);
    // Writes the complete geographic record with its own tag, as ReadGeographic expects it.
    base_->Save(archive);
    const SMapRecord& record = GetClass().record;
    const ParamValues values = GetTransform().GetValues();
    // The marker announces the current layout, so all values of the order and the unit must
    // follow. The older layouts are read but not written.
    WriteNumber(archive, record.marker);
    // The order holds indices into the values: an order of 2, 0, 1 would store values[2] first.
    // ReadMap undoes this with the same table.
    for (const uint8_t index : record.order)
        WriteNumber(archive, values[index]);
    WriteNumber(archive, GetTransform().GetUnit().code);
}

CMyUnkPtr<CProjectionI> LoadCSFromArchive(XJ::CCoreLoadArcI& archive) {
    const CMyString name = ReadTextToString(archive);
    for (const CProjectionClass& projectionClass : GetProjectionClasses()) {
        if (name == projectionClass.className) return ReadSystem(archive, projectionClass);
        if (name == projectionClass.legacyName) return ReadOldSystem(archive, projectionClass);
    }
    // Reached when no class has the name, under its current or its older form.
    ThrowStreamOverrun();
}
