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

/// When a route reaches its elements and its stops. All times are local.
struct CTripPlan {
    struct Element {
        STripTime GetDeparture() const { return {arrival.time + dwell, arrival.utcShift}; }

        STripTime arrival;
        double dwell;  ///< in days, before the route goes on
    };
    struct Stop {
        STripTime arrival;
        double stay;  ///< in days
    };

    STripTime GetArrivalAt(SPathPosition position) const;
    STripTime GetDepartureAt(SPathPosition position) const;
    bool HasRestAt(SPathPosition position) const;

    struct Summary {
        STripTime start;
        STripTime end;
        double elapsed;  ///< in days, with changes of the time zone left out
    };
    Summary GetTripSummary() const;
    /// How long the trip lasts, in days: a whole one up to each night, and what the last day takes.
    double GetTravelTime() const;

    bool hasStartTime = false;        ///< else the times begin at GetUsualStart()
    std::vector<Element> elements{};  ///< for each one of the path, and for its end
    std::vector<Stop> stops{};
    std::vector<SPathPosition> dayBreaks{};   ///< where days end, once for each of them
    bool hasNights = false;                   ///< between the days, at least as long as rests
    std::vector<SPathPosition> restBreaks{};  ///< a day may end in one, too
    /// With nights always, else when the last stop is 24 hours away or a day ends at a stop or in a rest.
    bool isToldInDays = false;
};

/// The start of trips without a start time: today at 9:00.
double GetUsualStart();

/// Plans a trip along a path that the network knows. The path must have stops.
CTripPlan PlanTrip(const CPathI& path, const CDirectionsNetworkI& network, const STripPlanSettings& settings);
