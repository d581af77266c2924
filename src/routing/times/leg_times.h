#pragma once

#include "routing/times/driving_schedule.h"
#include "routing/times/trip_planner.h"
#include "search/leg_clock.h"

/// Tells when a leg is driven. Times are universal.
struct SLegTimes {
    DrivingSchedule ScheduleDriving(float seconds) const {
        return hours.ScheduleDriving(start, secondsThere, seconds);
    }
    /// The time after some seconds of driving.
    double GetTimeAfter(float seconds) const { return ScheduleDriving(seconds).back().end; }
    /// The clock of a search that begins when some seconds of the leg have been driven.
    MakeLegClock MakeClock(float secondsBefore) const;
    /// Times the leg's path, cuts it where the driver stops for a while, and answers the time of arrival.
    double PlanPath(CResultPath& path) const;

    double start;            ///< of the stay at the first stop
    float secondsThere;      ///< before the driver leaves it
    CETACalcFactoryI hours;  ///< of the day where the leg begins
    CTripPlannerI planner;
};
