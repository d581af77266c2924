/*
 * Searches a path step by step for the places of a fact and keeps those found in ascending order,
 * so that later questions can reuse them.
 */
#include "directions/rules/fact_positions.h"

#include <algorithm>

void CFactPositionsIm::Start(uint32_t elements) {
    elements_ = elements;
    tested_ = 0;
    places_.clear();
    last_ = 0;
}

std::optional<uint32_t> CFactPositionsIm::FindFirst(uint32_t element) {
    for (; places_.empty() || places_.back() < element; ++tested_) {
        if (tested_ == elements_) return std::nullopt;
        if (test_(tested_)) places_.push_back(tested_);
    }
    const auto isFirst = [&](size_t place) {
        return place < places_.size() && places_[place] >= element &&
               (place == 0 || places_[place - 1] < element);
    };
    // The binary search finds a place, since the loop above left `places_.back()` at `element` or
    // after it.
    if (!isFirst(last_) && !isFirst(++last_))
        last_ = static_cast<size_t>(std::ranges::lower_bound(places_, element) - places_.begin());
    return places_[last_];
}
