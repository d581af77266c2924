/*
 * Builds coordinate systems directly from codes and values, for tests to compare with or to
 * convert points.
 */
#pragma once

#include "projections/coordinate_system.h"

/// A map with the parameters of its class in their order.
inline CMyUnkPtr<CProjectionI> MakeMap(ProjectionKind kind, const ParamValues& values,
                                       uint32_t datum = kDatumWgs84, uint32_t unit = kMetre) {
    // Kind and datum must be known ones, as both lookups are dereferenced unchecked. False origins
    // are in metres, whatever the unit.
    return MakeCounted<CBaseProjectedCS>(*FindProjectionClass(kind), values, SUnitInfo(unit),
                                         MakeCounted<CGeographicCS>(*GetDatumRow(datum)));
}

inline CMyUnkPtr<CProjectionI> MakeGeographic(uint32_t datum = kDatumWgs84, double primeMeridian = 0.0,
                                              uint32_t unit = kDegree) {
    return MakeCounted<CGeographicCS>(*GetDatumRow(datum), primeMeridian, SUnitInfo(unit));
}
