#pragma once

#include <cstdint>

/// A place on a directed edge.
struct SEdgePosition {
    uint32_t edge;
    float percent;  ///< of its length, from where it is entered

    friend bool operator==(const SEdgePosition&, const SEdgePosition&) = default;
};

/// A part of a directed edge, in percent of its length from where it is entered.
template <class Percent>
struct SEdgeStretch {
    uint32_t edge;
    Percent from;
    Percent to;
};
