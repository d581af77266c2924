#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "projections/coordinate_system.h"

// A dataset keeps its coordinate system beside its data file: as a projection text or, in older datasets, as
// a stored system in an archive.

/// The projection text of a data file: its name with ".tgx.prj", else with ".prj" in place of everything from
/// the first "." on. None when there is neither.
std::optional<std::u16string> FindProjectionFile(std::u16string_view dataPath);

/// The system of a data file, empty when there is none. A text that can be read, but asks for something the
/// system does not have, gives a CUnknownCS. Throws kXJMissing for a projection text that cannot be read, and
/// what the archive reports.
CMyUnkPtr<CProjectionI> LoadDatasetProjection(std::u16string_view dataPath);
