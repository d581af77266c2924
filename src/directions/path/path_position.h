#pragma once

#include <compare>
#include <cstdint>
#include <utility>

/// A place on a route: an element of its path, and how far along it, from 0 to 1. The end of an element and
/// the start of the next one are the same place. Only exactly 0 and 1 are ends.
struct SPathPosition {
    uint32_t element = 0;
    double fraction = 0.0;

    /// The end of an element as the start of the next one.
    SPathPosition AsStart() const { return fraction == 1.0 ? SPathPosition{element + 1, 0.0} : *this; }

    friend auto operator<=>(SPathPosition one, SPathPosition other) {
        one = one.AsStart();
        other = other.AsStart();
        return std::pair(one.element, one.fraction) <=> std::pair(other.element, other.fraction);
    }
    friend bool operator==(SPathPosition one, SPathPosition other) { return (one <=> other) == 0; }
};

/// A part of a route.
struct SPathSpan {
    /// All of a route with so many elements.
    static SPathSpan OfRoute(uint32_t elementCount) {
        return {{}, elementCount > 0 ? SPathPosition{elementCount - 1, 1.0} : SPathPosition{}};
    }
    /// Where it ends as the end of an element, not as the start of the next one.
    SPathPosition GetEnd() const {
        if (from == to) return from;
        return to.fraction == 0.0 && to.element > from.element ? SPathPosition{to.element - 1, 1.0} : to;
    }

    SPathPosition from;
    SPathPosition to;
};
