#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <utility>

// Reference counting. The count of an object stands apart from the object: a counter implements CMyUnknownI,
// and every counted interface answers the counter behind it with GetUnknown. So one counter can keep a whole
// family of objects alive: a reference to a part of an object counts on the whole.
//
//   CMyUnkPtr<T>          the counted reference: an object and the counter that keeps it alive
//   MakeCounted<T>(…)     a new object, deleted with its last reference; one thread at a time uses it
//   MakeMtCounted<T>(…)   the same for objects that threads share

/// A reference count.
class CMyUnknownI {
public:
    virtual void AddRef() = 0;
    virtual void Release() = 0;
    virtual int32_t GetRefCount() const = 0;

protected:
    ~CMyUnknownI() = default;
};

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
    CMyUnkPtr(const CMyUnkPtr<U>& other) requires std::convertible_to<U*, T*>
        : CMyUnkPtr(other.counter_, other.object_) {}
    template <class U>
    CMyUnkPtr(CMyUnkPtr<U>&& other) noexcept requires std::convertible_to<U*, T*>
        : counter_(std::exchange(other.counter_, nullptr)), object_(std::exchange(other.object_, nullptr)) {}

    ~CMyUnkPtr() { Release(); }

    // By value: the old object goes last, so `p = p->next` reads `next` while its owner still lives.
    CMyUnkPtr& operator=(CMyUnkPtr other) noexcept {
        std::swap(counter_, other.counter_);
        std::swap(object_, other.object_);
        return *this;
    }

    void Release() {
        object_ = nullptr;
        if (CMyUnknownI* counter = std::exchange(counter_, nullptr)) counter->Release();
    }  // NOLINT(clang-analyzer-cplusplus.NewDeleteLeaks): the counter deletes its object

    T* Get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    CMyUnknownI* GetCounter() const { return counter_; }
    explicit operator bool() const { return counter_ != nullptr; }

    friend bool operator==(const CMyUnkPtr& a, const CMyUnkPtr& b) { return a.object_ == b.object_; }

private:
    template <class U>
    friend class CMyUnkPtr;

    CMyUnknownI* counter_ = nullptr;
    T* object_ = nullptr;
};

/// Makes a plain class counted: a T with a counter of its own, deleted with its last reference.
template <class T, class Count = int32_t>
class CMyUnkWrap final : public T {
public:
    template <class... Args>
    explicit CMyUnkWrap(Args&&... args) : T(std::forward<Args>(args)...) {}

    // Overrides T's operation of this name where T is a counted interface.
    // NOLINTNEXTLINE(modernize-use-override)
    CMyUnknownI* GetUnknown() { return &counter_; }

private:
    class Counter final : public CMyUnknownI {
    public:
        explicit Counter(CMyUnkWrap* owner) : owner_(owner) {}

        void AddRef() override { ++count_; }
        void Release() override {
            if (--count_ == 0) delete owner_;
        }
        int32_t GetRefCount() const override { return count_; }

    private:
        CMyUnkWrap* owner_;
        Count count_{0};
    };

    Counter counter_{this};
};

/// A new counted T with its first reference.
template <class T, class... Args>
CMyUnkPtr<T> MakeCounted(Args&&... args) {
    auto* object = new CMyUnkWrap<T>(std::forward<Args>(args)...);
    return CMyUnkPtr<T>(object->GetUnknown(), object);
}
template <class T, class... Args>
CMyUnkPtr<T> MakeMtCounted(Args&&... args) {
    auto* object = new CMyUnkWrap<T, std::atomic<int32_t>>(std::forward<Args>(args)...);
    return CMyUnkPtr<T>(object->GetUnknown(), object);
}
