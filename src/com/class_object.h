#pragma once

#include "platform/com.h"

namespace com {

/// The factory of a class that hosts may make.
HRESULT GetClassObject(const GUID& clsid, const GUID& id, void** object);

}  // namespace com
