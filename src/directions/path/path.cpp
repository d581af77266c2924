/*
 * Maps places and elements between a path and its divided form. The parts stand in the order of
 * the divided path's elements, so a part's index is the number of such an element.
 */
#include "directions/path/path.h"

#include <algorithm>

SPathPosition CUndividedPath::FindDivided(const SPathPosition& place) const {
    // A place where two parts meet belongs to the later one.
    const auto next = std::ranges::partition_point(parts, [&place](const Part& part) {
        return part.element < place.element || (part.element == place.element && part.from <= place.fraction);
    });
    // The first part must start at or before the place, or there is nothing to step back to.
    const Part& part = *(next - 1);
    const double length = part.to - part.from;
    // In a part from 0.5 to 1, the place 0.75 becomes 0.5.
    return {.element = static_cast<uint32_t>(next - 1 - parts.begin()),
            .fraction = length > 0 ? std::clamp((place.fraction - part.from) / length, 0.0, 1.0) : 0.0};
}

std::optional<uint32_t> CUndividedPath::FindEnding(uint32_t dividedElement) const {
    const uint32_t element = parts[dividedElement].element;
    const bool goesOn = dividedElement + 1 < parts.size() && parts[dividedElement + 1].element == element;
    return goesOn ? std::nullopt : std::optional(element);
}
