#include "routing/times/leg_times.h"

#include <algorithm>
#include <cmath>

#include "framework/text/date_time.h"
#include "platform/debug_output.h"

namespace {

float SumUp(const CResultPath& path) {
    double seconds = 0;
    for (const SResultPathElement& element : path)
        seconds += element.time->seconds;
    return static_cast<float>(seconds);
}

/// Tells developers from when to when a leg is driven.
void Report(double departure, double arrival) {
    platform::DebugOutput(CMyDateTime::FromDaysPassed(departure).Format(u"Part Start %Y-%m-%d %H:%M:%S\n"));
    platform::DebugOutput(CMyDateTime::FromDaysPassed(arrival).Format(u"Part Stop %Y-%m-%d %H:%M:%S\n"));
}

}  // namespace

MakeLegClock SLegTimes::MakeClock(float secondsBefore) const {
    return [this, secondsBefore](float seconds) {
        const DrivingSchedule schedule = ScheduleDriving(secondsBefore + seconds);
        const CETACalculatorI fromStart(schedule, CETACalculatorI::Direction::fromStart);
        const CETACalculatorI fromEnd(schedule, CETACalculatorI::Direction::fromEnd);
        Report(start, fromStart.TimeAt(secondsBefore + seconds));
        return SLegClock{[=, this](float driven) {
                             // The schedule has the nights and breaks of a drive of `seconds` only.
                             return driven > seconds ? GetTimeAfter(secondsBefore + driven)
                                                     : fromStart.TimeAt(secondsBefore + driven);
                         },
                         [fromEnd](float left) { return fromEnd.TimeAt(left); }};
    };
}

// How long the drive takes may depend on its nights and breaks, and these on how long it takes. So it is
// planned anew until both agree.
double SLegTimes::PlanPath(CResultPath& path) const {
    constexpr float kCloseEnough = 1;  // seconds
    constexpr int kMaxPlans = 20;
    const CResultPath found = std::move(path);
    float seconds = 0;
    for (int plan = 0;; ++plan) {
        path = found;
        const double arrival = planner.PlanPath(ScheduleDriving(seconds), path);
        const float driven = SumUp(path);
        // If they never do, it matters most that nobody drives on after hours.
        const bool agree = plan < kMaxPlans / 2 ? std::abs(driven - seconds) <= kCloseEnough
                                                : driven <= seconds + kCloseEnough;
        if (agree || plan == kMaxPlans) {
            Report(start, arrival);
            return arrival;
        }
        seconds = plan < kMaxPlans / 2 ? driven : std::max(seconds, driven);
    }
}
