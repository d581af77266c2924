#pragma once

#include <concepts>
#include <limits>

/// The whole part of a number. What the type cannot hold gives its nearest limit, and no number gives 0.
template <std::integral Integer>
constexpr Integer TruncateTo(double value) {
    using Limits = std::numeric_limits<Integer>;
    // The power of two that no longer fits; the limit of a 64-bit type has already rounded up to it.
    constexpr double kAbove = static_cast<double>(Limits::max()) + 1;
    if (value != value) return 0;
    if (value >= kAbove) return Limits::max();
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    return static_cast<Integer>(value);
}
