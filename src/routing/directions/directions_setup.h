#pragma once

#include "directions/network/dir_setup.h"
#include "tables/descriptors/directions_descriptor.h"

// Where a dataset keeps what directions need.

/// As its descriptor says, for each of its locales. CNotSupportedException when that is not there. What holds
/// everywhere is current afterwards.
CDirSetupLocaleIm CreateDirSetup(CDirDataDescriptor& directions);
/// That of all ini datasets.
CDirSetupLocaleIm CreateIniDirSetup();
