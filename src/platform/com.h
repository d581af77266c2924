#pragma once

#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <new>
#include <string_view>
#include <type_traits>
#include <utility>

#include "platform/guid.h"

// The base types of COM, as components and their hosts share them on this system.

using HRESULT = int32_t;
inline constexpr HRESULT S_OK = 0;
inline constexpr HRESULT S_FALSE = 1;
inline constexpr HRESULT E_POINTER = static_cast<HRESULT>(0x80004003);
inline constexpr HRESULT E_NOTIMPL = static_cast<HRESULT>(0x80004001);
inline constexpr HRESULT E_NOINTERFACE = static_cast<HRESULT>(0x80004002);
inline constexpr HRESULT E_FAIL = static_cast<HRESULT>(0x80004005);
inline constexpr HRESULT E_OUTOFMEMORY = static_cast<HRESULT>(0x8007000E);
inline constexpr HRESULT E_INVALIDARG = static_cast<HRESULT>(0x80070057);
inline constexpr HRESULT CLASS_E_NOAGGREGATION = static_cast<HRESULT>(0x80040110);
inline constexpr HRESULT CLASS_E_CLASSNOTAVAILABLE = static_cast<HRESULT>(0x80040111);
inline constexpr HRESULT REGDB_E_CLASSNOTREG = static_cast<HRESULT>(0x80040154);
inline constexpr HRESULT DISP_E_BADVARTYPE = static_cast<HRESULT>(0x80020008);
inline constexpr HRESULT DISP_E_BADINDEX = static_cast<HRESULT>(0x8002000B);
inline constexpr HRESULT TYPE_E_LIBNOTREGISTERED = static_cast<HRESULT>(0x8002801D);

using VARIANT_BOOL = int16_t;
inline constexpr VARIANT_BOOL VARIANT_TRUE = -1;
inline constexpr VARIANT_BOOL VARIANT_FALSE = 0;

/// A time in days since 30 December 1899.
using DATE = double;

/// A text that its receiver frees, or null. Its length in bytes stands in front of it.
using BSTR = char16_t*;

/// Null when there is no memory for it.
inline BSTR AllocBstr(std::u16string_view text) {
    constexpr size_t kPrefix = 8;
    const size_t bytes = text.size() * sizeof(char16_t);
    if (bytes > UINT32_MAX) return nullptr;
    char* const block = static_cast<char*>(std::malloc(kPrefix + bytes + sizeof(char16_t)));
    if (!block) return nullptr;
    const uint32_t length = static_cast<uint32_t>(bytes);
    std::memcpy(block + kPrefix - sizeof length, &length, sizeof length);
    if (bytes > 0) std::memcpy(block + kPrefix, text.data(), bytes);
    std::memset(block + kPrefix + bytes, 0, sizeof(char16_t));
    return reinterpret_cast<BSTR>(block + kPrefix);
}
inline void FreeBstr(BSTR text) {
    if (text) std::free(reinterpret_cast<char*>(text) - 8);
}
/// In units. A text may have zeros in it.
inline size_t GetBstrLength(BSTR text) {
    if (!text) return 0;
    uint32_t bytes = 0;
    std::memcpy(&bytes, reinterpret_cast<const char*>(text) - sizeof bytes, sizeof bytes);
    return bytes / sizeof(char16_t);
}
/// Up to the first zero, as texts are read that hosts pass in.
inline std::u16string_view GetText(const char16_t* text) {
    return text ? std::u16string_view(text) : std::u16string_view();
}

struct IUnknown;

/// A value of one of several types. Methods take it by value, and which registers pass it depends on the
/// types in the union: with a double alone in a declaration of its own, a host would hand over 0.
struct VARIANT {
    enum Type : uint16_t {
        empty = 0,
        null = 1,
        int16 = 2,
        int32 = 3,
        real4 = 4,
        real8 = 5,
        currency = 6,  ///< an int64 of ten-thousandths
        date = 7,      ///< a real8
        bstr = 8,
        dispatch = 9,
        error = 10,
        boolean = 11,  ///< an int16
        unknown = 13,
        int8 = 16,
        uint8 = 17,
        uint16 = 18,
        uint32 = 19,
        int64 = 20,
        uint64 = 21,
        machineInt = 22,   ///< an int32
        machineUint = 23,  ///< a uint32
    };

    uint16_t type;
    uint16_t reserved[3];
    union {
        int8_t int8Value;
        uint8_t uint8Value;
        int16_t int16Value;
        uint16_t uint16Value;
        int32_t int32Value;
        uint32_t uint32Value;
        int64_t int64Value;
        uint64_t uint64Value;
        float real4Value;
        double real8Value;
        BSTR bstrValue;
        IUnknown* unknownValue;
    };
};

// Interfaces have no destructor: their objects delete themselves.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wnon-virtual-dtor"

struct IUnknown {
    static constexpr GUID iid = "00000000-0000-0000-C000-000000000046"_guid;
    virtual HRESULT QueryInterface(const GUID& id, void** object) = 0;
    virtual uint32_t AddRef() = 0;
    virtual uint32_t Release() = 0;
};

struct IClassFactory : IUnknown {
    static constexpr GUID iid = "00000001-0000-0000-C000-000000000046"_guid;
    virtual HRESULT CreateInstance(IUnknown* outer, const GUID& id, void** object) = 0;
    virtual HRESULT LockServer(int32_t isLocked) = 0;
};

/// For calls by name, which the objects of the routing component refuse.
struct IDispatch : IUnknown {
    static constexpr GUID iid = "00020400-0000-0000-C000-000000000046"_guid;
    virtual HRESULT GetTypeInfoCount(uint32_t* count) = 0;
    virtual HRESULT GetTypeInfo(uint32_t index, uint32_t locale, IUnknown** info) = 0;
    virtual HRESULT GetIDsOfNames(const GUID& reserved, char16_t** names, uint32_t count, uint32_t locale,
                                  int32_t* ids) = 0;
    virtual HRESULT Invoke(int32_t id, const GUID& reserved, uint32_t locale, uint16_t flags, void* arguments,
                           VARIANT* result, void* exception, uint32_t* badArgument) = 0;
};

struct ISupportErrorInfo : IUnknown {
    static constexpr GUID iid = "DF0B3D60-548F-101B-8E65-08002B2BD119"_guid;
    virtual HRESULT InterfaceSupportsErrorInfo(const GUID& id) = 0;
};

#pragma GCC diagnostic pop

/// Owns a reference on an object.
template <class Interface>
class ComPtr {
public:
    ComPtr() = default;
    ComPtr(std::nullptr_t) {}
    ComPtr(Interface* object) : object_(object) {
        if (object_) object_->AddRef();
    }
    ComPtr(const ComPtr& other) : ComPtr(other.object_) {}
    /// From an object to one of its interfaces.
    template <class Class>
    requires std::is_convertible_v<Class*, Interface*> ComPtr(ComPtr<Class> object)
        : object_(object.Detach()) {}
    ComPtr(ComPtr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    ~ComPtr() {
        if (object_) object_->Release();
    }
    ComPtr& operator=(ComPtr other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    Interface* Get() const { return object_; }
    Interface* operator->() const { return object_; }
    Interface& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }

    /// For methods that hand out an object with a reference.
    Interface** Put() {
        *this = nullptr;
        return &object_;
    }
    /// Gives the reference away.
    Interface* Detach() { return std::exchange(object_, nullptr); }
    /// Another interface of the object; empty when it has none of that kind.
    template <class Other>
    ComPtr<Other> Query() const {
        ComPtr<Other> other;
        void* found = nullptr;
        if (object_ && object_->QueryInterface(Other::iid, &found) == S_OK)
            *other.Put() = static_cast<Other*>(found);
        return other;
    }

private:
    Interface* object_ = nullptr;
};

/// Owns a text.
class Bstr {
public:
    Bstr() = default;
    Bstr(const Bstr&) = delete;
    Bstr& operator=(const Bstr&) = delete;
    ~Bstr() { FreeBstr(text_); }

    /// For methods that hand out a text.
    BSTR* Put() {
        FreeBstr(std::exchange(text_, nullptr));
        return &text_;
    }
    const char16_t* Get() const { return text_; }
    std::u16string_view View() const { return GetText(text_); }

private:
    BSTR text_ = nullptr;
};
