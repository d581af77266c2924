#pragma once

#include <utility>
#include <vector>

#include "com/object.h"

namespace com {

/// Objects in an order.
template <class Record, HRESULT kNoErrorInfo, class Collection, class Item>
class FixedList : public ComObject<Record, kNoErrorInfo, Collection> {
public:
    explicit FixedList(std::vector<ComPtr<Item>> items = {}) : items_(std::move(items)) {}

    HRESULT get_Count(int32_t* count) override { return Give(Count(), count); }
    HRESULT get_Item(int32_t index, Item** item) override {
        const ComPtr<Item>* const found = FindItem(items_, index);
        return found ? Give(*found, item) : Refuse(item);
    }

protected:
    int32_t Count() const { return static_cast<int32_t>(items_.size()); }

    std::vector<ComPtr<Item>> items_;
};

/// A list that hosts fill with objects of their own. Releasing such an object may make it call or release the
/// list, so this is always the last thing that a method does.
template <class Record, class Collection, class Item>
class ObjectList final : public FixedList<Record, S_FALSE, Collection, Item> {
public:
    using FixedList<Record, S_FALSE, Collection, Item>::FixedList;

    HRESULT Add(Item* item) override { return Insert(this->Count(), item); }
    HRESULT Insert(int32_t index, Item* item) override {
        if (!item) return E_POINTER;
        if (index != this->Count() && !FindItem(this->items_, index)) return E_FAIL;
        return ComGuard([&] {
            this->items_.insert(this->items_.begin() + index, item);
            return S_OK;
        });
    }
    HRESULT Remove(int32_t index) override {
        if (!FindItem(this->items_, index)) return E_FAIL;
        const auto place = this->items_.begin() + index;
        const ComPtr<Item> removed = std::move(*place);
        this->items_.erase(place);
        return S_OK;
    }
    HRESULT Clear() override {
        const std::vector<ComPtr<Item>> removed = std::exchange(this->items_, {});
        return S_OK;
    }
};

}  // namespace com
