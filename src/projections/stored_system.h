#pragma once

#include "framework/files/core_file.h"
#include "projections/coordinate_system.h"

/// Reads a class name and the record behind it, in the present form or an older one. Throws CArchiveException
/// for anything malformed.
CMyUnkPtr<CProjectionI> LoadCSFromArchive(XJ::CCoreLoadArcI& archive);
