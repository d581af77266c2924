#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "directions/network/directions_network.h"
#include "directions/path/path.h"
#include "directions/path/path_position.h"
#include "directions/times/trip_plan_settings.h"

/// A clock time in days of CMyDateTime, and how far it is ahead of UTC where that is known.
struct STripTime {
    double time = 0.0;
    std::optional<double> utcShift{};  ///< in days
};

/// When a route comes where. All times are local.
struct CTripPlan {
    struct Element {
        SPathPosition position;
        STripTime arrival;
        double dwell;  ///< in days, before the route goes on
    };
    struct Stop {
        STripTime arrival;
        double stay;  ///< in days
    };

    // None for a place that the plan does not reach.
    std::optional<STripTime> GetArrivalAt(SPathPosition position) const;
    std::optional<STripTime> GetDepartureAt(SPathPosition position) const;

    struct Summary {
        STripTime start;
        STripTime end;
        double elapsed;  ///< in days, whatever the time zones
    };
    Summary GetTripSummary() const;
    /// Of the last day, in days.
    double GetTravelTime() const;

    bool hasStartTime = false;        ///< else the times begin at the usual one
    std::vector<Element> elements{};  ///< where each element of the path begins, and its end
    std::vector<Stop> stops{};
    std::vector<SPathPosition> dayBreaks{};  ///< where days end, once for each night
    std::vector<SPathPosition> restBreaks{};
};

/// When trips begin for which nobody has said it: today at 9:00.
double GetUsualStart();

/// Plans a trip along a path that the network knows. The path must have stops.
CTripPlan PlanTrip(const CPathI& path, const CDirectionsNetworkI& network, const STripPlanSettings& settings);
