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
    platform::DebugOutput(CMyDateTime(departure).Format(u"Part Start %Y-%m-%d %H:%M:%S\n"));
    platform::DebugOutput(CMyDateTime(arrival).Format(u"Part Stop %Y-%m-%d %H:%M:%S\n"));
}

}  // namespace

SLegTimes::Start SLegTimes::FindStart(float seconds) const {
    const double stay = secondsThere * kDaysPerSecond;
    const auto [start, end] = hours.ScheduleDriving(departure, secondsThere + seconds).front();
    if (end - start - stay > kMoment) return {departure, secondsThere};
    const double ready = departure + stay;
    const bool hasWorked = hours.FindWorkingTime(departure) < ready;
    return {hasWorked ? hours.FindWorkingTime(ready) : ready, 0};
}

MakeLegClock SLegTimes::MakeClock(float secondsBefore) const {
    return [this, secondsBefore](float seconds) {
        const Start start = FindStart(secondsBefore + seconds);
        const float before = start.secondsThere + secondsBefore;
        const DrivingSchedule schedule = hours.ScheduleDriving(start.time, before + seconds);
        const CETACalculatorI fromStart(schedule, CETACalculatorI::Direction::fromStart);
        const CETACalculatorI fromEnd(schedule, CETACalculatorI::Direction::fromEnd);
        Report(departure, fromStart.TimeAt(before + seconds));
        return SLegClock{[=, this](float driven) {
                             // The schedule has the nights and breaks of a drive of `seconds` only.
                             return driven > seconds
                                        ? hours.ScheduleDriving(start.time, before + driven).back().end
                                        : fromStart.TimeAt(before + driven);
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
        const Start start = FindStart(seconds);
        const DrivingSchedule schedule = hours.ScheduleDriving(start.time, start.secondsThere + seconds);
        const CETACalculatorI clock(schedule, CETACalculatorI::Direction::fromStart);
        path = found;
        const double arrival = planner.PlanPath(schedule, clock.TimeAt(start.secondsThere), path);
        const float driven = SumUp(path);
        // If they never do, it matters most that nobody drives on after hours.
        const bool agree = plan < kMaxPlans / 2 ? std::abs(driven - seconds) <= kCloseEnough
                                                : driven <= seconds + kCloseEnough;
        if (agree || plan == kMaxPlans) {
            Report(departure, arrival);
            return arrival;
        }
        seconds = plan < kMaxPlans / 2 ? driven : std::max(seconds, driven);
    }
}
