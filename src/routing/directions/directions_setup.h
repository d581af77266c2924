#pragma once

#include <string_view>

#include "directions/network/dir_setup.h"
#include "tables/descriptors/directions_descriptor.h"

// Where a dataset keeps what directions need.

/// Reads it from the descriptor, for each locale. Throws when something that directions need is missing.
CDirSetupLocaleIm CreateDirSetup(const CDirDataDescriptor& directions);
/// All ini datasets keep it in the same places, but for their tables of features.
CDirSetupLocaleIm CreateIniDirSetup(std::u16string_view datasetPath);
