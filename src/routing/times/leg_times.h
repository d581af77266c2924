#pragma once

#include "routing/times/driving_schedule.h"
#include "routing/times/trip_planner.h"
#include "search/leg_clock.h"

/// Tells when a leg is driven. Times are universal.
struct SLegTimes {
    /// The time after some seconds of driving.
    double GetTimeAfter(float seconds) const {
        const Start start = FindStart(seconds);
        return hours.ScheduleDriving(start.time, start.secondsThere + seconds).back().end;
    }
    /// The clock of a search that begins when some seconds of the leg have been driven.
    MakeLegClock MakeClock(float secondsBefore) const;
    /// Times the leg's path, cuts it where the driver stops for a while, and answers the time of arrival.
    double PlanPath(CResultPath& path) const;

    /// From when on a leg counts as work, and how much of that is spent at its first stop.
    struct Start {
        double time;
        float secondsThere;
    };
    /// A short stay is as much a part of the day as driving. But nobody rests or goes home during or right
    /// after a longer one: it is over when the clock says so, and a driver who has worked within the hours
    /// leaves within them.
    Start FindStart(float seconds) const;

    double departure;
    float secondsThere;      ///< before the driver leaves the first stop
    CETACalcFactoryI hours;  ///< of the day where the leg begins
    CTripPlannerI planner;
};
