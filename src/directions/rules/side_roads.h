#pragma once

#include <cstdint>

#include "directions/geometry/turn_angle_calc.h"
#include "directions/network/directions_network.h"

/// How many roads leave a junction on each side of a route that passes it.
struct SSideRoads {
    uint32_t left = 0;
    uint32_t right = 0;
};

/// Counts the roads on each side of a route.
class CSideValencyCalcIm {
public:
    /// CNotSupportedException for a network without shapes, which must outlive this.
    explicit CSideValencyCalcIm(CDirectionsNetworkI& network);

    /// Counts at the junction between two successive elements of the route. Roads without a direction do not
    /// count.
    SSideRoads Count(uint32_t before, uint32_t after) const;

private:
    int CompareShapes(uint32_t before, uint32_t road) const;

    CDirectionsNetworkI& network_;
    CElementAzimuths azimuths_;
    uint32_t shape_;
};
