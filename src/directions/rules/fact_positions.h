#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "directions/path/path_position.h"

/// A place where a fact holds, and what the fact knows about it.
struct SFactPlace {
    SPathPosition position;
    // Elements of the network: inside a street of an upper level, the parts of it that meet there.
    std::optional<uint32_t> before{};
    std::optional<uint32_t> after{};
    std::optional<uint32_t> side{};
};

/// The places of a fact along a path, in its order. They are found as far as somebody asks.
class CFactPositionsIm {
public:
    /// Tests one stretch of the path after the other, for the place where it begins.
    using Test = std::function<std::optional<SFactPlace>(uint32_t)>;

    explicit CFactPositionsIm(Test test) : test_(std::move(test)) {}

    /// Begins with a new path of so many stretches.
    void Start(uint32_t stretches);
    /// The number of the first place on an element or after it; a number without a place when there is none.
    uint32_t FindFirst(uint32_t element);
    /// Null behind the last place.
    const SFactPlace* Find(uint32_t number);
    /// One that was found.
    const SFactPlace& operator[](uint32_t number) const { return places_[number]; }

private:
    bool FindNext();

    Test test_;
    uint32_t stretches_ = 0;
    uint32_t tested_ = 0;
    std::vector<SFactPlace> places_{};
    uint32_t last_ = 0;  ///< the answer before, as the next one mostly is the same or follows it
};
