#pragma once

#include <stdexcept>
#include <string>

#include "com/ktrouter.h"

/// The routing component, loaded into this process.
class ComLibrary {
public:
    /// Throws std::runtime_error when there is no such component.
    explicit ComLibrary(const std::string& file);
    ComLibrary(const ComLibrary&) = delete;
    ComLibrary& operator=(const ComLibrary&) = delete;
    /// Its objects must be gone.
    ~ComLibrary();

    /// A new object of a class in ktclass. Throws std::runtime_error when it cannot be made.
    template <class Record>
    ComPtr<typename Record::Interface> Create() const {
        using Interface = typename Record::Interface;
        ComPtr<Interface> object;
        *object.Put() = static_cast<Interface*>(CreateObject(Record::clsid, Interface::iid));
        return object;
    }
    /// Whether no object of the component is left.
    bool IsUnused() const { return canUnload_() == S_OK; }

private:
    void* CreateObject(const GUID& clsid, const GUID& iid) const;

    void* library_;
    HRESULT (*getClassObject_)(const GUID&, const GUID&, void**);
    HRESULT (*canUnload_)();
};
