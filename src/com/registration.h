#pragma once

#include <string>

#include "platform/com.h"

namespace com {

/// Tells the registry which classes hosts may make, and where they are.
HRESULT RegisterClasses();
/// Removes all that registration writes.
HRESULT UnregisterClasses();

/// The name by which the registry knows a class. REGDB_E_CLASSNOTREG for one that is not registered.
HRESULT GetProgID(const GUID& clsid, BSTR* id);

}  // namespace com
