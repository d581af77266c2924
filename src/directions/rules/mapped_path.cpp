/*
 * Splits elements of a path into the base streets under them, each with its start as a share of
 * the driven part and with whether its ends are passed. Unless all streets are asked for, only
 * ramps and roundabouts are split, and other elements are taken over whole.
 */
#include "directions/rules/mapped_path.h"

#include <algorithm>
#include <numeric>

CMappedPathBrowser::CMappedPathBrowser(CDirectionsNetworkI& network, bool ofAllStreets)
    : network_(network),
      groups_(network),
      length_(network.FindAttribute(u"LENGTH")),
      ofAllStreets_(ofAllStreets) {}

void CMappedPathBrowser::SetPath(const CPathI& path) {
    streets_.clear();
    streets_.reserve(path.elements.size());
    for (uint32_t element = 0; element < path.GetElementCount(); ++element) {
        const size_t first = streets_.size();
        const RoadClass group = groups_.GetGroup(element);
        if (ofAllStreets_ || group == RoadClass::ramp || group == RoadClass::roundabout) AddParts(element);
        // If AddParts added nothing, the element still gets an entry of its own, so that none is
        // lost.
        if (streets_.size() > first) continue;
        const SDirNetElement& street = path.elements[element].street;
        streets_.push_back({.element = element,
                            .number = element,
                            .passesStart = street.from == 0.0,
                            .passesEnd = street.to == 1.0});
    }
}

void CMappedPathBrowser::AddParts(uint32_t element) {
    // Far less than anybody drives, but more than what sums of lengths lose.
    constexpr double kTolerance = 1e-5;
    const std::vector<uint32_t> parts = network_.GetBaseElements(element);
    // Without LENGTH each part counts as 1, which makes the shares equal.
    const auto getLength = [&](uint32_t part) { return length_ ? network_.GetDouble(part, *length_) : 1.0; };
    const double total = std::transform_reduce(parts.begin(), parts.end(), 0.0, std::plus(), getLength);
    const auto getShare = [&](double length) { return total > 0 ? length / total : 0.0; };

    const SDirNetElement driven = network_.GetElement(element);
    double length = 0.0;
    // Parts of 30, 50 and 20, driven from 0.25 to 0.75, end at shares 0.3, 0.8 and 1. The first is
    // kept with start 0, the second starts at (0.3 - 0.25) / 0.5 = 0.1, and the third ends the
    // loop.
    for (const uint32_t part : parts) {
        const double start = getShare(length);
        length += getLength(part);
        const double end = getShare(length);
        if (driven.from > 0 && end <= driven.from + kTolerance) continue;
        if (driven.to < 1 && start >= driven.to - kTolerance) break;
        const double into = start - driven.from;
        streets_.push_back({.element = element,
                            .number = part,
                            .start = into < kTolerance ? 0.0 : into / (driven.to - driven.from),
                            .passesStart = into > -kTolerance,
                            .passesEnd = end < driven.to + kTolerance});
    }
}
