#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <unordered_map>
#include <vector>

#include "directions/path/path.h"

/// Finds the part of a street of the next higher level that runs along a street, if there is one.
using FindUpperStreet = std::function<std::optional<SDirNetElement>(const SDirNetElement& street)>;

/// Numbers elements of a network: those of a path first, in its order, others as they are met.
class CNetworkIDConvertor {
public:
    /// Begins anew with the elements of a path.
    void Build(const CPathI& path);
    void Clear();

    /// Gives the element a number if it has none. One that the path drives twice has the later number.
    uint32_t GetIndex(const SDirNetElement& element);
    uint32_t GetCount() const { return static_cast<uint32_t>(elements_.size()); }
    const SDirNetElement& GetElement(uint32_t number) const { return elements_[number]; }
    uint32_t GetPathLength() const { return pathLength_; }

private:
    struct Hash {
        size_t operator()(const SDirNetElement& element) const;
    };

    std::vector<SDirNetElement> elements_{};
    std::unordered_map<SDirNetElement, uint32_t, Hash> numbers_{};
    uint32_t pathLength_ = 0;
};
