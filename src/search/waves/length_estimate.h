#pragma once

#include "projections/distance.h"

/// Leads the waves of a search for the shortest way towards each other. Both use the same estimate, one with
/// the other sign, so that on every path the estimates cancel out where they meet.
class CLengthEstimate {
public:
    /// `distance` measures at most as much as streets do.
    CLengthEstimate(const CPrjDistance& distance, const SGeoPoint& departure, const SGeoPoint& arrival)
        : distance_(distance), departure_(distance.Prepare(departure)), arrival_(distance.Prepare(arrival)) {}

    /// Half of the miles that a place is farther from the arrival than from the departure.
    float Get(const SGeoPoint& place) const {
        constexpr double kSafeShare = 0.99;  // the earth is no sphere
        const CPrjDistance::Prepared prepared = distance_.Prepare(place);
        const auto toStop = [&](const CPrjDistance::Prepared& stop) {
            return distance_.Between(prepared, stop).value_or(0);
        };
        return static_cast<float>(kSafeShare / 2 * (toStop(arrival_) - toStop(departure_)));
    }

private:
    CPrjDistance distance_;
    CPrjDistance::Prepared departure_;
    CPrjDistance::Prepared arrival_;
};
