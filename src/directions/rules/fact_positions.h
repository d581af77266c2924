#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

/// The elements of a path at whose starts a fact holds. They are found as far as somebody asks.
class CFactPositionsIm {
public:
    /// Tests one element after the other.
    using Test = std::function<bool(uint32_t element)>;

    explicit CFactPositionsIm(Test test) : test_(std::move(test)) {}

    /// Begins with a new path of so many elements.
    void Start(uint32_t elements);
    /// The first one that is not before an element.
    std::optional<uint32_t> FindFirst(uint32_t element);

private:
    Test test_;
    uint32_t elements_ = 0;
    uint32_t tested_ = 0;
    std::vector<uint32_t> places_{};
    size_t last_ = 0;  ///< the answer before, as the next one mostly is the same or follows it
};
