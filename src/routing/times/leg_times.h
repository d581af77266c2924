#pragma once

#include "routing/times/driving_schedule.h"
#include "routing/times/trip_planner.h"
#include "search/leg_clock.h"

/// Tells when a leg is driven. Times are universal.
struct SLegTimes {
    /// After so many seconds of driving.
    double GetTimeAfter(float seconds) const {
        return hours.ScheduleDriving(departure, secondsThere + seconds).end;
    }
    /// For searches that begin when some seconds of the leg are driven.
    MakeLegClock MakeClock(double secondsBefore) const;
    /// Times the leg's path, cuts it where the driver stops for a while, and answers the time of arrival.
    double PlanPath(CResultPath& path) const;

    double departure;
    float secondsThere;  ///< before the driver leaves the first stop, as much a part of the day as driving
    CETACalcFactoryI hours;  ///< of the day where the leg begins
    CTripPlannerI planner;
};
