#include "directions/network/element_numbers.h"

size_t CNetworkIDConvertor::Hash::operator()(const SDirNetElement& element) const {
    // `from` and `to` need not count, as few parts of one street are met.
    const uint64_t place = uint64_t{element.level} << 32 | element.number;
    return place * 4 + (element.kind == SDirNetElement::Kind::junction ? 2 : 0) + (element.isAlong ? 1 : 0);
}

void CNetworkIDConvertor::Build(const CPathI& path) {
    Clear();
    pathLength_ = path.GetElementCount();
    // The junctions and streets that the path passes need some three times as much room as the path itself.
    elements_.reserve(size_t{4} * pathLength_);
    numbers_.reserve(size_t{4} * pathLength_);
    for (const CPathElementI& element : path.elements) {
        numbers_[element.street] = static_cast<uint32_t>(elements_.size());
        elements_.push_back(element.street);
    }
}

void CNetworkIDConvertor::Clear() {
    elements_.clear();
    numbers_.clear();
    pathLength_ = 0;
}

uint32_t CNetworkIDConvertor::GetIndex(const SDirNetElement& element) {
    const auto [known, isNew] = numbers_.try_emplace(element, static_cast<uint32_t>(elements_.size()));
    if (isNew) elements_.push_back(element);
    return known->second;
}
