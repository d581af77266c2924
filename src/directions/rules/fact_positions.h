#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

/// The elements of a path at whose starts a fact holds. The path is tested no further than questions need.
class CFactPositionsIm {
public:
    /// Whether the fact holds at the start of an element. Called once for each, in the order of the path.
    using Test = std::function<bool(uint32_t element)>;

    explicit CFactPositionsIm(Test test) : test_(std::move(test)) {}

    /// Begins with a new path, by the number of its elements.
    void Start(uint32_t elements);
    /// The first of these elements that is not before `element`.
    std::optional<uint32_t> FindFirst(uint32_t element);

private:
    Test test_;
    uint32_t elements_ = 0;
    uint32_t tested_ = 0;
    std::vector<uint32_t> places_{};
    size_t last_ = 0;  ///< the place of the last answer: the next one is mostly the same, or follows it
};
