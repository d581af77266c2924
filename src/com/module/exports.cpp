#include "com/class_object.h"
#include "com/object.h"
#include "com/registration.h"

// What hosts find by name in the component.
#define EXPORT extern "C" __attribute__((visibility("default")))

EXPORT HRESULT DllGetClassObject(const GUID& clsid, const GUID& id, void** object) {
    return com::GetClassObject(clsid, id, object);
}

EXPORT HRESULT DllCanUnloadNow() {
    return com::ModuleLock::IsFree() ? S_OK : S_FALSE;
}

// Installers that register whatever they find leave the registry alone; hosts use the two functions below.
EXPORT HRESULT DllRegisterServer() {
    return S_OK;
}

EXPORT HRESULT DllUnregisterServer() {
    return S_OK;
}

EXPORT HRESULT keluDllRegisterServer() {
    return com::RegisterClasses();
}

EXPORT HRESULT keluDllUnregisterServer() {
    return com::UnregisterClasses();
}
