#pragma once

#include <vector>

#include "com/object.h"

namespace com {

/// The objects of hosts in an order that hosts choose.
template <class Record, class Collection, class Item>
class ObjectList final : public ComObject<Record, S_FALSE, Collection> {
public:
    HRESULT get_Count(int32_t* count) override { return Give(Count(), count); }
    HRESULT get_Item(int32_t index, Item** item) override {
        if (!item) return E_POINTER;
        *item = nullptr;
        return HasItem(index) ? Give(items_[static_cast<size_t>(index)], item) : E_FAIL;
    }
    HRESULT Add(Item* item) override { return Insert(Count(), item); }
    HRESULT Insert(int32_t index, Item* item) override {
        if (!item) return E_POINTER;
        if (index != Count() && !HasItem(index)) return E_FAIL;
        return ComGuard([&] {
            items_.insert(items_.begin() + index, item);
            return S_OK;
        });
    }
    HRESULT Remove(int32_t index) override {
        if (!HasItem(index)) return E_FAIL;
        items_.erase(items_.begin() + index);
        return S_OK;
    }
    HRESULT Clear() override {
        items_.clear();
        return S_OK;
    }

private:
    int32_t Count() const { return static_cast<int32_t>(items_.size()); }
    bool HasItem(int32_t index) const { return index >= 0 && index < Count(); }

    std::vector<ComPtr<Item>> items_{};
};

}  // namespace com
