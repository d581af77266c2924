#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <unordered_map>
#include <vector>

#include "directions/path/path.h"

/// Answers which part of a street of the next higher level a street lies along; none when there is none.
using FindUpperStreet = std::function<std::optional<SDirNetElement>(const SDirNetElement& street)>;

/// Numbers elements of a network: those of a path first, in its order, others as they are met.
class CNetworkIDConvertor {
public:
    /// Begins anew with the elements of a path.
    void Build(const CPathI& path);
    void Clear();

    /// Of an element that the path drives twice, the later number.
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
