/*
 * Hands out the factories through which clients make the component's objects. GetClassObject
 * searches a fixed table for the class id, and the factory it finds passes CreateInstance on to
 * the CreateObject of its class. References to factories and server locks both end up in
 * ModuleLock, so holding either counts there as use of the component.
 */
#include "com/class_object.h"

#include <atomic>

#include "com/places/stop.h"
#include "com/router/drive_time.h"
#include "com/router/router_factory.h"
#include "com/settings/barriers.h"
#include "com/settings/restriction.h"

namespace com {

namespace {

/// Lives as long as the component, which its clients keep loaded. Any thread may use it.
class ClassFactory final : public IClassFactory {
public:
    using Create = HRESULT (*)(IUnknown* outer, const GUID& id, void** object);
    constexpr ClassFactory(const GUID& clsid, Create create) : clsid_(clsid), create_(create) {}

    const GUID& GetClass() const { return clsid_; }

    HRESULT QueryInterface(const GUID& id, void** object) override {
        if (!object) return E_POINTER;
        *object = nullptr;
        if (id != IUnknown::iid && id != IClassFactory::iid) return E_NOINTERFACE;
        AddRef();
        *object = static_cast<IClassFactory*>(this);
        return S_OK;
    }
    // Only the step from 0 to 1 reaches ModuleLock, and Release takes it back at the step to 0, so
    // three references count there as one. Nothing is deleted at 0, since the factories are
    // static.
    uint32_t AddRef() override {
        if (references_++ == 0) ModuleLock::Add(1);
        return references_;
    }
    uint32_t Release() override {
        const uint32_t left = --references_;
        if (left == 0) ModuleLock::Add(-1);
        return left;
    }
    HRESULT CreateInstance(IUnknown* outer, const GUID& id, void** object) override {
        if (!object) return E_POINTER;
        *object = nullptr;
        // An object that joins an outer one must first hand out its own IUnknown, by which the
        // outer one controls it.
        if (outer && id != IUnknown::iid) return CLASS_E_NOAGGREGATION;
        return ComGuard([&] { return create_(outer, id, object); }, E_OUTOFMEMORY);
    }
    HRESULT LockServer(int32_t isLocked) override {
        // Nothing pairs these calls here: a client must unlock as often as it locks.
        ModuleLock::Add(isLocked ? 1 : -1);
        return S_OK;
    }

private:
    GUID clsid_;
    Create create_;
    std::atomic<uint32_t> references_ = 0;
};

template <class Class>
HRESULT CreateObject(IUnknown* outer, const GUID& id, void** object) {
    // The pointer from Make lasts until the end of the statement, so the object outlives the query
    // and stays only if the query added a reference.
    if (!outer) return Make<Class>()->QueryInterface(id, object);
    return (new Class)->JoinOuter(*outer).QueryInterface(id, object);
}

ClassFactory factories[] = {
    {ktclass::Point::clsid, CreateObject<Point>},
    {ktclass::NetBarrier::clsid, CreateObject<NetBarrier>},
    {ktclass::Stop::clsid, CreateObject<Stop>},
    {ktclass::StopsCollection::clsid, CreateObject<StopsCollection>},
    {ktclass::RouterFactory::clsid, CreateObject<RouterFactory>},
    {ktclass::Restriction::clsid, CreateObject<Restriction>},
    {ktclass::KTDTInput::clsid, CreateObject<KTDTInput>},
};

}  // namespace

// An unknown class gives CLASS_E_CLASSNOTAVAILABLE, a known one asked for another interface
// E_NOINTERFACE; *object is null after both.
HRESULT GetClassObject(const GUID& clsid, const GUID& id, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    for (ClassFactory& factory : factories)
        if (factory.GetClass() == clsid) return factory.QueryInterface(id, object);
    return CLASS_E_CLASSNOTAVAILABLE;
}

}  // namespace com
