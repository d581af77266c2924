#pragma once

#include <vector>

#include "directions/times/trip_plan_settings.h"

// Times are days of the calendar of CMyDateTime, in UTC unless said otherwise; durations are seconds.

struct SDrivingInterval {
    double start;
    double end;
};

/// When a trip is driven, with its breaks and nights left out. There is always an interval.
using DrivingSchedule = std::vector<SDrivingInterval>;

/// Knows the hours of the day in which a driver works, and lays trips out in them.
class CETACalcFactoryI {
public:
    /// `timeZoneShift` is the local time less UTC, in days.
    CETACalcFactoryI(const STripPlanSettings& settings, double timeZoneShift);

    /// When a driver is under way who comes to a stop, stays for some seconds and then drives for some. Stays
    /// are work: what is left of one when the hours end is done when they begin again. But nobody rests
    /// during a stay or right after it, and a night takes the place of a rest if it is as long.
    ///
    /// A driver who comes outside the hours works all the same, until they end next. Hours do not count
    /// outside of the calendar, and for legs of more than a year.
    DrivingSchedule ScheduleDriving(double arrival, float secondsThere, float seconds) const;
    /// The first moment from a time on that lies within the hours.
    double FindWorkingTime(double time) const;
    bool IsWorkingTime(double time) const { return FindWorkingTime(time) - time <= kMoment; }

private:
    struct Leg;
    void FillWindow(double end, Leg& leg) const;

    std::vector<SDrivingInterval> windows_;  ///< of a day, in ascending order and apart from each other
    double timeZoneShift_;
    double breakLength_ = 0.0;
    double drivingSpan_ = 1.0;
    double finishAllowance_;
};

/// Tells the clock time after some seconds of driving, or some seconds of driving before the arrival.
class CETACalculatorI {
public:
    enum class Direction { fromStart, fromEnd };

    CETACalculatorI(const DrivingSchedule& schedule, Direction direction);

    /// Where the schedule is too short, its last interval goes on.
    double TimeAt(float seconds) const;

private:
    struct Stretch {
        double time;  ///< where the driver is first, in the calculator's direction
        float length;
    };
    std::vector<Stretch> stretches_;
    double daysPerSecond_;
};
