#pragma once

#include <atomic>
#include <type_traits>

#include "com/guard.h"
#include "com/ktrouter.h"

namespace com {

/// Counts what keeps the component loaded: live objects and the locks of hosts.
class ModuleLock {
public:
    ModuleLock() { ++count_; }
    ModuleLock(const ModuleLock&) = delete;
    ModuleLock& operator=(const ModuleLock&) = delete;
    ~ModuleLock() { --count_; }

    static void Add(int32_t locks) { count_ += locks; }
    static bool IsFree() { return count_ == 0; }

private:
    static inline std::atomic<int32_t> count_ = 0;
};

/// Tells the class of its owner, which it keeps alive. Made anew whenever somebody asks for it.
class ClassIDTearOff final : public IClassID {
public:
    ClassIDTearOff(IUnknown& owner, const GUID& clsid) : owner_(&owner), clsid_(clsid) {}

    HRESULT QueryInterface(const GUID& id, void** object) override {
        return owner_->QueryInterface(id, object);
    }
    uint32_t AddRef() override { return ++references_; }
    uint32_t Release() override;

    HRESULT get_CLSID(GUID* id) override;
    HRESULT get_ProgID(BSTR* id) override;

private:
    std::atomic<uint32_t> references_ = 0;
    ComPtr<IUnknown> owner_;
    GUID clsid_;
};

/// Refuses callers that look methods up by their names: this needs a type library, and there is none.
template <class Interface>
class DispatchImpl : public Interface {
public:
    HRESULT GetTypeInfoCount(uint32_t* count) final {
        if (!count) return E_POINTER;
        *count = 1;
        return S_OK;
    }
    HRESULT GetTypeInfo(uint32_t index, uint32_t /*locale*/, IUnknown** info) final {
        if (index != 0) return DISP_E_BADINDEX;
        return info ? TYPE_E_LIBNOTREGISTERED : E_POINTER;
    }
    HRESULT GetIDsOfNames(const GUID&, char16_t**, uint32_t, uint32_t, int32_t*) final {
        return TYPE_E_LIBNOTREGISTERED;
    }
    HRESULT Invoke(int32_t, const GUID&, uint32_t, uint16_t, void*, VARIANT*, void*, uint32_t*) final {
        return TYPE_E_LIBNOTREGISTERED;
    }
};

/// Whether an interface has methods for such callers at all.
template <class Interface>
inline constexpr bool kHasDispatch = std::is_base_of_v<IDispatch, Interface>;

/// What all objects of the component have in common. `Record` is the class in ktclass, `kNoErrorInfo` the
/// answer of ISupportErrorInfo for other interfaces than the class's main one, and `Main` that one or its
/// successor. Any thread may hold an object, and look at what a search has found.
///
/// An object can be a part of an outer one. Its interfaces then belong to the outer object, which alone holds
/// the part itself.
template <class Record, HRESULT kNoErrorInfo, class Main, class... Others>
class ComObject : public std::conditional_t<kHasDispatch<Main>, DispatchImpl<Main>, Main>,
                  public ISupportErrorInfo,
                  public Others... {
public:
    ComObject() = default;
    ComObject(const ComObject&) = delete;
    ComObject& operator=(const ComObject&) = delete;

    HRESULT QueryInterface(const GUID& id, void** object) final { return owner_->QueryInterface(id, object); }
    uint32_t AddRef() final { return owner_->AddRef(); }
    uint32_t Release() final { return owner_->Release(); }

    HRESULT InterfaceSupportsErrorInfo(const GUID& id) final {
        return id == Record::Interface::iid ? S_OK : kNoErrorInfo;
    }

    /// Makes this a part of an outer object, and answers what that holds.
    IUnknown& JoinOuter(IUnknown& outer) {
        owner_ = &outer;
        return self_;
    }

protected:
    virtual ~ComObject() = default;

private:
    class Self final : public IUnknown {
    public:
        explicit Self(ComObject& object) : object_(object) {}

        HRESULT QueryInterface(const GUID& id, void** found) override {
            if (!found) return E_POINTER;
            const bool isPart = object_.owner_ != this;
            IUnknown* const answer = isPart && id == IUnknown::iid ? this : object_.Find(id);
            *found = answer;
            if (!answer) return E_NOINTERFACE;
            answer->AddRef();
            return S_OK;
        }
        uint32_t AddRef() override { return ++references_; }
        uint32_t Release() override {
            const uint32_t left = --references_;
            if (left == 0) delete &object_;
            return left;
        }

    private:
        ComObject& object_;
        std::atomic<uint32_t> references_ = 0;
    };

    IUnknown* Find(const GUID& id) {
        Main* const main = this;
        if (id == IUnknown::iid || (kHasDispatch<Main> && id == IDispatch::iid)) return main;
        if (id == IClassID::iid) return new (std::nothrow) ClassIDTearOff(*main, Record::clsid);
        IUnknown* found = nullptr;
        FindIn<Main>(id, found);
        FindIn<ISupportErrorInfo>(id, found);
        (FindIn<Others>(id, found), ...);
        return found;
    }
    template <class Interface>
    void FindIn(const GUID& id, IUnknown*& found) {
        if (HasId<Interface>(id)) found = static_cast<Interface*>(this);
    }
    /// An interface shares its table with all those that it succeeds.
    template <class Interface>
    static constexpr bool HasId(const GUID& id) {
        if constexpr (requires { typename Interface::Base; }) {
            static_assert(!HasId<typename Interface::Base>(Interface::iid),
                          "By the id of an older interface, hosts would get a table without the new methods");
            if (HasId<typename Interface::Base>(id)) return true;
        }
        return id == Interface::iid;
    }

    ModuleLock lock_{};
    Self self_{*this};
    IUnknown* owner_ = &self_;
};

template <class Class, class... Arguments>
ComPtr<Class> Make(Arguments&&... arguments) {
    return ComPtr<Class>(new Class(std::forward<Arguments>(arguments)...));
}

// Properties. Getters refuse a null out-pointer.

template <class Value, class Field>
HRESULT Take(const Value& value, Field& field) {
    field = value;
    return S_OK;
}
template <class Value, class Out>
HRESULT Give(const Value& value, Out* out) {
    if (!out) return E_POINTER;
    *out = value;
    return S_OK;
}
template <class Interface>
HRESULT Give(const ComPtr<Interface>& object, Interface** out) {
    if (!out) return E_POINTER;
    *out = ComPtr<Interface>(object).Detach();
    return S_OK;
}
/// Answers that there is no such object.
template <class Interface>
HRESULT Refuse(Interface** out, HRESULT reason = E_FAIL) {
    if (!out) return E_POINTER;
    *out = nullptr;
    return reason;
}
/// An item by its index, as hosts count; null when there is none.
template <class List>
auto* FindItem(List& list, int32_t index) {
    return index >= 0 && static_cast<size_t>(index) < list.size() ? &list[static_cast<size_t>(index)]
                                                                  : nullptr;
}
/// Holds an object from the first request for it on. Threads that ask at once get the same one. There is no
/// lock: those that draw the lines of one route would wait for each other.
template <class Interface>
class KeptObject {
public:
    KeptObject() = default;
    KeptObject(const KeptObject&) = delete;
    KeptObject& operator=(const KeptObject&) = delete;
    ~KeptObject() {
        if (Interface* const object = object_) object->Release();
    }

    template <class MakeObject>
    ComPtr<Interface> Get(MakeObject make) {
        Interface* object = object_;
        if (!object) {
            ComPtr<Interface> made = make();
            if (object_.compare_exchange_strong(object, made.Get())) object = made.Detach();
        }
        return object;
    }

private:
    std::atomic<Interface*> object_ = nullptr;
};
/// Hands out the same object every time. It is made for the first request; after a failure, for the next one.
template <class Interface, class MakeObject>
HRESULT GiveKept(KeptObject<Interface>& kept, Interface** out, MakeObject make, HRESULT failure = E_FAIL) {
    if (!out) return E_POINTER;
    *out = nullptr;
    return ComGuard([&] { return Give(kept.Get(make), out); }, failure);
}
inline HRESULT GiveText(std::u16string_view text, BSTR* out) {
    if (!out) return E_POINTER;
    *out = AllocBstr(text);
    return *out ? S_OK : E_OUTOFMEMORY;
}

}  // namespace com
