#pragma once

#include <concepts>
#include <limits>

/// The whole part of a number. What the type cannot hold gives its nearest limit, and no number gives 0.
template <std::integral Integer>
constexpr Integer TruncateTo(double value) {
    using Limits = std::numeric_limits<Integer>;
    // The upper limit of a 64-bit type rounds up to the power of two that no longer fits.
    constexpr double kAbove = 2.0 * static_cast<double>(Limits::max() / 2 + 1);
    if (value != value) return 0;
    if (value >= kAbove) return Limits::max();
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    return static_cast<Integer>(value);
}
