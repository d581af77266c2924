#pragma once

#include <stdexcept>
#include <string>

#include <dlfcn.h>

#include "com/ktrouter.h"

/// The routing component. Once it is loaded, it stays in the process.
class ComLibrary {
public:
    /// Throws std::runtime_error when there is no such component.
    explicit ComLibrary(const std::string& file) : library_(dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL)) {
        if (!library_) throw std::runtime_error(dlerror());
        getClassObject_ = reinterpret_cast<decltype(getClassObject_)>(dlsym(library_, "DllGetClassObject"));
        canUnload_ = reinterpret_cast<decltype(canUnload_)>(dlsym(library_, "DllCanUnloadNow"));
        if (getClassObject_ && canUnload_) return;
        dlclose(library_);
        throw std::runtime_error(file + " is no component");
    }
    ComLibrary(const ComLibrary&) = delete;
    ComLibrary& operator=(const ComLibrary&) = delete;
    ~ComLibrary() { dlclose(library_); }

    /// A new object of a class in ktclass. Throws std::runtime_error when it cannot be made.
    template <class Record>
    ComPtr<typename Record::Interface> Create() const {
        using Interface = typename Record::Interface;
        ComPtr<IClassFactory> factory;
        ComPtr<Interface> object;
        if (void* found = nullptr; getClassObject_(Record::clsid, IClassFactory::iid, &found) == S_OK)
            *factory.Put() = static_cast<IClassFactory*>(found);
        if (void* made = nullptr; factory && factory->CreateInstance(nullptr, Interface::iid, &made) == S_OK)
            *object.Put() = static_cast<Interface*>(made);
        if (!object) throw std::runtime_error("the component cannot make an object that is needed");
        return object;
    }
    /// Whether no object of the component is left.
    bool IsUnused() const { return canUnload_() == S_OK; }

private:
    void* library_;
    HRESULT (*getClassObject_)(const GUID&, const GUID&, void**);
    HRESULT (*canUnload_)();
};

/// An object of the host's own, such as a sink. Nobody counts its references, so it must outlive whatever
/// holds it.
template <class Interface>
class HostObject : public Interface {
public:
    HRESULT QueryInterface(const GUID&, void**) override { return E_NOINTERFACE; }
    uint32_t AddRef() override { return 2; }
    uint32_t Release() override { return 1; }
    HRESULT GetTypeInfoCount(uint32_t*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(uint32_t, uint32_t, IUnknown**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(const GUID&, char16_t**, uint32_t, uint32_t, int32_t*) override {
        return E_NOTIMPL;
    }
    HRESULT Invoke(int32_t, const GUID&, uint32_t, uint16_t, void*, VARIANT*, void*, uint32_t*) override {
        return E_NOTIMPL;
    }

protected:
    ~HostObject() = default;
};
