#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

/// Values by number, of which a search changes few. Memory follows the pages in which these lie, and serves
/// the next search again.
template <class Item, class Number = uint32_t>
class CBlockArray {
public:
    CBlockArray(uint32_t items, Item unset)
        : unset_(unset), pages_((uint64_t{items} + kItemsPerPage - 1) / kItemsPerPage) {}

    const Item& operator[](Number number) const {
        const Item* page = pages_[GetPage(number)];
        return page ? page[static_cast<uint32_t>(number) % kItemsPerPage] : unset_;
    }
    /// The item, to be changed.
    Item& At(Number number) {
        Item*& page = pages_[GetPage(number)];
        if (!page) [[unlikely]]
            page = Open(GetPage(number));
        return page[static_cast<uint32_t>(number) % kItemsPerPage];
    }
    void MakeRoomFor(Number number) {
        if (GetPage(number) >= pages_.size()) pages_.resize(GetPage(number) + 1);
    }
    /// Lets the processor load an item before it is needed.
    void Prefetch(Number number) const { __builtin_prefetch(&(*this)[number]); }
    void Clear() {
        for (const uint32_t page : open_)
            pages_[page] = nullptr;
        open_.clear();
    }

    /// Calls `visit` with the number and value of every item that was changed, and of some others.
    template <class Visit>
    void VisitAll(Visit visit) const {
        for (uint32_t page = 0; page < pages_.size(); ++page)
            for (uint32_t item = 0; pages_[page] && item < kItemsPerPage; ++item)
                visit(Number{page * kItemsPerPage + item}, pages_[page][item]);
    }

private:
#ifdef KT_SANITIZE
    static constexpr uint32_t kItemsPerPage = 1;  // so that nothing behind the last item goes unnoticed
#else
    static constexpr uint32_t kItemsPerPage = 2048;
#endif

    static uint32_t GetPage(Number number) {
        return static_cast<uint32_t>(number) / kItemsPerPage;
    }

    /// Not inlined, so that At is small enough to be.
    [[gnu::noinline]] Item* Open(uint32_t page) {
        if (open_.size() == memory_.size())
            memory_.push_back(std::make_unique_for_overwrite<Item[]>(kItemsPerPage));
        Item* items = memory_[open_.size()].get();
        std::fill_n(items, kItemsPerPage, unset_);
        open_.push_back(page);
        return items;
    }

    Item unset_;
    std::vector<Item*> pages_;      ///< null where no item was changed
    std::vector<uint32_t> open_{};  ///< the pages that have memory, in its order
    std::vector<std::unique_ptr<Item[]>> memory_{};
};
