#include "directions/rules/fact_positions.h"

#include <algorithm>

void CFactPositionsIm::Start(uint32_t stretches) {
    stretches_ = stretches;
    tested_ = 0;
    places_.clear();
    last_ = 0;
}

bool CFactPositionsIm::FindNext() {
    while (tested_ < stretches_) {
        if (const std::optional<SFactPlace> place = test_(tested_++)) {
            places_.push_back(*place);
            return true;
        }
    }
    return false;
}

const SFactPlace* CFactPositionsIm::Find(uint32_t number) {
    while (number >= places_.size())
        if (!FindNext()) return nullptr;
    return &places_[number];
}

uint32_t CFactPositionsIm::FindFirst(uint32_t element) {
    while (places_.empty() || places_.back().position.element < element)
        if (!FindNext()) return static_cast<uint32_t>(places_.size());
    const auto isBefore = [&](const SFactPlace& place) { return place.position.element < element; };
    const auto isFirst = [&](uint32_t number) {
        return number < places_.size() && !isBefore(places_[number]) &&
               (number == 0 || isBefore(places_[number - 1]));
    };
    if (isFirst(last_)) return last_;
    if (isFirst(last_ + 1)) return ++last_;
    return last_ = static_cast<uint32_t>(std::ranges::partition_point(places_, isBefore) - places_.begin());
}
