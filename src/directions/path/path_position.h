#pragma once

#include <cstdint>
#include <utility>

/// A place on a route: an element of its path, and how far along it, from 0 to 1. The end of an element and
/// the start of the next one are the same place. Only exactly 0 and 1 are ends.
struct SPathPosition {
    uint32_t element = 0;
    double fraction = 0.0;

    bool IsSame(const SPathPosition& other) const { return GetPlace() == other.GetPlace(); }
    bool IsBefore(const SPathPosition& other) const { return GetPlace() < other.GetPlace(); }
    bool IsNotBefore(const SPathPosition& other) const { return !IsBefore(other); }
    bool IsAtOrBefore(const SPathPosition& other) const { return !other.IsBefore(*this); }

    /// The end of an element as the start of the next one.
    SPathPosition AsStart() const { return fraction == 1.0 ? SPathPosition{element + 1, 0.0} : *this; }

private:
    /// One form for each place: none lies at the end of an element.
    std::pair<uint64_t, double> GetPlace() const {
        return fraction == 1.0 ? std::pair(uint64_t{element} + 1, 0.0)
                               : std::pair(uint64_t{element}, fraction);
    }
};

/// A part of a route.
struct SPathSpan {
    /// All of a route with so many elements.
    static SPathSpan OfRoute(uint32_t elementCount) {
        return {{}, elementCount > 0 ? SPathPosition{elementCount - 1, 1.0} : SPathPosition{}};
    }
    /// Where it ends as the end of an element, not as the start of the next one.
    SPathPosition GetEnd() const {
        if (from.IsSame(to)) return from;
        return to.fraction == 0.0 && to.element > from.element ? SPathPosition{to.element - 1, 1.0} : to;
    }

    SPathPosition from;
    SPathPosition to;
};
