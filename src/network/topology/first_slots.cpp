/*
 * Stores the slot starts page by page and lets all full pages without slots share the numbers of
 * the first such page.
 */
#include "network/topology/first_slots.h"

void CFirstSlots::AddPage(std::span<const uint32_t> firstSlots) {
    End(firstSlots.front());
    lastPage_ = static_cast<uint32_t>(numbers_.size() - 1);
    if (!pages_.empty()) pages_.push_back(lastPage_);
    if (lastPage_ == 0) numbers_.reserve(firstSlots.size() + 1);  // mostly all
    numbers_.insert(numbers_.end(), firstSlots.begin() + 1, firstSlots.end());
    // Only holds the place until End sets the real end.
    numbers_.push_back(firstSlots.back());
}

void CFirstSlots::End(uint32_t slots) {
    numbers_.back() = slots;
    if (numbers_[lastPage_] != slots || numbers_.size() - 1 - lastPage_ < kPage) return;
    if (emptyPage_ == kNone) {
        emptyPage_ = lastPage_;
        return;
    }
    // Until the second empty page, places equal junction numbers and need no table.
    if (pages_.empty())
        for (uint32_t page = 0; page <= lastPage_; page += kPage)
            pages_.push_back(page);
    pages_.back() = emptyPage_;
    numbers_.resize(size_t{lastPage_} + 1);
}
