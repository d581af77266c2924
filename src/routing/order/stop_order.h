#pragma once

#include <cstdint>
#include <functional>
#include <vector>

/// Finds a short way through stops, from the first to the last, which keep their places. Answers the stops in
/// the order in which to visit them. `distance` is asked once for each pair; what it throws passes.
std::vector<uint32_t> OptimizeStopOrder(uint32_t stops,
                                        const std::function<double(uint32_t, uint32_t)>& distance);
