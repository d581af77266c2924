#include "com/class_object.h"
#include "com/object.h"

// What hosts find by name in the component.
#define EXPORT extern "C" __attribute__((visibility("default")))

EXPORT HRESULT DllGetClassObject(const GUID& clsid, const GUID& id, void** object) {
    return com::GetClassObject(clsid, id, object);
}

EXPORT HRESULT DllCanUnloadNow() {
    return com::ModuleLock::IsFree() ? S_OK : S_FALSE;
}
