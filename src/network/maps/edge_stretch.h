#pragma once

#include <cstdint>

/// A part of a directed edge, in percent of its length from where it is entered.
template <class Percent>
struct SEdgeStretch {
    uint32_t edge;
    Percent from;
    Percent to;
};
