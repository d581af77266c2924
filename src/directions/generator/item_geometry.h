#pragma once

#include "directions/generator/directions.h"
#include "directions/network/directions_network.h"

/// Measures where direction items lie on the map, and how the route turns there. `shape` is the attribute
/// with the lines of the elements.
class CItemGeometry {
public:
    CItemGeometry(const CDirectionsNetworkI& network, uint32_t shape, uint32_t elementCount)
        : network_(network), shape_(shape), elementCount_(elementCount) {}

    /// Sets the turn angle, the azimuth and the bearings of `result`. `lastPlace` is that of the last
    /// item before it that covers a part of the route. Answers the angle of the second turn if the item tells
    /// two, else 0.
    double MeasureAngles(const CRouteItemI& item, const SPathSpan& span, SPathPosition lastPlace,
                         CDirItemI& result) const;
    /// Sets the shape of `result`, its extent and its first point. CNotSupportedException when the item
    /// begins on an element without a line.
    void BuildShape(const SPathSpan& span, CDirItemI& result) const;
    /// None when the element has no line.
    std::optional<SGeoPoint> GetPoint(SPathPosition position) const;

private:
    std::optional<double> GetBearing(SPathPosition from, SPathPosition to) const;

    const CDirectionsNetworkI& network_;
    uint32_t shape_;
    uint32_t elementCount_;
};

CDirNetworkInfoI MakeNetworkInfo(const SPathSpan& span);
