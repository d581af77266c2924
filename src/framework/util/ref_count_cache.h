#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

#include "framework/object/counted.h"

/// Keeps a few objects of a kind that is needed again and again, and hands them out anew once nobody else
/// holds them.
template <class T>
class CRefCountCache {
public:
    explicit CRefCountCache(size_t limit) : limit_(limit) {}

    /// An object that only the cache holds, with whatever its last user left in it. Empty when there is none.
    CMyUnkPtr<T> TakeSpare() const {
        const auto spare = std::ranges::find_if(
            objects_, [](const CMyUnkPtr<T>& object) { return object.GetCounter()->GetRefCount() == 1; });
        return spare == objects_.end() ? nullptr : *spare;
    }
    /// Keeps the object too, unless there are as many as the limit allows.
    void Add(CMyUnkPtr<T> object) {
        if (objects_.size() < limit_) objects_.push_back(std::move(object));
    }
    void Clear() { objects_.clear(); }

private:
    size_t limit_;
    std::vector<CMyUnkPtr<T>> objects_;
};
