#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>

// Reference counting. The count of an object stands apart from the object: a counter implements CMyUnknownI,
// and every counted interface answers the counter behind it with GetUnknown. So one counter can keep a whole
// family of objects alive (a record and its values, a compound file and its sub-files).
//
//   CMyUnkPtr<T>        the counted reference: an object and the counter that keeps it alive
//   MakeCounted<T>(…)   a new object, deleted with its last reference
//   CMyUnkMember<T>     a counter to embed in a class that creates itself, or that has a parent
//
// The plain counters belong to one thread at a time; the CMyMt… counters may be shared between threads.

/// What a child needs of its parent: to be kept alive while the child is in use.
class CUnkParentI {
public:
    virtual void AddRef() = 0;
    virtual void Release() = 0;

protected:
    ~CUnkParentI() = default;
};

/// A reference count.
class CMyUnknownI : public CUnkParentI {
public:
    virtual int32_t GetRefCount() const = 0;

protected:
    ~CMyUnknownI() = default;
};

namespace counting {

class PlainCount {
public:
    int32_t Up() { return ++value_; }
    int32_t Down() { return --value_; }
    int32_t Get() const { return value_; }

private:
    int32_t value_ = 0;
};

class SharedCount {
public:
    int32_t Up() { return value_.fetch_add(1, std::memory_order_relaxed) + 1; }
    int32_t Down() { return value_.fetch_sub(1, std::memory_order_acq_rel) - 1; }
    int32_t Get() const { return value_.load(std::memory_order_acquire); }

private:
    std::atomic<int32_t> value_{0};
};

/// Counts and never deletes; for objects whose life is managed elsewhere.
template <class Count>
class Simple : public CMyUnknownI {
public:
    Simple() = default;
    Simple(const Simple&) = delete;
    Simple& operator=(const Simple&) = delete;

    void AddRef() override { count_.Up(); }
    void Release() override { count_.Down(); }
    int32_t GetRefCount() const final { return count_.Get(); }

protected:
    ~Simple() = default;

    Count count_;
};

/// Holds one reference on its parent while its own count is above 0.
template <class Count>
class WithParent : public Simple<Count> {
public:
    explicit WithParent(CUnkParentI* parent = nullptr) : parent_(parent) {}

    void AddRef() override {
        if (this->count_.Up() == 1 && parent_) parent_->AddRef();
    }
    void Release() override { Drop(); }

    /// Only while nothing refers to the object.
    void SetParent(CUnkParentI* parent) { parent_ = parent; }
    CUnkParentI* GetParent() const { return parent_; }

protected:
    ~WithParent() = default;

    /// True when the last reference has gone. The parent may be gone too then.
    bool Drop() {
        if (this->count_.Down() != 0) return false;
        if (parent_) parent_->Release();
        return true;
    }

private:
    CUnkParentI* parent_;
};

enum class Life { counted, kept };

/// The counter embedded in an Owner; deletes it with the last reference, unless it is kept. The parent is
/// released first, so the owner's destructor must not touch it.
template <class Owner, class Count>
class Member final : public WithParent<Count> {
public:
    explicit Member(Owner* owner, CUnkParentI* parent = nullptr, Life life = Life::counted)
        : WithParent<Count>(parent), owner_(owner), life_(life) {}

    void Release() override {
        const Life life = life_;
        if (this->Drop() && life == Life::counted) delete owner_;
    }

private:
    Owner* owner_;
    Life life_;
};

}  // namespace counting

using counting::Life;

using CMyUnknownSmpl = counting::Simple<counting::PlainCount>;
using CMyUnknownImpl = counting::WithParent<counting::PlainCount>;
template <class Owner>
using CMyUnkMember = counting::Member<Owner, counting::PlainCount>;

using CMyMtUnknownSmpl = counting::Simple<counting::SharedCount>;
using CMyMtUnknownImpl = counting::WithParent<counting::SharedCount>;
template <class Owner>
using CMyMtUnkMember = counting::Member<Owner, counting::SharedCount>;

/// The counted reference. Empty exactly when it has no counter; otherwise it holds one reference on it.
template <class T>
class CMyUnkPtr {
public:
    CMyUnkPtr() = default;
    CMyUnkPtr(std::nullptr_t) {}

    /// Refers to an object through its own counter.
    explicit CMyUnkPtr(T* object) : CMyUnkPtr(object ? object->GetUnknown() : nullptr, object) {}

    /// Refers to an object that another object's counter keeps alive.
    CMyUnkPtr(CMyUnknownI* counter, T* object) : counter_(counter), object_(counter ? object : nullptr) {
        if (counter_) counter_->AddRef();
    }

    CMyUnkPtr(const CMyUnkPtr& other) : CMyUnkPtr(other.counter_, other.object_) {}
    CMyUnkPtr(CMyUnkPtr&& other) noexcept
        : counter_(std::exchange(other.counter_, nullptr)), object_(std::exchange(other.object_, nullptr)) {}

    template <class U>
    requires std::convertible_to<U*, T*> CMyUnkPtr(const CMyUnkPtr<U>& other)
        : CMyUnkPtr(other.GetCounter(), other.Get()) {}
    template <class U>
    requires(std::convertible_to<U*, T*> && !std::same_as<U, T>) CMyUnkPtr(CMyUnkPtr<U>&& other)
    noexcept : object_(other.Get()) { counter_ = other.Detach(); }

    ~CMyUnkPtr() { Release(); }

    // By value: the old object goes last, so `p = p->next` reads `next` while its owner still lives.
    CMyUnkPtr& operator=(CMyUnkPtr other) noexcept {
        std::swap(counter_, other.counter_);
        std::swap(object_, other.object_);
        return *this;
    }
    void Assign(const CMyUnkPtr& other) { *this = other; }

    void Release() {
        object_ = nullptr;
        if (CMyUnknownI* counter = std::exchange(counter_, nullptr)) counter->Release();
    }

    /// Gives the reference up without releasing it; the caller owes one Release.
    [[nodiscard]] CMyUnknownI* Detach() {
        object_ = nullptr;
        return std::exchange(counter_, nullptr);
    }

    T* Get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    CMyUnknownI* GetCounter() const { return counter_; }
    explicit operator bool() const { return counter_ != nullptr; }

    friend bool operator==(const CMyUnkPtr& a, const CMyUnkPtr& b) { return a.object_ == b.object_; }

private:
    CMyUnknownI* counter_ = nullptr;
    T* object_ = nullptr;
};

/// Makes a plain class counted: a T with a counter of its own, deleted with its last reference.
template <class T>
class CMyUnkWrap final : public T {
public:
    template <class... Args>
    explicit CMyUnkWrap(Args&&... args) : T(std::forward<Args>(args)...) {}

    // Overrides T's operation of this name where T is a counted interface.
    CMyUnknownI* GetUnknown() { return &counter_; }

private:
    CMyUnkMember<CMyUnkWrap> counter_{this};
};

/// A new counted T with its first reference.
template <class T, class... Args>
CMyUnkPtr<T> MakeCounted(Args&&... args) {
    auto* object = new CMyUnkWrap<T>(std::forward<Args>(args)...);
    return CMyUnkPtr<T>(object->GetUnknown(), object);
}

/// A counter for an object that is owned elsewhere; it disappears with its last reference. An owning proxy
/// takes the object with it.
template <class T>
class CMyUnkProxy final : public CMyUnknownImpl {
public:
    explicit CMyUnkProxy(T* object, CUnkParentI* parent = nullptr)
        : CMyUnknownImpl(parent), object_(object) {}
    explicit CMyUnkProxy(std::unique_ptr<T> object, CUnkParentI* parent = nullptr)
        : CMyUnknownImpl(parent), object_(object.get()), owned_(std::move(object)) {}

    void Release() override {
        if (Drop()) delete this;
    }
    T* Get() const { return object_; }

private:
    ~CMyUnkProxy() = default;

    T* object_;
    std::unique_ptr<T> owned_;
};

/// Forwards a child's references to a counter.
class CUnkPIm2 final : public CUnkParentI {
public:
    explicit CUnkPIm2(CMyUnknownI* counter = nullptr) : counter_(counter) {}
    void Set(CMyUnknownI* counter) { counter_ = counter; }

    void AddRef() override {
        if (counter_) counter_->AddRef();
    }
    void Release() override {
        if (counter_) counter_->Release();
    }

private:
    CMyUnknownI* counter_;
};

/// A parent that counts its references child by child.
template <class Child>
class CUnkPP {
public:
    virtual void AddRef(Child* child) = 0;
    virtual void Release(Child* child) = 0;
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CUnkPP() = default;
};

/// Tells such a parent which child is in use.
template <class Child>
class CUnkPIm1 final : public CUnkParentI {
public:
    CUnkPIm1(CUnkPP<Child>* parent, Child* child) : parent_(parent), child_(child) {}

    void AddRef() override { parent_->AddRef(child_); }
    void Release() override { parent_->Release(child_); }

private:
    CUnkPP<Child>* parent_;
    Child* child_;
};

/// Base of the network's data blocks, readers and caches: counts for itself, or lets an outer object count.
class CInterfaceObjectI {
public:
    CInterfaceObjectI() = default;
    CInterfaceObjectI(const CInterfaceObjectI&) = delete;
    CInterfaceObjectI& operator=(const CInterfaceObjectI&) = delete;
    virtual ~CInterfaceObjectI() = default;

    virtual CInterfaceObjectI* SetOuter(CInterfaceObjectI* outer) { return outer_ = outer; }
    virtual uint32_t AddRef() { return outer_ ? outer_->AddRef() : ++count_; }
    virtual uint32_t Release() {
        if (outer_) return outer_->Release();
        if (count_ == 0) return 0;
        const uint32_t left = --count_;
        if (left == 0) DeleteThis();
        return left;
    }
    virtual void DeleteThis() { delete this; }

private:
    uint32_t count_ = 0;
    CInterfaceObjectI* outer_ = nullptr;
};
