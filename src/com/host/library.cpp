/*
 * Loads a component from a shared library and makes its objects through the class factories that
 * its DllGetClassObject hands out.
 */
#include "com/host/library.h"

#include <dlfcn.h>

ComLibrary::ComLibrary(const std::string& file) : library_(dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL)) {
    if (!library_) throw std::runtime_error(dlerror());
    getClassObject_ = reinterpret_cast<decltype(getClassObject_)>(dlsym(library_, "DllGetClassObject"));
    canUnload_ = reinterpret_cast<decltype(canUnload_)>(dlsym(library_, "DllCanUnloadNow"));
    if (getClassObject_ && canUnload_) return;
    // No destructor runs when a constructor throws, so the library must be closed here.
    dlclose(library_);
    throw std::runtime_error(file + " is no component");
}

ComLibrary::~ComLibrary() {
    dlclose(library_);
}

void* ComLibrary::CreateObject(const GUID& clsid, const GUID& iid) const {
    void* found = nullptr;
    if (getClassObject_(clsid, IClassFactory::iid, &found) == S_OK) {
        // Takes over the reference that came with the factory, which is thus released on return
        // and on failure alike.
        ComPtr<IClassFactory> factory;
        *factory.Put() = static_cast<IClassFactory*>(found);
        void* object = nullptr;
        if (factory->CreateInstance(nullptr, iid, &object) == S_OK) return object;
    }
    throw std::runtime_error("the component cannot make an object that is needed");
}
