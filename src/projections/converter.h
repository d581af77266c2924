#pragma once

#include "framework/util/conversion.h"
#include "projections/coordinate_system.h"

/// The shortest way from the coordinates of one system to those of another. The converter keeps all it needs:
/// later changes of the systems do not reach it, and threads may share it. Throws CNotSupportedException when
/// a system is unknown or their datums are a shift apart.
CMyUnkPtr<CPrjConversionI> CreateCoordConverter(const CProjectionI& source, const CProjectionI& target);
