/*
 * Adds the shares of the two outer elements to the full values of those between.
 */
#include "directions/geometry/element_sums.h"

double ForEachItemInSpan(const CDirectionsNetworkI& network, uint32_t attribute, const SPathSpan& span) {
    const auto& [from, to] = span;
    if (from == to) return 0.0;
    const auto get = [&](uint32_t element) { return network.GetDouble(element, attribute); };
    if (from.element == to.element) return (to.fraction - from.fraction) * get(from.element);
    // From 0.25 of element 2 to 0.5 of element 4, values of 10, 20 and 30 give 7.5 + 20 + 15 =
    // 42.5.
    double sum = from.fraction < 1.0 ? (1.0 - from.fraction) * get(from.element) : 0.0;
    for (uint32_t element = from.element + 1; element < to.element; ++element)
        sum += get(element);
    // An end at the start of an element does not read it, so it may lie just past the path.
    return to.fraction > 0.0 ? sum + to.fraction * get(to.element) : sum;
}
